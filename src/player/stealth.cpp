// Sneaking makes the player slower, quieter and harder to notice.

#include "engine/ecs/reactive_system.h"
#include "model/action.h"
#include "model/buff.h"
#include "model/components/standard.h"
#include "model/game.h"
#include "model/game_ecs_systems.h"
#include "model/input.h"
#include "model/records/player_parameters.h"
#include "model/screen/player_controls.h"
#include "model/systems/action_commands.h"
#include "model/systems/component_replaced_system.h"
#include "vitals/buff_model.h"

namespace {

struct SwitchStealthModeSystem final : AReactiveSystemWithPool<InputEntity> {
    Trigger GetTrigger() const override { return InputMatcher::StealthModePressed().Added(); }
    void Execute(std::span<InputEntity* const>) override {
        // Taken back before anything else, so that the next press adds the flag again and triggers
        // this system. A press while there is no player is used up too and does not take effect
        // later.
        input_.isStealthModePressed(false);
        if (GameEntity* player = game_.playerEntity()) player->isStealthMode(!player->isStealthMode());
    }

    InputContext& input_ = Need();
    GameContext& game_ = Need();
};
REGISTER_GAME_SYSTEM(SwitchStealthModeSystem)

/// The base class for systems that react to a change of the player.
class APlayerSystem : public AReactiveSystemWithPool<GameEntity> {
protected:
    using AReactiveSystemWithPool::AReactiveSystemWithPool;
    bool Filter(const GameEntity& entity) const override { return entity.isPlayer() && !entity.isDestroyed(); }
    // Since the filter passes just the player, the first entity is enough, and several changes at
    // once lead to one update. The list must not be empty, because `front()` of an empty span is
    // undefined.
    void Execute(std::span<GameEntity* const> players) override { Update(*players.front()); }
    virtual void Update(GameEntity& player) = 0;
};

/// Players can only sneak while they are on their feet.
struct UpdateStealthSystem final : APlayerSystem {
    Trigger GetTrigger() const override {
        // Both directions matter: landing or letting go of a ladder can allow sneaking again, just
        // as a jump or water forbids it.
        return GameMatcher::InWater().AddedOrRemoved() | GameMatcher::OnLadder().AddedOrRemoved() |
               GameMatcher::CharacterGrounded().AddedOrRemoved() | GameMatcher::ClimbingOn().AddedOrRemoved();
    }
    void Update(GameEntity& player) override {
        bool allowed =
            player.isCharacterGrounded() && !player.hasInWater() && !player.hasOnLadder() && !player.isClimbingOn();
        controller_.SetStealthButtonState(allowed);
        // Sneaking is ended here but not resumed, so after a jump the player has to press the
        // button again. The removed flag in turn triggers the systems below that adapt speed,
        // stealth and the button.
        if (!allowed) player.isStealthMode(false);
    }

    IStealthModeController& controller_ = Need();
};
REGISTER_GAME_SYSTEM(UpdateStealthSystem)

struct CreateRecalculateStealthSystem final : APlayerSystem {
    Trigger GetTrigger() const override {
        // These are the parts of the sum in `RecalculateStealthSystem` that belong to the player
        // entity. Asking by command lets several requests be answered by one calculation.
        return GameMatcher::Overloaded().AddedOrRemoved() | GameMatcher::StealthMode().AddedOrRemoved() |
               GameMatcher::BasicStealth().AddedOrRemoved();
    }
    void Update(GameEntity&) override { ActionExtensions::RecalculateStealth(action_); }

    ActionContext& action_ = Need();
};
REGISTER_GAME_SYSTEM(CreateRecalculateStealthSystem)

/// Scales the speed, so that the effects of buffs remain and can be undone later.
struct StealthSpeedSystem final : AGameComponentReplacedReactiveSystem<void, bool> {
    StealthSpeedSystem() : AComponentReplacedReactiveSystem(GameComponentsLookup::StealthMode) {}

    // The flag has no data, so its value is whether the component exists: null means that the
    // player does not sneak.
    bool GetValue(const void* flag) const override { return flag; }
    void OnReplaced(GameEntity& player, const bool& sneakedBefore, const bool& sneaks) override {
        // Without a real change the speed must stay as it is.
        if (sneaks == sneakedBefore || player.isDestroyed()) return;
        auto speed = [&](bool stealth) { return stealth ? parameters_.StealthSpeed() : parameters_.Speed(); };
        // Dividing by the old base speed leaves the factor of the buffs, which then applies to the
        // new base. With base speeds of 4 and 1, a buffed speed of 6 becomes 6 / 4 * 1 = 1.5, and
        // later 1.5 / 1 * 4 = 6 again. Neither base speed may be 0, as each serves as the divisor
        // in one direction.
        player.ReplaceSpeed(player.speed() / speed(sneakedBefore) * speed(sneaks));
    }

    IPlayerGameParameters& parameters_ = Need();
};
REGISTER_GAME_SYSTEM(StealthSpeedSystem)

struct SetStealthUiSystem final : APlayerSystem {
    Trigger GetTrigger() const override { return GameMatcher::StealthMode().AddedOrRemoved(); }
    void Update(GameEntity& player) override { controller_.SetStealthMode(player.isStealthMode()); }

    IStealthModeController& controller_ = Need();
};
REGISTER_GAME_SYSTEM(SetStealthUiSystem)

struct RecalculateStealthSystem final : AReactiveSystemWithPool<ActionEntity> {
    Trigger GetTrigger() const override { return ActionMatcher::RecalculateStealth().Added(); }
    /// Recalculates once, however many commands there are.
    void Execute(std::span<ActionEntity* const> commands) override {
        // Done before the player is looked up, so that commands are used up even when there is no
        // player.
        for (ActionEntity* command : commands) command->isDestroyed(true);
        GameEntity* player = game_.playerEntity();
        if (!player) return;
        float stealth = player->hasBasicStealth() ? player->basicStealth() : 0;
        if (player->isStealthMode()) stealth += parameters_.StealthBonusInStealthMode();
        if (player->isOverloaded()) stealth -= parameters_.StealthPenaltyIfOverloaded();
        // The cast picks the buffs that change stealth and passes over the others. Destroyed buffs
        // can still be found by owner and must not count. With a basic stealth of 10, a bonus of
        // 20, a penalty of 5 and a buff of 3 the sum is 28; it is not limited and can fall below
        // 0.
        for (BuffEntity* buff : buff_.GetEntitiesWithOwner(player->uid()))
            if (auto* model = buff->isDestroyed() ? nullptr : dynamic_cast<StealthBuffModel*>(buff->buffModel().get()))
                stealth += model->ChangeDelta;
        player->ReplaceStealth(stealth);
    }

    GameContext& game_ = Need();
    BuffContext& buff_ = Need();
    IPlayerGameParameters& parameters_ = Need();
};
REGISTER_GAME_SYSTEM(RecalculateStealthSystem)

} // namespace
