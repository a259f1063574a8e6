// The weapon or tool in the player's hands, and what it does while the attack button is held.

#include "combat/hands.h"
#include "combat/item_in_hand.h"
#include "combat/weapon_modules.h"
#include "engine/data/text.h"
#include "engine/ecs/interval_execute_system.h"
#include "engine/ecs/reactive_system.h"
#include "engine/signals/signal_bus.h"
#include "interaction/interact_parameters.h"
#include "items/containers.h"
#include "items/game_object_factory.h"
#include "items/object_localizer.h"
#include "model/action.h"
#include "model/components/interact_info.h"
#include "model/components/weapon_vo.h"
#include "model/container.h"
#include "model/container_item.h"
#include "model/game.h"
#include "model/game_ecs_systems.h"
#include "model/input.h"
#include "model/records/player_parameters.h"
#include "model/signals/prompts.h"
#include "model/systems/component_replaced_system.h"
#include "world/bodies_rest.h"
#include "world/game_extensions.h"
#include "world/scene_link.h"

namespace {

// --- taking items in hand and putting them away ---

/// An item in hand also has an entity in the world, with the same `Uid`.
struct ChangeItemInHandSystem final : AGameComponentReplacedReactiveSystem<ItemInHandsComponent, Uid> {
    // A missing component counts as an empty `Uid`, so removing the component puts the item away
    // just as emptying it does.
    Uid GetValue(const ItemInHandsComponent* component) const override {
        return component ? component->ItemUid : Uid::Empty();
    }
    Uid GetDefault() const override { return Uid::Empty(); }
    void OnReplaced(GameEntity& player, const Uid& last, const Uid& next) override {
        // Setting the same item again must not destroy its entity and build a new one.
        if (last == next) return;
        if (last != Uid::Empty()) Disarm(last);
        if (next != Uid::Empty()) Equip(player, next);
    }

    void Disarm(Uid uid) {
        GameEntity* thing = game_.GetEntityWithUid(uid);
        if (!thing) return;
        // `isDestroyed` is only a mark, and the entity may live on for a while. Without its `Uid`
        // it can no longer be found as the item in hand, and the same item can be equipped again
        // under that `Uid`.
        thing->RemoveUid();
        thing->isDestroyed(true);
        hands_.HandleDisarm();
    }
    // Does nothing if the containers hold no such item or the player has no `Uid` to name as the
    // owner.
    void Equip(GameEntity& player, Uid uid) {
        ContainerItemEntity* item = containerItem_.GetEntityWithUid(uid);
        if (!item || !player.hasUid()) return;
        GameEntity& thing = factory_.Create(item->objectType(), uid);
        // The world entity gets its own copies of these values. The attack systems below read the
        // weapon and its wear from there, so what the item has must be handed over before the
        // thing is used.
        if (item->hasDurability()) thing.ReplaceDurability(item->durability());
        if (item->hasMaxDurability()) thing.ReplaceMaxDurability(item->maxDurability());
        thing.ReplaceOwner(player.uid());
        if (item->hasWeapon()) thing.ReplaceWeapon(item->weapon());
        thing.isEquipped(true);
        thing.isInstantiate(true);
    }

    GameContext& game_ = Need();
    ContainerItemContext& containerItem_ = Need();
    IGameObjectFactory& factory_ = Need();
    IItemInHandHandler& hands_ = Need();
};
REGISTER_GAME_SYSTEM(ChangeItemInHandSystem)

struct ItemInHandEquipSystem final : AEachReactiveSystem<GameEntity> {
    // `Equip` sets the first mark itself, while the link comes with the view. Waiting for both
    // means that there is a view to hand over.
    Trigger GetTrigger() const override {
        return GameMatcher::AllOf(GameMatcher::Equipped(), GameMatcher::Link()).Added();
    }
    // Checked again when the system runs, as the thing may have been put away since the trigger.
    // That also makes it safe to dereference the view below.
    bool Filter(const GameEntity& entity) const override {
        return ViewOf<ItemInHand>(&entity) && entity.hasUid() && !entity.isDestroyed();
    }
    void ExecuteOne(GameEntity& thing) override {
        hands_.HandleEquip(*ViewOf<ItemInHand>(&thing));
        hands_.HandleDisarm(); // the item stays in the hand until its entity is destroyed
        modules_.ShowInGame(thing.uid());
    }

