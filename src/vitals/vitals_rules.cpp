// The rules of the body: how thirst, hunger, stamina, breath and health affect each other. Nearly all of them are buffs
// that the player has while a vital is high or low.
#include "engine/ecs/interval_execute_system.h"
#include "engine/signals/signal_bus.h"
#include "items/icons.h"
#include "model/game.h"
#include "model/game_ecs_systems.h"
#include "model/signals/hint_texts.h"
#include "model/signals/prompts.h"
#include "model/systems/component_replaced_system.h"
#include "vitals/attribute_buffs.h"
#include "vitals/attribute_commands.h"
#include "vitals/buff_commands.h"
#include "vitals/pace_settings.h"
#include "vitals/player_appears_system.h"
#include "vitals/wounds.h"
#include "world/bodies_rest.h"
#include "world/tutorial_service.h"

namespace {

// --- runs when a vital of the player has changed ---

template <class Vital>
class AVitalSystem : public AAttributeComponentReplacedReactiveSystem<typename Vital::Component, float> {
protected:
    // Called with the new value, and only when the player has the value and both maxima, so
    // implementations may read these without checks.
    virtual void Changed(AttributeEntity& player, float value) = 0;

private:
    // A missing component counts as 0, which gives the base class a value to compare in any case.
    float GetValue(const typename Vital::Component* component) const final { return component ? component->Value : 0; }
    void OnReplaced(AttributeEntity& entity, const float&, const float& next) final {
        // `IsOf` matters because subclasses go on to read the permanent maximum, which an entity
        // with only the value would not have.
        if (entity.isPlayer() && Vital::IsOf(entity)) Changed(entity, next);
    }
};

/// When a vital counts as low or high.
struct Level {
    // `AboveZero` and `Zero` exclude each other and together cover all values. `UpTo` and `From`
    // include their bound.
    enum { AboveZero, Zero, UpTo, From } kind;
    float share = 0; // of the permanent maximum; only for `UpTo` and `From`
};

/// Gives the player the buff for as long as the vital is at that level.
template <class Vital>
class AVitalBuffSystem : public AVitalSystem<Vital> {
protected:
    using Create = std::function<std::shared_ptr<BuffModel>(Uid player)>;

    // The same name is used to apply and to remove the buff, so the model that `create` builds
    // must bear it too.
    AVitalBuffSystem(Level level, std::string buffName, Create create)
        : level_(level), buffName_(std::move(buffName)), create_(std::move(create)) {}

    // Runs whenever the value has changed, not just when it crosses the bound, so the same buff
    // may be requested or removed many times in a row. Passing a function leaves it to the service
    // whether a new model is built.
    void Changed(AttributeEntity& player, float value) final {
        Uid uid = player.uid();
        // With a share of 0.3 and a permanent maximum of 200 the bound is 60. The share is 0 for
        // the kinds that ignore the bound.
        if (IsAt(value, Vital::PermanentMax(player) * level_.share))
            buffs_.TryApplyBuff(uid, buffName_, [&] { return create_(uid); });
        else buffs_.TryRemoveBuff(uid, buffName_);
    }

private:
    bool IsAt(float value, float bound) const {
        switch (level_.kind) {
        case Level::AboveZero: return value > 0;
        case Level::Zero: return value <= 0;
        case Level::UpTo: return value <= bound;
        // Stands for `From`. A new kind without a case of its own would end up here without
        // notice.
        default: return value >= bound;
        }
    }

