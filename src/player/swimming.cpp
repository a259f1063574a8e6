// Water: whether the player is in it, how deep, and how they move there.

#include "engine/ecs/interval_execute_system.h"
#include "engine/ecs/reactive_system.h"
#include "model/game_ecs_systems.h"
#include "model/input.h"
#include "model/records/game_mode.h"
#include "model/screen/player_controls.h"
#include "model/systems/component_replaced_system.h"
#include "model/systems/player_actions.h"
#include "player/motion.h"
#include "player/player_services.h"
#include "player/player_settings.h"
#include "world/game_extensions.h"

namespace {

// The common part of the groups below, which add whether the swimmer is in water.
Matcher<GameEntity> Swimmer() { return GameMatcher::AllOf(GameMatcher::CanSwim(), GameMatcher::Position()); }

// Finds water by position. The group follows the game, so water that is added or destroyed later
// is taken into account.
class Waters {
public:
    explicit Waters(GameContext& game)
        : waters_(game.GetGroup(GameMatcher::AllOf(GameMatcher::Water()).NoneOf(GameMatcher::Destroyed()))) {}

    /// Returns the last water that contains the point, or null on dry land.
    const Bounds* At(const Vector3& point) const {
        // Where waters overlap, the later one in the group wins. The result points into the
        // component of the water, so use it at once and do not keep it.
        const Bounds* found = nullptr;
        for (GameEntity* water : waters_)
            if (water->water().WaterBounds.Contains(point)) found = &water->water().WaterBounds;
        return found;
    }

private:
    Group<GameEntity> waters_;
};

struct EnterWaterDetectSystem final : IExecuteSystem {
    explicit EnterWaterDetectSystem(GameContext& game)
        : waters_(game), dry_(game.GetGroup(Swimmer().NoneOf(GameMatcher::InWater(), GameMatcher::Destroyed()))) {}

    void Execute() override {
        // Swaps in the length of this frame and takes out that of the one before. The first time
        // it is 0, so no fall is ended then.
        float lastFrame = std::exchange(frame_, time_.DeltaTime()); // the player fell in at its end
        for (GameEntity* swimmer : dry_)
            if (const Bounds* water = waters_.At(swimmer->position())) {
                // The depth starts at 0 and is measured later by `SubmergenceSystem`.
                // `HandlePlayerSwimmingSystem` recognises the entry by this 0.
                swimmer->AddInWater(0);
                EndFall(*swimmer, water->Max().y - settings_.SubmergenceBorder(), lastFrame);
            }
    }

    /// Stops the fall, however fast it was, so that players who jump in do not have to look for the surface.
    static void EndFall(GameEntity& swimmer, float rest, float seconds) {
        constexpr float Fastest = 24; // metres per second
        Vector3 position = swimmer.position();
        // Just those who can have fallen past the resting height within the frame are lifted back
        // to it. With a rest at -1.15 and a frame of 1/30 s that is 24 / 30 = 0.8 m, so down to
        // -1.95; a frame of 0.3 s allows 7.2 m. Whoever enters the water deeper than that stays
        // there.
        if (position.y < rest && position.y > rest - Fastest * seconds)
            PlaceNow(swimmer, {position.x, rest, position.z});
    }

    ISwimmingSettingsBase& settings_ = Need();
    ITimeProvider& time_ = Need();
    Waters waters_;
    Group<GameEntity> dry_;
    float frame_ = 0; // seconds
};
REGISTER_GAME_SYSTEM(EnterWaterDetectSystem)

struct LeaveWaterDetectSystem final : IExecuteSystem {
    explicit LeaveWaterDetectSystem(GameContext& game)
        : waters_(game), wet_(game.GetGroup(Swimmer().AllOf(GameMatcher::InWater()).NoneOf(GameMatcher::Destroyed()))) {
    }

    void Execute() override {
        // For a player who can swim, removing the component also leads to
        // `PlayerDisableSwimmingSystem`, which ends the swimming mode.
        for (GameEntity* swimmer : wet_)
            if (!waters_.At(swimmer->position())) swimmer->RemoveInWater();
    }