    IItemInHandHandler& hands_ = Need();
    IWeaponsWorkbenchStageService& modules_ = Need();
};
REGISTER_GAME_SYSTEM(ItemInHandEquipSystem)

/// Takes the player's weapon in hand again when there is nothing left to use the tool on.
struct EquipWeaponIfNoInteractSystem final : AReactiveSystemWithPool<GameEntity> {
    Trigger GetTrigger() const override { return GameMatcher::InteractInfo().Added(); }
    bool Filter(const GameEntity& entity) const override {
        if (entity.isDestroyed()) return false;
        // The component may be absent, or present with an empty value. Both count as having
        // nothing to work on, as does a target that is no resource.
        bool isAtWork =
            entity.hasInteractInfo() && entity.interactInfo() && entity.interactInfo()->Type == InteractType::Resource;
        return !isAtWork;
    }
    void Execute(std::span<GameEntity* const>) override {
        GameEntity* player = game_.playerEntity();
        ContainerItemEntity* weapon =
            EcsEquipmentUtils::FindEquippedItem(container_, containerItem_, EEquipmentType::Weapon);
        if (!player || !weapon) return;
        Uid uid = weapon->uid();
        // The weapon may be in hand already, since this runs on each new info that isn't a
        // resource. The test keeps those from asking for the same item over and over. With empty
        // hands it does ask.
        if (!player->hasItemInHands() || player->itemInHands().ItemUid != uid) action_.CreateEntity().AddEquipItem(uid);
    }

    GameContext& game_ = Need();
    ActionContext& action_ = Need();
    ContainerContext& container_ = Need();
    ContainerItemContext& containerItem_ = Need();
};
REGISTER_GAME_SYSTEM(EquipWeaponIfNoInteractSystem)

// --- attacking ---

/// Keeps the attack button up to date.
struct PlayerWeaponInteractSystem final : IExecuteSystem {
    void Execute() override {
        if (!game_.playerEntity()) return;
        GameEntity* thing = ThingInHands(game_);
        // Empties the info instead of removing it, so the component stays while the hands hold no
        // weapon.
        if (!thing || !thing->hasWeapon()) return game_.ReplaceWeaponInteractInfo({});
        const WeaponVo& weapon = thing->weapon();
        // The share that is left, such as 0.25 for 30 of 120. Items that lack either value report
        // 0.
        float durability =
            thing->hasDurability() && thing->hasMaxDurability() ? thing->durability() / thing->maxDurability() : 0;
        // The share of the reload still to wait: 0.3 s left of 1.2 s gives 0.25, and 0 means
        // ready. The test of the reload time avoids a division by zero.
        float reload = thing->hasCountdown() && weapon.reloadTimeSec > 0
                           ? thing->countdown().CurrentTimeS / weapon.reloadTimeSec
                           : 0;
        game_.ReplaceWeaponInteractInfo(InteractInfo{
            InteractType::Weapon,
            std::make_shared<WeaponInteractParameters>(reload, weapon.type, durability, weapon.attackType)});
    }

    GameContext& game_ = Need();
};
REGISTER_GAME_SYSTEM(PlayerWeaponInteractSystem)

/// Warns the player before a weapon breaks, and tells them when it has.
struct TellOfWearSystem final : AReactiveSystemWithPool<ContainerItemEntity> {
    Trigger GetTrigger() const override { return ContainerItemMatcher::Durability().Added(); }
    // Durability changes on items in containers too, for example by a repair, so only the item
    // whose `Uid` is in the player's hands is let through.
    bool Filter(const ContainerItemEntity& item) const override {
        const GameEntity* player = game_.playerEntity();
        bool isHeld =
            player && player->hasItemInHands() && item.hasUid() && player->itemInHands().ItemUid == item.uid();
        return isHeld && item.hasDurability() && item.hasMaxDurability() && item.hasWeapon() &&
               item.weapon().attackType != EWeaponAttackType::Throwable;
    }
    void Execute(std::span<ContainerItemEntity* const> items) override {
        for (const ContainerItemEntity* item : items) {
            // With a maximum of 50, the 0.1 mark is at 5. There 5 <= 5 and 6 > 5, so the message
            // is sent; at 4, 5 > 5 fails. The 1/3 mark is at 16.67, so it is met at 16 but neither
            // at 17 nor at 15.
            float left = item->durability(), most = item->maxDurability();
            // True only once, as each attack reduces the durability by 1.
            auto isAt = [&](float share) { return left <= most * share && left + 1 > most * share; };
            // The order matters for small maximums: with 5, a durability of 0 also meets the 0.1
            // mark, and the player must read that the weapon is worn out.
            const char* message = left <= 0       ? "{0}: worn out"
                                  : isAt(0.1f)    ? "{0}: nearly worn out. Repair it in your inventory"
                                  : isAt(1 / 3.f) ? "{0}: wearing out. Repair it in your inventory"
                                                  : nullptr;
            if (message)
                bus_.Fire(SignalInfoMessage{Format(message, texts_.GetLocalization(item->objectType()).title)});
        }
    }