    IApplyOrRemoveBuffService& buffs_ = Need();
    const Level level_;
    const std::string buffName_;
    // Usually calls into a factory held by the subclass, so it must not run before the subclass is
    // fully constructed.
    const Create create_;
};

/// Changes an attribute every few seconds.
template <class Vital, class Factory>
class AVitalIntervalSystem : public AVitalBuffSystem<Vital> {
protected:
    // The multiplier is a function so that it is asked for whenever a buff is created. A running
    // buff keeps the value it started with; a new one applies from the next start.
    AVitalIntervalSystem(
        Level level, const ChangeAttributeIntervalBuff& buff, std::function<float()> multiplier = [] { return 1.f; })
        : AVitalBuffSystem<Vital>(level, buff.buffName, [this, buff, multiplier](Uid player) {
              // `factory_` is initialized after the base class that receives this function. That
              // works because the function is merely stored there and first called from `Changed`.
              // `buff` is captured as a copy.
              return factory_.Create(player, buff, multiplier());
          }) {}

private:
    Factory& factory_ = Need();
};

// Makes the player thirstier until thirst reaches zero, where the buff is removed and
// `PlayerDecreaseHealthByThirstZeroSystem` starts its own.
struct PlayerDecreaseThirstBuffSystem final : AVitalIntervalSystem<ThirstVital, ChangeThirstIntervalBuffFactory> {
    PlayerDecreaseThirstBuffSystem(const IPlayerAttributesBase& settings, IProgressSettingsBase& progress)
        : AVitalIntervalSystem({Level::AboveZero}, settings.ThirstSettings().decreaseThirstBuff,
                               [&progress] { return progress.ThirstCoefficient(); }) {}
};
REGISTER_GAME_SYSTEM(PlayerDecreaseThirstBuffSystem)

struct PlayerDecreaseHungerBuffSystem final : AVitalIntervalSystem<HungerVital, ChangeHungerIntervalBuffFactory> {
    // Mirrors the rule for thirst with a coefficient of its own, so the two can be paced
    // separately. `progress` is captured by reference and has to outlive this system.
    PlayerDecreaseHungerBuffSystem(const IPlayerAttributesBase& settings, IProgressSettingsBase& progress)
        : AVitalIntervalSystem({Level::AboveZero}, settings.HungerSettings().decreaseHungerBuff,
                               [&progress] { return progress.HungerCoefficient(); }) {}
};
REGISTER_GAME_SYSTEM(PlayerDecreaseHungerBuffSystem)

struct PlayerDecreaseHealthByThirstZeroSystem final
    : AVitalIntervalSystem<ThirstVital, ChangeHealthIntervalBuffFactory> {
    // Drinking anything ends the loss of health, since a value just above zero no longer matches
    // the level.
    explicit PlayerDecreaseHealthByThirstZeroSystem(const IPlayerAttributesBase& settings)
        : AVitalIntervalSystem({Level::Zero}, settings.ThirstSettings().decreaseHealthWhenZeroThirstBuff) {}
};
REGISTER_GAME_SYSTEM(PlayerDecreaseHealthByThirstZeroSystem)

struct PlayerDecreaseHealthByHungerZeroSystem final
    : AVitalIntervalSystem<HungerVital, ChangeHealthIntervalBuffFactory> {
    // Independent of the loss through thirst: with both vitals at zero, the two buffs run side by
    // side and health falls faster.
    explicit PlayerDecreaseHealthByHungerZeroSystem(const IPlayerAttributesBase& settings)
        : AVitalIntervalSystem({Level::Zero}, settings.HungerSettings().decreaseHealthWhenZeroHungerBuff) {}
};
REGISTER_GAME_SYSTEM(PlayerDecreaseHealthByHungerZeroSystem)

struct PlayerDecreaseHealthByOxygenZeroSystem final
    : AVitalIntervalSystem<OxygenVital, ChangeHealthIntervalBuffFactory> {
    // Oxygen reaches this level through `PlayerOxygenSystem` below, which changes it every second.
    explicit PlayerDecreaseHealthByOxygenZeroSystem(const IPlayerAttributesBase& settings)
        : AVitalIntervalSystem({Level::Zero}, settings.OxygenSettings().changeHealthWhenZeroOxygenBuff) {}
};
REGISTER_GAME_SYSTEM(PlayerDecreaseHealthByOxygenZeroSystem)

struct PlayerIncreaseHealthByHungerSystem final : AVitalIntervalSystem<HungerVital, ChangeHealthIntervalBuffFactory> {
    // With a threshold of 0.8 and a permanent maximum of 100, health rises while hunger is 80 or
    // more and stops at 79.
    explicit PlayerIncreaseHealthByHungerSystem(const IPlayerAttributesBase& settings)
        : AVitalIntervalSystem(
              {Level::From, settings.HungerSettings().increaseHealthBuff.hungerFromPermanentMaxThreshold},
              settings.HungerSettings().increaseHealthBuff.increaseBuff) {}
};
REGISTER_GAME_SYSTEM(PlayerIncreaseHealthByHungerSystem)

struct PlayerDecreaseHungerByHealthSystem final : AVitalIntervalSystem<HealthVital, ChangeHungerIntervalBuffFactory> {
    // Here one vital drives another: the level is that of health, but the factory changes hunger.
    // The loss comes on top of `PlayerDecreaseHungerBuffSystem`.
    explicit PlayerDecreaseHungerByHealthSystem(const IPlayerAttributesBase& settings)
        : AVitalIntervalSystem(
              {Level::UpTo, settings.HealthSettings().decreaseHungerBuff.healthFromPermanentMaxThreshold},
              settings.HealthSettings().decreaseHungerBuff.buff) {}
};
REGISTER_GAME_SYSTEM(PlayerDecreaseHungerByHealthSystem)

struct PlayerDecreaseThirstByHealthSystem final : AVitalIntervalSystem<HealthVital, ChangeThirstIntervalBuffFactory> {
    // The counterpart for thirst. Both start at their own thresholds, so one can run without the
    // other.
    explicit PlayerDecreaseThirstByHealthSystem(const IPlayerAttributesBase& settings)
        : AVitalIntervalSystem(
              {Level::UpTo, settings.HealthSettings().decreaseThirstBuff.healthFromPermanentMaxThreshold},
              settings.HealthSettings().decreaseThirstBuff.buff) {}
};
REGISTER_GAME_SYSTEM(PlayerDecreaseThirstByHealthSystem)

/// Multiplies all changes of stamina.
template <class Vital>
class AVitalStaminaSystem : public AVitalBuffSystem<Vital> {
protected:
    // The name goes both to the base class, which removes the buff by it, and into the function
    // that builds the model, so the two cannot differ.
    AVitalStaminaSystem(Level level, const std::string& buffName, float multiplier)
        : AVitalBuffSystem<Vital>(level, buffName, [this, buffName, multiplier](Uid player) {
              // A multiplier of 0.5 halves a change and 0 cancels it. It is fixed when the system
              // is created, unlike the coefficients of the interval buffs.
              return factory_.Create(player, buffName, multiplier, {});
          }) {}

private:
    ChangeStaminaRegBuffFactory& factory_ = Need();
};

// Applies from the threshold down to zero, so it stays active when thirst has run out completely.
struct PlayerDecreaseStaminaRegSpeedByThirstSystem final : AVitalStaminaSystem<ThirstVital> {
    explicit PlayerDecreaseStaminaRegSpeedByThirstSystem(const IPlayerAttributesBase& settings)
        : AVitalStaminaSystem(
              {Level::UpTo, settings.ThirstSettings().decreaseStaminaRegSpeedBuff.thirstFromPermanentMaxThreshold},
              settings.ThirstSettings().decreaseStaminaRegSpeedBuff.buffName,
              settings.ThirstSettings().decreaseStaminaRegSpeedBuff.staminaRegSpeedMultiplier) {}
};
REGISTER_GAME_SYSTEM(PlayerDecreaseStaminaRegSpeedByThirstSystem)

struct PlayerIncreaseStaminaRegSpeedByThirstSystem final : AVitalStaminaSystem<ThirstVital> {
    // Uses the opposite level of the system above. Each has its own buff name, so ending one does
    // not end the other.
    explicit PlayerIncreaseStaminaRegSpeedByThirstSystem(const IPlayerAttributesBase& settings)
        : AVitalStaminaSystem(
              {Level::From, settings.ThirstSettings().increaseStaminaRegSpeedBuff.thirstFromPermanentMaxThreshold},
              settings.ThirstSettings().increaseStaminaRegSpeedBuff.buffName,
              settings.ThirstSettings().increaseStaminaRegSpeedBuff.staminaRegSpeedMultiplier) {}
};
REGISTER_GAME_SYSTEM(PlayerIncreaseStaminaRegSpeedByThirstSystem)

struct PlayerStopStaminaByHungerSystem final : AVitalStaminaSystem<HungerVital> {
    // The multiplier is 0 and not a setting, so the table only decides at which level of hunger
    // this begins.
    explicit PlayerStopStaminaByHungerSystem(const IPlayerAttributesBase& settings)
        : AVitalStaminaSystem(
              {Level::UpTo, settings.HungerSettings().stopStaminaRegBuff.hungerFromPermanentMaxThreshold},
              settings.HungerSettings().stopStaminaRegBuff.buffName, 0) {}
};
REGISTER_GAME_SYSTEM(PlayerStopStaminaByHungerSystem)

/// When stamina runs out, it does not recover for some seconds.
struct PlayerStopStaminaRegenWhenZeroSystem final : AVitalSystem<StaminaVital> {
    // Copies the settings it needs, so the table is not consulted again.
    explicit PlayerStopStaminaRegenWhenZeroSystem(const IPlayerAttributesBase& settings)
        : buff_(settings.StaminaSettings().stopStaminaRegWhenZero) {}

