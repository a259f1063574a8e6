/*
 * Turns what the player did into changes of vitals, experience and survival points. Each action is
 * an entity, and one action can be followed by several systems: a kill can give experience both as
 * an action and for the kind of enemy. The systems do not write the attributes themselves. They
 * create commands through ChangeHealth and its like, while survival points go to the transaction
 * service. A system of its own marks the actions as destroyed.
 */
#include "model/systems/player_actions.h"

#include "engine/audio/sound_player.h"
#include "engine/data/text.h"
#include "engine/ecs/interval_execute_system.h"
#include "engine/ecs/reactive_system.h"
#include "items/object_settings.h"
#include "items/transaction_service.h"
#include "model/attribute.h"
#include "model/container_item.h"
#include "model/game_ecs_systems.h"
#include "player/progress/consume_processors.h"
#include "player/progress/experience_settings.h"
#include "player/progress/point_settings.h"
#include "vitals/attribute_commands.h"
#include "vitals/vital_settings.h"

using namespace AttributeActionExtensions;

namespace {

using M = PlayerActionMatcher;

/// Reads the player's actions. The last of these systems removes them.
class APlayerActionSystem : public AReactiveSystemWithPool<PlayerActionEntity> {
protected:
    explicit APlayerActionSystem(Matcher<PlayerActionEntity> kind) : kind_(kind) {}

    virtual void Follow(const PlayerActionEntity& action, const AttributeEntity& player) = 0;

    Trigger GetTrigger() const final { return kind_.Added(); }
    // An action may have changed or been marked as destroyed between the trigger and Execute, so
    // it must still be of this kind.
    bool Filter(const PlayerActionEntity& action) const final {
        return actions_.Contains(action) && !action.isDestroyed();
    }
    // Without a player the actions are passed over, so Follow can rely on both references.
    void Execute(std::span<PlayerActionEntity* const> actions) final {
        if (const AttributeEntity* player = attribute_.playerEntity())
            for (PlayerActionEntity* action : actions) Follow(*action, *player);
    }

private:
    AttributeContext& attribute_ = Need();
    PlayerActionContext& playerAction_ = Need();
    const Matcher<PlayerActionEntity> kind_;
    // Needs `playerAction_` and `kind_`, so it must stay below them: members are initialized in
    // the order of declaration.
    Group<PlayerActionEntity> actions_ = playerAction_.GetGroup(kind_);
};

struct DestroyPlayerActionSystem final : AEachReactiveSystem<PlayerActionEntity> {
    Trigger GetTrigger() const override { return M::PlayerAction().Added(); }
    // Marks the action instead of removing it. Filter passes over marked actions in systems that
    // run later.
    void ExecuteOne(PlayerActionEntity& action) override { action.isDestroyed(true); }
};
REGISTER_GAME_SYSTEM(DestroyPlayerActionSystem)

// --- food, drink and medicine ---

/// Food, drink and medicine change vitals and their active maxima, which are what the vitals can reach today. For
/// stamina, only the active maximum changes.
struct ConsumeItemSystem final : APlayerActionSystem {
    ConsumeItemSystem() : APlayerActionSystem(M::ConsumeFood()) {}

    void Follow(const PlayerActionEntity& action, const AttributeEntity& player) override {
        ContainerItemEntity* item = containerItem_.GetEntityWithUid(action.consumeFood().ItemUid);
        // An item that is gone, has no type or is not in the table, such as wood, ends here
        // without sound or effect.
        const ConsumableObjectVo* gives =
            item && item->hasObjectType() ? consumables_.GetConsumableNullable(item->objectType()) : nullptr;
        if (!gives) return;
        if (audio_) audio_->PlayFx(gives->sound);
        Uid uid = player.uid();
        if (Counts(gives->health)) {
            float amount = gives->health;
            // Each processor gets the result of the one before. Without processors the amount
            // stays as in the table.
            for (auto* processor : heal_) amount = processor->ModifyHealAmount(amount);
            // The maximum comes before the value, so that health finds the new room. The same
            // order holds for hunger and thirst.
            ChangeActiveMaxHealth(attributeAction_, uid, amount);
            ChangeHealth(attributeAction_, uid, amount);
        }
        if (Counts(gives->hunger)) {
            float amount = gives->hunger;
            for (auto* processor : hunger_) amount = processor->ModifyHungerAmount(amount);
            ChangeActiveMaxHunger(attributeAction_, uid, amount);
            ChangeHunger(attributeAction_, uid, amount);
        }
        if (Counts(gives->thirst)) {
            float amount = gives->thirst;
            for (auto* processor : thirst_) amount = processor->ModifyThirstAmount(amount);
            ChangeActiveMaxThirst(attributeAction_, uid, amount);
            ChangeThirst(attributeAction_, uid, amount);
        }
        // No processor changes this amount.
        if (Counts(gives->stamina)) ChangeActiveMaxStamina(attributeAction_, uid, gives->stamina);
    }