    GameContext& game_ = Need();
    SignalBus& bus_ = Need();
    const IObjectLocalizer& texts_ = Need();
};
REGISTER_GAME_SYSTEM(TellOfWearSystem)

/// The player cannot attack on a ladder or while lying down.
struct PreventAttackSystem final : AReactiveSystemWithPool<InputEntity> {
    Trigger GetTrigger() const override { return InputMatcher::WeaponInteract().Added(); }
    bool Filter(const InputEntity& entity) const override {
        // Presses count here only once `PlayerWeaponInteractSystem` has set the info for the first
        // time.
        return entity.isWeaponInteract() && !entity.isDestroyed() && game_.hasWeaponInteractInfo();
    }
    void Execute(std::span<InputEntity* const> presses) override {
        GameEntity* player = game_.playerEntity();
        if (!player || !(player->hasOnLadder() || Lies(*player))) return;
        // `AttackTargetSystem` ignores destroyed presses, so these never become a remembered tap.
        // A held button doesn't pass through here, which is why that system tests the ladder and
        // lying down again.
        for (InputEntity* press : presses) press->isDestroyed(true);
    }

    GameContext& game_ = Need();
};
REGISTER_GAME_SYSTEM(PreventAttackSystem)

/// While the button is held, the next attack begins as soon as the weapon is ready. A tap counts even if it comes
/// slightly too early, except if the player changes the weapon meanwhile. Tools only strike objects that they are for.
/// If the button is still held when a tree has fallen, the weapon does not shoot.
struct AttackTargetSystem final : IExecuteSystem {
    void Execute() override {
        constexpr float Early = 0.4f; // seconds
        // Stored before any return below, so the next frame compares with the true state of the
        // button even if no attack was possible now.
        bool isHeld = input_.isInteractHeld(), wasHeld = std::exchange(wasHeld_, isHeld);
        bool isPressed = isHeld || presses_.Count() > 0; // a quick tap may begin and end within one frame
        // Presses are used up at once, whether or not an attack follows. From here on only
        // `asked_` remembers the tap.
        for (InputEntity* press : presses_) press->isDestroyed(true);
        GameEntity *player = game_.playerEntity(), *thing = ThingInHands(game_);
        Uid item = player && player->hasItemInHands() ? player->itemInHands().ItemUid : Uid::Empty();
        // A tap belongs to the item that was in hand at the time. This comes before the next line,
        // so a press in the same frame as the change still counts for the new item.
        if (std::exchange(item_, item) != item) asked_ = 0;
        // Only a new press sets the time; holding lets it run out, and `isHeld` then keeps the
        // attacks going. A tap 0.3 s before the weapon is ready has 0.1 s left at that moment and
        // strikes, while one 0.5 s before has run out.
        asked_ = isPressed && !wasHeld ? Early : asked_ - time_.DeltaTime();
        if (!isHeld && asked_ <= 0) return;
        // A thing without weapon data may only strike if it is the tool for what the player looks
        // at.
        if (!thing || !(thing->hasWeapon() || ToolForFocus(game_) == thing)) return;
        // Decided when the button goes down and kept while it is held. If the axe then gives way
        // to a gun, `isAtWork_` is still true and the next line holds the shot until the button is
        // pressed again. A melee weapon may go on striking.
        if (!wasHeld) isAtWork_ = !thing->hasWeapon();
        if (isAtWork_ && thing->hasWeapon() && thing->weapon().attackType == EWeaponAttackType::Range) return;
        // Returns without clearing `asked_`, so a tap made during the countdown goes on waiting
        // and strikes if the countdown ends in time.
        if (player->hasInWater() || player->hasOnLadder() || Lies(*player) || thing->hasCountdown()) return;
        thing->isInteracting(true);
        // The tap is spent, otherwise it could start a second attack within the same 0.4 s.
        asked_ = 0;
    }