    // Derives from `AVitalSystem` directly, because `AVitalBuffSystem` would remove the buff as
    // soon as stamina rose above zero. Here nothing removes it; it ends after its duration.
    void Changed(AttributeEntity& player, float value) override {
        if (value > 0) return;
        Uid uid = player.uid();
        buffs_.TryApplyBuff(uid, buff_.buffName, [&] {
            auto model = factory_.Create(uid, buff_.buffName, 0, {});
            // Must be set before the model is handed to the service. An `elapsedSec` of 5 keeps
            // the buff for 5 seconds.
            model->DurationS = static_cast<float>(buff_.elapsedSec);
            return model;
        });
    }

    IApplyOrRemoveBuffService& buffs_ = Need();
    ChangeStaminaRegBuffFactory& factory_ = Need();
    const StaminaSettingsVo::StopStaminaRegBuff buff_;
};
REGISTER_GAME_SYSTEM(PlayerStopStaminaRegenWhenZeroSystem)

// --- hints with an offer of help ---

template <class Vital>
class ALowHintSystem : public AVitalSystem<Vital> {
protected:
    // Builds the whole hint once; afterwards the same signal is sent each time, with the texts
    // that were current at construction.
    ALowHintSystem(EHintType type, Icon icon, const Color& color, std::function<void()> restore) {
        const HintTexts& texts = HintTexts::GetTexts(type);
        hint_.Message = texts.Message;
        hint_.ButtonText = texts.ButtonText;
        hint_.Type = type;
        hint_.CompleteActionSourceType = CompleteActionSourceType::Ads;
        // What the offer does when it is accepted; the subclasses pass a function that creates a
        // restore command.
        hint_.ExecuteAction = std::move(restore);
        hint_.Icon = std::move(icon);
        hint_.IconColor = color;
    }