    Waters waters_;
    Group<GameEntity> wet_;
};
REGISTER_GAME_SYSTEM(LeaveWaterDetectSystem)

struct SubmergenceSystem final : IntervalExecuteSystem {
    // The depth is measured every 0.1 s and can be that much out of date for those who read it.
    explicit SubmergenceSystem(GameContext& game)
        : IntervalExecuteSystem(0.1f), waters_(game),
          wet_(game.GetGroup(Swimmer().AllOf(GameMatcher::InWater()).NoneOf(GameMatcher::Destroyed()))) {}

    void UpdateInterval() override {
        for (GameEntity* swimmer : wet_) {
            Vector3 position = swimmer->position();
            // Measured from the surface down to the position. A swimmer who has just left keeps
            // the last depth until `LeaveWaterDetectSystem` removes it.
            if (auto* water = waters_.At(position)) swimmer->ReplaceInWater(water->Max().y - position.y);
        }
    }

    Waters waters_;
    Group<GameEntity> wet_;
};
REGISTER_GAME_SYSTEM(SubmergenceSystem)

/// Shows the buttons for swimming.
struct HandlePlayerSwimmingSystem final : AGameComponentReplacedReactiveSystem<InWaterComponent, float> {
    float GetValue(const InWaterComponent* component) const override { return component ? component->Submergence : 0; }
    void OnReplaced(GameEntity& entity, const float& last, const float&) override {
        // A previous depth of about 0 means that the swimmer was dry or has only just entered;
        // later changes of depth do not set the mode again. The comparison leaves room for
        // rounding.
        if (last < 0.00001f && entity.isPlayer() && entity.isCanSwim() && entity.hasInWater() && !entity.isDestroyed())
            game_.ReplaceGameMode(GameMode::Swimming);
    }

    GameContext& game_ = Need();
};
REGISTER_GAME_SYSTEM(HandlePlayerSwimmingSystem)

struct PlayerDisableSwimmingSystem final : AReactiveSystemWithPool<GameEntity> {
    Trigger GetTrigger() const override {
        // The conditions keep other swimmers from changing the mode of the game when they leave
        // the water.
        return GameMatcher::InWater().Removed().If(GameMatcher::Player(), GameMatcher::CanSwim());
    }
    void Execute(std::span<GameEntity* const>) override { game_.ReplaceGameMode(GameMode::Game); }

    GameContext& game_ = Need();
};
REGISTER_GAME_SYSTEM(PlayerDisableSwimmingSystem)

struct PlayerSwimFixedSystem final : IFixedSystem {
    void Fixed() override {
        GameEntity* player = MovablePlayer(game_);
        // On a ladder the water has no say in how the player moves.
        if (!player || !player->hasInWater() || player->hasOnLadder()) return;

        float seconds = time_.FixedDeltaTime();
        bool lies = Lies(*player);
        // A player who lies neither follows the stick nor rises or dives.
        Vector3 stick = lies ? Vector3() : input_.moveVelocity();
        // The speed is already multiplied by the length of the step, so the result is a distance
        // for `MoveNow`, not metres per second.
        Vector3 step = service_.GetPlayerVelocity(*player, settings_.SwimmingSpeed() * seconds, stick);
        // Stored before the vertical part is set below, so neither the velocity nor the swimming
        // action depends on the buttons for diving and rising.
        Silently(player->velocity()) = step;
        if (IsMoving(step)) PlayerActionExtensions::CreateSwim(playerAction_);

        step.y = lies ? 0 : settings_.DivingSpeed() * seconds * controller_.VerticalSwimVelocity();
        // With a border of 0.1, a player 0.6 deep rises at half speed, one deeper than 1.1 at full
        // speed, and at 0.1 the rise ends. This keeps the player from bobbing out of the water.
        // Diving is not slowed.
        if (step.y > 0)
            step.y *= Clamp01(player->inWater().Submergence - settings_.SubmergenceBorder()); // slower near the surface
        MoveNow(*player, step);
        game_.isPlayerStartMove(true);
    }

    GameContext& game_ = Need();
    InputContext& input_ = Need();
    PlayerActionContext& playerAction_ = Need();
    IPlayerMoveService& service_ = Need();
    ISwimController& controller_ = Need();
    ISwimmingSettingsBase& settings_ = Need();
    ITimeProvider& time_ = Need();
};
REGISTER_GAME_SYSTEM(PlayerSwimFixedSystem)

} // namespace