    // Leaves out amounts of up to 0.1 in either direction, so 0.05 does nothing while -5 is taken
    // off.
    static bool Counts(float amount) { return std::abs(amount) > 0.1f; }

    ContainerItemContext& containerItem_ = Need();
    AttributeActionContext& attributeAction_ = Need();
    IConsumableObjectsBase& consumables_ = Need();
    // A pointer, since there may be no audio; it is checked before use.
    IVzAudio* audio_ = Need();
    std::vector<IConsumeHealProcessor*> heal_ = Need();
    std::vector<IConsumeHungerProcessor*> hunger_ = Need();
    std::vector<IConsumeThirstProcessor*> thirst_ = Need();
};
REGISTER_GAME_SYSTEM(ConsumeItemSystem)

// --- rewards; a walking player acts in every frame, so actions without a reward are not logged ---

struct PlayerActionExperienceSystem final : APlayerActionSystem {
    PlayerActionExperienceSystem() : APlayerActionSystem(M::PlayerAction()) {}

    void Follow(const PlayerActionEntity& action, const AttributeEntity& player) override {
        int experience = table_.GetExperienceByAction(action.playerAction());
        if (experience) ChangeExperience(attributeAction_, player.uid(), experience);
    }

    AttributeActionContext& attributeAction_ = Need();
    IExperienceByActionBase& table_ = Need();
};
REGISTER_GAME_SYSTEM(PlayerActionExperienceSystem)

struct PlayerZombieKillExperienceSystem final : APlayerActionSystem {
    // The reward adds to that of PlayerActionExperienceSystem: with 10 for the enemy and 1 for the
    // action, the two commands ask for 11 in all.
    PlayerZombieKillExperienceSystem() : APlayerActionSystem(M::AllOf(M::PlayerAction(), M::EnemyKill())) {}

    void Follow(const PlayerActionEntity& action, const AttributeEntity& player) override {
        auto [enemy, isSudden] = action.enemyKill();
        // A sudden kill gets its own amount instead of the usual one, not on top of it. An enemy
        // without a row gives nothing.
        if (auto* row = table_.GetExperienceByEnemyKill(enemy))
            ChangeExperience(attributeAction_, player.uid(), isSudden ? row->SuddenExperience : row->Experience);
    }

    AttributeActionContext& attributeAction_ = Need();
    IExperienceByKillBase& table_ = Need();
};
REGISTER_GAME_SYSTEM(PlayerZombieKillExperienceSystem)

struct PlayerActionSurvivalPointSystem final : APlayerActionSystem {
    PlayerActionSurvivalPointSystem() : APlayerActionSystem(M::PlayerAction()) {}

    void Follow(const PlayerActionEntity& action, const AttributeEntity&) override {
        EPlayerAction kind = action.playerAction();
        int points = table_.GetSurvivalPointsByAction(kind);
        // The name of the action, such as Craft, goes along as the reason.
        if (points) transactions_.GainSurvivalPoints(points, false, Format("{0}", kind));
    }

    ITransactionService& transactions_ = Need();
    ISurvivalPointsByActionBase& table_ = Need();
};
REGISTER_GAME_SYSTEM(PlayerActionSurvivalPointSystem)

struct PlayerZombieKillSurvivalPointsSystem final : APlayerActionSystem {
    PlayerZombieKillSurvivalPointsSystem() : APlayerActionSystem(M::AllOf(M::PlayerAction(), M::EnemyKill())) {}

    // The kind of enemy decides here. The kill as an action can still earn points in
    // PlayerActionSurvivalPointSystem.
    void Follow(const PlayerActionEntity& action, const AttributeEntity&) override {
        auto [enemy, isSudden] = action.enemyKill();
        if (auto* row = table_.GetSurvivalKillByEnemyKill(enemy))
            transactions_.GainSurvivalPoints(isSudden ? row->suddenSurvivalPoints : row->survivalPoints, false,
                                             "EnemyKill");
    }