    void Changed(AttributeEntity& player, float value) final {
        // Low means a tenth of the permanent maximum: 20 or less out of 200. Nothing here
        // remembers that a hint was sent, so it is fired again on each change while the vital
        // stays low, and receivers must cope with repeats.
        if (value <= Vital::PermanentMax(player) * 0.1f) bus_.Fire(hint_);
    }

private:
    SignalBus& bus_ = Need();
    SignalDisplayHint hint_;
};

struct PlayerThirstLowDisplayHintSystem final : ALowHintSystem<ThirstVital> {
    // The colour is given in bytes from 0 to 255 and scaled to the range from 0 to 1. The command
    // is not created until the hint's action runs, so `actions` must outlive the hint.
    PlayerThirstLowDisplayHintSystem(IIconsDatabase& icons, AttributeActionContext& actions)
        : ALowHintSystem(EHintType::RestoreThirst, icons.GetThirstIcon(), {28 / 255.f, 143 / 255.f, 219 / 255.f, 1},
                         [&actions] { actions.CreateEntity().isRestoreThirst(true); }) {}
};
REGISTER_GAME_SYSTEM(PlayerThirstLowDisplayHintSystem)

struct PlayerHungerLowDisplayHintSystem final : ALowHintSystem<HungerVital> {
    // White, with all channels at 1, which leaves an icon untinted when it is multiplied by the
    // colour.
    PlayerHungerLowDisplayHintSystem(IIconsDatabase& icons, AttributeActionContext& actions)
        : ALowHintSystem(EHintType::RestoreHunger, icons.GetHungerIcon(), {1, 1, 1, 1},
                         [&actions] { actions.CreateEntity().isRestoreHunger(true); }) {}
};
REGISTER_GAME_SYSTEM(PlayerHungerLowDisplayHintSystem)

// --- buffs that last for the whole game ---

/// Starts buffs that never end.
class AStartBuffsSystem : public APlayerAppearsSystem {
protected:
    /// `delta` is called for each change.
    template <class Change>
    void Start(Uid player, ChangeAttributeIntervalBuffFactory<Change>& factory, const std::string& buffName,
               int intervalSec, std::function<float(const AttributeEntity&)> delta) {
        // Looks the player up at each change, so `delta` works with the current maxima. If the
        // entity is gone, the change is 0.
        auto now = [&attribute = attribute_, player, delta = std::move(delta)] {
            const AttributeEntity* entity = attribute.GetEntityWithUid(player);
            return entity ? delta(*entity) : 0;
        };
        // Applies the buff without asking whether it is already there, which relies on `SetUp`
        // running once in a game.
        BuffActionExtensions::ApplyBuff(buffAction_, player, factory.Create(player, buffName, intervalSec, now));
    }
    /// Reduces the active maximum by a share of the permanent maximum.
    template <class Vital, class Change>
    void StartWear(Uid player, ChangeAttributeIntervalBuffFactory<Change>& factory, const auto& buff) {
        // Takes the name, interval and share from any settings struct that has these three fields,
        // which is why `buff` has no fixed type.
        Start(player, factory, buff.buffName, buff.intervalSec,
              [share = buff.fromPermanentMaxMultiplier](const AttributeEntity& entity) {
                  // The loss is based on the permanent maximum and so stays the same over time:
                  // 200 with a share of 0.01 loses 2 each time, however low the active maximum
                  // already is.
                  return -Vital::PermanentMax(entity) * share;
              });
    }

private:
    AttributeContext& attribute_ = Need();
    BuffActionContext& buffAction_ = Need();
};

struct InitializePlayerStaminaRegBuffsSystem final : AStartBuffsSystem {
    void SetUp(AttributeEntity& player) override {
        auto& rest = settings_.restoreStaminaCurrentFromActiveMaxBuff;
        // Recovery follows the active maximum, so the wear started below slows it down: a share of
        // 0.05 restores 5 points at 100 but only 4 at 80.
        Start(player.uid(), stamina_, rest.buffName, rest.intervalSec,
              [share = rest.multiplier](const AttributeEntity& entity) { return entity.activeMaxStamina() * share; });
        StartWear<StaminaVital>(player.uid(), activeMax_, settings_.decreaseStaminaActiveMaxBuff);
    }