    bool wasHeld_ = false, isAtWork_ = false;
    float asked_ = 0; // seconds for which the last tap still counts
    Uid item_ = Uid::Empty();
    InputContext& input_ = Need();
    GameContext& game_ = Need();
    ITimeProvider& time_ = Need();
    Group<InputEntity> presses_ =
        input_.GetGroup(InputMatcher::AllOf(InputMatcher::WeaponInteract()).NoneOf(InputMatcher::Destroyed()));
};
REGISTER_GAME_SYSTEM(AttackTargetSystem)

// --- aiming ---

struct AimingStartSystem final : AReactiveSystemWithPool<GameEntity> {
    // Either a target or an attack raises the gun, so it can be up before the first shot.
    Trigger GetTrigger() const override {
        return GameMatcher::AllOf(GameMatcher::Player(), GameMatcher::Target()).Added() |
               GameMatcher::AllOf(GameMatcher::Weapon(), GameMatcher::Interacting()).Added();
    }
    bool Filter(const GameEntity& entity) const override { return !entity.isDestroyed(); }
    void Execute(std::span<GameEntity* const>) override {
        GameEntity *player = game_.playerEntity(), *thing = ThingInHands(game_);
        // Looks at the present state and not at the entities that caused the run, as the target
        // may be gone or the item changed since.
        if (!thing || !(player->hasTarget() || thing->isInteracting())) return;
        if (!thing->hasWeapon() || thing->weapon().attackType != EWeaponAttackType::Range) return;
        player->isAiming(true);
        // Each trigger sets the full time again, so the gun comes down only when `AimTime` has
        // passed since the last one.
        player->ReplaceAimingTimer(parameters_.AimTime());
    }

    GameContext& game_ = Need();
    IPlayerGameParameters& parameters_ = Need();
};
REGISTER_GAME_SYSTEM(AimingStartSystem)

struct AimingTickSystem final : IExecuteSystem {
    void Execute() override {
        GameEntity* player = game_.playerEntity();
        if (!player || !player->hasAimingTimer()) return;
        float left = player->aimingTimer() - time_.DeltaTime();
        player->ReplaceAimingTimer(left);
        // Clearing the mark sets off `AimingRemovedSystem`, which removes the timer, and without a
        // timer this system stops counting.
        if (left < 0) player->isAiming(false);
    }

    GameContext& game_ = Need();
    ITimeProvider& time_ = Need();
};
REGISTER_GAME_SYSTEM(AimingTickSystem)

struct AimingRemovedSystem final : AEachReactiveSystem<GameEntity> {
    Trigger GetTrigger() const override {
        // Watches the mark and not the timer, so the timer also goes if something else ends the
        // aiming. The condition leaves out entities without one, as there would be nothing to
        // remove.
        return GameMatcher::Aiming().Removed().If(GameMatcher::Player(), GameMatcher::AimingTimer());
    }
    void ExecuteOne(GameEntity& player) override { player.RemoveAimingTimer(); }
};
REGISTER_GAME_SYSTEM(AimingRemovedSystem)

// --- projectiles ---

struct ProjectileMoveSystem final : IExecuteSystem {
    void Execute() override {
        // Flies straight along its own forward direction. At a speed of 20, a step of 0.05 s moves
        // it by 1.
        for (GameEntity* flying : projectiles_)
            flying->ReplacePosition(flying->position() +
                                    flying->rotation() * Vector3::Forward() * (flying->speed() * time_.DeltaTime()));
    }

    GameContext& game_ = Need();
    Group<GameEntity> projectiles_ =
        game_.GetGroup(GameMatcher::AllOf(GameMatcher::Projectile()).NoneOf(GameMatcher::Destroyed()));
    // The same clock as in `DeathTimeDestroySystem`, so how far a projectile flies and how long it
    // lives are measured alike. The player's systems above use `ITimeProvider`.
    IBodyTime& time_ = Need();
};
REGISTER_GAME_SYSTEM(ProjectileMoveSystem)

struct DeathTimeDestroySystem final : IExecuteSystem {
    void Execute() override {
        // `deathTime` is a moment on this clock and not a duration, so whoever sets it must add
        // the present time.
        for (GameEntity* entity : mortals_)
            if (entity->deathTime() < time_.Time()) entity->isDestroyed(true);
    }

    GameContext& game_ = Need();
    Group<GameEntity> mortals_ =
        game_.GetGroup(GameMatcher::AllOf(GameMatcher::DeathTime()).NoneOf(GameMatcher::Destroyed()));
    IBodyTime& time_ = Need();
};
REGISTER_GAME_SYSTEM(DeathTimeDestroySystem)

} // namespace