    ITransactionService& transactions_ = Need();
    ISurvivalPointsByKillBase& table_ = Need();
};
REGISTER_GAME_SYSTEM(PlayerZombieKillSurvivalPointsSystem)

// --- work is tiring ---

/// Each type of work costs stamina once a second, however often it is reported.
struct ChangePlayerStaminaByActionSystem final : APlayerActionSystem {
    ChangePlayerStaminaByActionSystem() : APlayerActionSystem(M::PlayerAction()) {}

    void Follow(const PlayerActionEntity& action, const AttributeEntity& player) override {
        auto* cost = attributes_.GetStaminaDecreaseByAction(action.playerAction());
        if (!cost) return;
        // try_emplace stores the current time only for the first payment of this kind, and
        // `isFirst` keeps that one from counting as too early. After a payment at 10 s, work at
        // 10.9 s is free and work at 11 s costs again.
        auto [last, isFirst] = paid_.try_emplace(cost->playerAction, time_.Time());
        if (!isFirst && time_.Time() < last->second + 1) return;
        // Set only when paying. If free reports moved it too, a player who walks in every frame
        // would pay just once.
        last->second = time_.Time();
        // The wear is a share of the permanent maximum, so it does not shrink as the active
        // maximum falls: 0.1 of 100 takes 10 each time.
        float wear = player.permanentMaxStamina() * cost->decreaseStaminaActiveFromPermanentMultiplier;
        if (wear > 0) ChangeActiveMaxStamina(attributeAction_, player.uid(), -wear);
        ChangeStamina(attributeAction_, player.uid(), -cost->decreaseStamina);
    }

    AttributeActionContext& attributeAction_ = Need();
    IPlayerAttributesBase& attributes_ = Need();
    ITimeProvider& time_ = Need();
    std::map<EPlayerAction, float> paid_; // the time of the last payment
};
REGISTER_GAME_SYSTEM(ChangePlayerStaminaByActionSystem)

struct ItemCraftExhaustionSystem final : APlayerActionSystem {
    ItemCraftExhaustionSystem() : APlayerActionSystem(M::CraftItem()) {}

    void Follow(const PlayerActionEntity&, const AttributeEntity& player) override {
        Uid uid = player.uid();
        // A share of the active maximum, so each craft takes a little less than the one before.
        // The product is passed on with its sign, so the setting must be negative to tire the
        // player: 80 times -0.05 gives -4.
        ChangeActiveMaxHunger(attributeAction_, uid,
                              player.activeMaxHunger() *
                                  settings_.hungerExhaustion.craftExhaustion.attributeFromPermanentMaxThreshold);
        ChangeActiveMaxThirst(attributeAction_, uid,
                              player.activeMaxThirst() *
                                  settings_.thirstExhaustion.craftExhaustion.attributeFromPermanentMaxThreshold);
    }

    AttributeActionContext& attributeAction_ = Need();
    IPlayerAttributesBase& attributes_ = Need();
    // Copied once, when the system is created, and declared after `attributes_`, which it is read
    // from.
    const ExhaustionSettingsVo settings_ = attributes_.ExhaustionSettings();
};
REGISTER_GAME_SYSTEM(ItemCraftExhaustionSystem)

struct CollectItemExhaustionSystem final : APlayerActionSystem {
    CollectItemExhaustionSystem() : APlayerActionSystem(M::CollectItem()) {}

    // As for crafting, but with the settings for extraction, and for stamina too.
    void Follow(const PlayerActionEntity&, const AttributeEntity& player) override {
        Uid uid = player.uid();
        ChangeActiveMaxHunger(
            attributeAction_, uid,
            player.activeMaxHunger() *
                settings_.hungerExhaustion.resourceExtractionExhaustion.attributeFromPermanentMaxThreshold);
        ChangeActiveMaxThirst(
            attributeAction_, uid,
            player.activeMaxThirst() *
                settings_.thirstExhaustion.resourceExtractionExhaustion.attributeFromPermanentMaxThreshold);
        ChangeActiveMaxStamina(
            attributeAction_, uid,
            player.activeMaxStamina() *
                settings_.staminaExhaustion.resourceExtractionExhaustion.attributeFromPermanentMaxThreshold);
    }

    AttributeActionContext& attributeAction_ = Need();
    IPlayerAttributesBase& attributes_ = Need();
    const ExhaustionSettingsVo settings_ = attributes_.ExhaustionSettings();
};
REGISTER_GAME_SYSTEM(CollectItemExhaustionSystem)

} // namespace