    IPlayerAttributesBase& attributes_ = Need();
    // Initialized from `attributes_`, so it must stay declared after it.
    const StaminaSettingsVo settings_ = attributes_.StaminaSettings();
    ChangeStaminaIntervalBuffFactory& stamina_ = Need();
    ChangeStaminaActiveMaxIntervalBuffFactory& activeMax_ = Need();
};
REGISTER_GAME_SYSTEM(InitializePlayerStaminaRegBuffsSystem)

struct InitializePlayerThirstExhaustionBuffsSystem final : AStartBuffsSystem {
    // Only the wear starts here; the loss of thirst itself depends on its level and belongs to
    // `PlayerDecreaseThirstBuffSystem`.
    void SetUp(AttributeEntity& player) override { StartWear<ThirstVital>(player.uid(), factory_, buff_); }

    IPlayerAttributesBase& attributes_ = Need();
    // Copied from `attributes_`, which therefore has to be declared first.
    const ThirstSettingsVo::DecreaseThirstActiveMaxBuff buff_ =
        attributes_.ThirstSettings().decreaseThirstActiveMaxBuff;
    ChangeThirstActiveMaxIntervalBuffFactory& factory_ = Need();
};
REGISTER_GAME_SYSTEM(InitializePlayerThirstExhaustionBuffsSystem)

struct InitializePlayerHungerExhaustionBuffsSystem final : AStartBuffsSystem {
    // The same for hunger, whose ordinary loss is also handled by a system of its own.
    void SetUp(AttributeEntity& player) override { StartWear<HungerVital>(player.uid(), factory_, buff_); }

    IPlayerAttributesBase& attributes_ = Need();
    const HungerSettingsVo::DecreaseHungerActiveMaxBuff buff_ =
        attributes_.HungerSettings().decreaseHungerActiveMaxBuff;
    ChangeHungerActiveMaxIntervalBuffFactory& factory_ = Need();
};
REGISTER_GAME_SYSTEM(InitializePlayerHungerExhaustionBuffsSystem)

// --- every second ---

struct VitalityRegSystem final : IntervalExecuteSystem {
    // Runs once a second, so the amounts below are rates per second.
    VitalityRegSystem() : IntervalExecuteSystem(1) {}

    void UpdateInterval() override {
        // Nobody heals before the tutorial is completed, nor while bodies rest. Skipped seconds
        // are not made up for later.
        if (!tutorialService_.IsTutorialCompleted() || BodiesRest(game_)) return;
        // Covers all entities with vitality, not just the player.
        for (AttributeEntity* entity : living_) {
            // One percent of vitality per second: a vitality of 50 heals 0.5 health.
            float healed = entity->vitality() * 0.01f;
            AttributeActionExtensions::ChangeHealth(attributeAction_, entity->uid(), healed);
            // Raises the active maximum by the same amount as health, so that small wounds can
            // close on their own. With health and active maximum both at 95 and a permanent
            // maximum of 100, healing would otherwise have no room left.
            if (HasOnlyScratches(*entity))
                AttributeActionExtensions::ChangeActiveMaxHealth(attributeAction_, entity->uid(), healed);
        }
    }

    /// Whether health is at its active maximum, and this maximum is only a little below the permanent one, so that no
    /// bandage is needed.
    static bool HasOnlyScratches(const AttributeEntity& body) {
        // The presence of an active maximum is tested first because the next comparisons read it.
        // Health below that maximum returns false, as there is still room to heal without raising
        // it.
        return body.hasActiveMaxHealth() && body.health() >= body.activeMaxHealth() &&
               body.activeMaxHealth() < body.permanentMaxHealth() && !NeedsBandages(body);
    }

    AttributeContext& attribute_ = Need();
    AttributeActionContext& attributeAction_ = Need();
    GameContext& game_ = Need();
    ITutorialService& tutorialService_ = Need();
    Group<AttributeEntity> living_ = attribute_.GetGroup(AttributeMatcher::Vitality());
};
REGISTER_GAME_SYSTEM(VitalityRegSystem)

struct PlayerOxygenSystem final : IntervalExecuteSystem {
    PlayerOxygenSystem() : IntervalExecuteSystem(1) {}

    // Sends one change per second, either a loss or a gain, even if oxygen is already full or
    // empty. Keeping the value within its range is not done here.
    void UpdateInterval() override {
        GameEntity* player = game_.playerEntity();
        // The player may be absent or about to be removed, and breath stands still while bodies
        // rest.
        if (!player || !player->hasLink() || player->isDestroyed() || BodiesRest(game_)) return;
        auto& under = settings_.changeOxygenUnderWaterPerSecond;
        // A player without the `InWater` component counts as above the water; the test must come
        // first, as the depth is read from that component.
        bool isUnder = player->hasInWater() && player->inWater().Submergence >= under.maxSubmergence;
        // Both deltas are used with the sign they have in the table.
        AttributeActionExtensions::ChangeOxygen(attributeAction_, player->uid(),
                                                isUnder ? under.delta : settings_.regenerateOxygenAboveTheWater.delta);
    }

    GameContext& game_ = Need();
    AttributeActionContext& attributeAction_ = Need();
    IPlayerAttributesBase& attributes_ = Need();
    // A copy taken at construction, which needs `attributes_` to be declared before it.
    const OxygenSettingsVo settings_ = attributes_.OxygenSettings();
};
REGISTER_GAME_SYSTEM(PlayerOxygenSystem)

} // namespace
