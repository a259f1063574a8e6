// Walking, jumping, falling and looking round.

#include "engine/container/named_services.h"
#include "engine/ecs/events.h"
#include "engine/ecs/interval_execute_system.h"
#include "engine/ecs/reactive_system.h"
#include "engine/math/geometry.h"
#include "engine/physics/character_controller.h"
#include "engine/scene/scene_object.h"
#include "model/events/game.h"
#include "model/game_ecs_systems.h"
#include "model/input.h"
#include "model/records/player_parameters.h"
#include "model/screen/player_controls.h"
#include "model/systems/action_commands.h"
#include "model/systems/player_actions.h"
#include "player/motion.h"
#include "player/player_services.h"
#include "player/player_settings.h"
#include "world/door_leaf.h"
#include "world/game_extensions.h"
#include "world/in_game_settings.h"
#include "world/layer_masks.h"
#include "world/ray_cast_provider.h"
#include "world/scene_link.h"

// A player returned from here has a link to a scene object, so callers need just the one test for
// null.
GameEntity* MovablePlayer(GameContext& game) {
    GameEntity* player = game.playerEntity();
    return player && player->hasLink() && !player->isDestroyed() ? player : nullptr;
}

// Calls the listeners directly and leaves the velocity component alone, so that still holds what
// PlayerMoveSystem stored: the step without jump or fall.
void MoveNow(GameEntity& player, const Vector3& displacement) {
    EachListener<IVelocityListener>(player, GameComponentsLookup::VelocityListener,
                                    [&](auto& listener) { listener.OnVelocity(player, displacement); });
}

namespace {

/// Displacements are for one frame. Those of a jump are for a frame of 1/30 s, for which the tables are made.
class PlayerMoveService final : public Implements<IPlayerMoveService> {
public:
    Vector3 GetPlayerVelocity(GameEntity& player, float speed, const Vector3& velocity) override;
    Vector2 GetPlayerJumpForce(GameEntity& player) override;
    float GetPlayerGravityForce(GameEntity& player) override;
    void CheckJumpAction(GameEntity& player) override;

private:
    float GetGravity(float seconds) const;

    IPlayerGameParameters& parameters_ = Need();
    IMoveController& controller_ = Need();
    ITimeProvider& time_ = Need();
};
REGISTER_SERVICE(PlayerMoveService)

Vector3 PlayerMoveService::GetPlayerVelocity(GameEntity& player, float speed, const Vector3& velocity) {
    // The stick's angle from forward turns the look direction, and its length scales the speed. A
    // stick of (0.5, 0, 0) gives a quarter turn at half speed; a centred stick gives zero,
    // whatever the angle.
    float angle = SignedAngle(Vector3::Forward(), velocity, Vector3::Up());
    return Quaternion::AngleAxis(angle, Vector3::Up()) * player.lookDirection() * (velocity.Magnitude() * speed);
}

float PlayerMoveService::GetGravity(float seconds) const {
    // A distance that grows with the square of the time, not a speed: twice the time gives four
    // times the drop. The result is negative for downward gravity.
    return Physics::Gravity().y * seconds * seconds / parameters_.GravityDivider();
}

// Moves the jump clock on, so it must be called once a frame. The push grows evenly with time and
// gravity with its square, so the jump rises first and then turns into a fall.
Vector2 PlayerMoveService::GetPlayerJumpForce(GameEntity& player) {
    // 15 degrees off the vertical: about 0.26 forward and 0.97 up.
    static const Vector2 direction{std::sin(15 * Deg2Rad), std::cos(15 * Deg2Rad)};
    float& time = Silently(player.jumpTime());
    time += time_.DeltaTime() * parameters_.JumpSpeed();
    return direction * (time * parameters_.JumpForce()) + Vector2{0, GetGravity(time)};
}

// Returns the difference between two total drops, with `force` holding the last total. With
// gravity -10, a divider of 1 and frames of 0.1 s, the ground frame gives -0.1 - 1 = -1.1 and
// stores -0.1; the next, in the air, gives -0.4 + 0.1 = -0.3. So the extra metre is not carried
// into a fall.
float PlayerMoveService::GetPlayerGravityForce(GameEntity& player) {
    float& time = Silently(player.gravityTime());
    float& force = Silently(player.gravityForce());
    if (Has(player.collisionFlags(), CollisionFlags::Below)) {
        time = 0;
        force = 1; // 1 m down per frame keeps the player on slopes, steps and the moving train
    }
    time += time_.DeltaTime();
    float fall = GetGravity(time) - force;
    force += fall;
    return fall;
}

void PlayerMoveService::CheckJumpAction(GameEntity& player) {
    if (!player.hasJumpTime() || !Has(player.collisionFlags(), CollisionFlags::Above | CollisionFlags::Below)) return;
    // Without this component PlayerMoveSystem goes back to gravity. The gravity clock stood still
    // during the jump, so a jump that ends in the air does not begin with a long fall already
    // counted.
    player.RemoveJumpTime();
    controller_.OnJumpComplete();
}

// --- systems ---

struct PlayerInputSystem final : IInitializeSystem, IExecuteSystem, ICleanupSystem {
    void Initialize() override { input_.ReplaceMoveVelocity({}); }
    void Execute() override {
        // While movement is blocked the stick is not read, and the stored velocity stays as it is.
        if (input_.isBlockMove()) return;
        Vector2 stick = controller_.Velocity();
        input_.ReplaceMoveVelocity({stick.x, 0, stick.y});
    }
    void Cleanup() override {
        // PlayerMoveSystem reads the velocity without testing for it, so it is put back here if
        // anything removed it during the frame.
        if (!input_.hasMoveVelocity()) input_.ReplaceMoveVelocity({});
    }

    InputContext& input_ = Need();
    IMoveController& controller_ = Need();
};
REGISTER_GAME_SYSTEM(PlayerInputSystem)

struct PlayerJumpSystem final : AReactiveSystemWithPool<InputEntity> {
    Trigger GetTrigger() const override { return InputMatcher::Jump().Added(); }
    bool Filter(const InputEntity& entity) const override { return entity.isJump(); }
    void Execute(std::span<InputEntity* const>) override {
        // The press is used up even if the player cannot jump now, so it does not wait and go off
        // on landing.
        input_.isJump(false);
        GameEntity* player = game_.playerEntity();
        if (player && player->hasLink() && player->isCharacterGrounded() && !Lies(*player)) player->ReplaceJumpTime(0);
    }

    InputContext& input_ = Need();
    GameContext& game_ = Need();
};
REGISTER_GAME_SYSTEM(PlayerJumpSystem)

struct PlayerMoveSystem final : IExecuteSystem {
    void Execute() override {
        GameEntity* player = MovablePlayer(game_);
        // In water and on a ladder neither walking nor gravity from here applies.
        if (!player || player->hasInWater() || player->hasOnLadder()) return;

        // Someone lying down gets no step of their own but is still moved by gravity below.
        Vector3 stick = Lies(*player) ? Vector3() : input_.moveVelocity();
        Vector3 step = service_.GetPlayerVelocity(*player, player->speed() * time_.DeltaTime(), stick);
        if (!player->hasJumpTime()) step = TowardsLadder(game_, *player, step);
        // Every open door with a view may change the step, and the next door gets the changed one.
        // This comes after the ladder, so the doors have the last word on direction.
        if (IsMoving(step))
            for (const GameEntity* door : openDoors_)
                if (auto* view = ViewOf<const IDoorway>(door)) step = view->Leaf().LeadThrough(step);
        // Stored before the jump or fall is added, so standing still on the ground reads as no
        // movement despite the pull downwards.
        Silently(player->velocity()) = step;
        if (IsMoving(step)) PlayerActionExtensions::CreateMove(playerAction_);

        if (player->hasJumpTime()) {
            Vector2 jump = JumpStep(*player);
            // The speed is 1 because jump.x is already a displacement. With a centred stick this
            // part is zero, and the jump goes straight up.
            step += service_.GetPlayerVelocity(*player, 1, stick * jump.x) + Vector3{0, jump.y, 0};
        } else {
            step.y += service_.GetPlayerGravityForce(*player);
        }
        // The jump check follows the move, so that a collision made by this step can end the jump
        // in the same frame.
        MoveNow(*player, step);
        service_.CheckJumpAction(*player);
        game_.isPlayerStartMove(true);
    }

    /// The height of a jump does not depend on the frame rate: a long frame counts as several frames of 1/30 s, in
    /// which the force changes evenly.
    Vector2 JumpStep(GameEntity& player) {
        // A time of 0 marks a new jump, and the force left from the last one must not be blended
        // in. This has to come before GetPlayerJumpForce, which moves the time on.
        if (player.jumpTime() == 0) jumpForce_ = {};
        Vector2 before = std::exchange(jumpForce_, service_.GetPlayerJumpForce(player));
        float frames = time_.DeltaTime() * 30;
        // The sum of evenly growing forces. For a frame of 1/15 s, `frames` is 2: from 0 to 0.2
        // gives 0.2 * 1.5 = 0.3, the same as 0.1 and 0.2 in two short frames.
        return before * frames + (jumpForce_ - before) * ((frames + 1) / 2);
    }

    Vector2 jumpForce_;
    GameContext& game_ = Need();
    InputContext& input_ = Need();
    PlayerActionContext& playerAction_ = Need();
    IPlayerMoveService& service_ = Need();
    ITimeProvider& time_ = Need();
    // Built from game_, so it must stay declared below it. The same goes for drags_ and input_ in
    // PlayerLookInputSystem.
    Group<GameEntity> openDoors_ = game_.GetGroup(GameMatcher::AllOf(GameMatcher::Door(), GameMatcher::Opened()));
};
REGISTER_GAME_SYSTEM(PlayerMoveSystem)

/// One pixel always turns the view by the same angle, however long a frame takes.
struct PlayerLookInputSystem final : IInitializeSystem, ILateSystem {
    void Initialize() override { input_.ReplaceRotation({}); }
    void Late() override {
        if (drags_.Count() == 0) return;
        Vector2 sum;
        for (InputEntity* drag : drags_) sum += drag->rotateVelocity();
        if (action_.hasLookTo()) { // while the game shows something, only long drags count
            // The drags are not destroyed on this way out, so those that remain count again next
            // frame: four frames of 10 pixels reach the limit and then turn the view by all 40.
            if (sum.Magnitude() < Insisting) return;
            action_.RemoveLookTo();
        }
        for (InputEntity* drag : drags_) drag->Destroy();
        GameEntity* player = game_.playerEntity();
        // By now the drags are gone, so what was dragged on a ladder does not turn the view after
        // leaving it.
        if (player && player->hasOnLadder()) return;

        Vector3 angles = input_.rotation().EulerAngles();
        if (sum.SqrMagnitude() > 0.00001f) {
            // At a sensitivity of 1, 100 pixels turn the view by 4 degrees.
            float degrees = settings_.Settings().CameraSensitivity * DegreesAPixel;
            auto& limits = camera_.Settings();
            // Only the pitch is limited; the player can turn round without end.
            angles.x = AngleUtils::ClampAngle(angles.x + sum.y * degrees, limits.MinEulerX, limits.MaxEulerX);
            angles.y += sum.x * degrees;
        }
        ActionExtensions::CreatePlayerLook(action_, Quaternion::Euler(angles));
    }

    static constexpr float DegreesAPixel = 0.04f; // at a sensitivity of 1
    static constexpr float Insisting = 40;        // pixels

    InputContext& input_ = Need();
    GameContext& game_ = Need();
    ActionContext& action_ = Need();
    ICameraBase& camera_ = Need();
    IInGameSettingsService& settings_ = Need();
    Group<InputEntity> drags_ = input_.GetGroup(InputMatcher::RotateVelocity());
};
REGISTER_GAME_SYSTEM(PlayerLookInputSystem)

/// Records whether the player is on open ground, where enemies can come.
struct PlayerStayOnGroundFixedSystem final : IFixedSystem {
    void Fixed() override {
        GameEntity* player = game_.playerEntity();
        if (!player || !player->hasLink()) return;
        std::array<RaycastHit, 5> buffer;
        // The sphere starts with its lowest point 0.1 m above the player's position and goes down
        // 10 m, so the answer can hold during a jump too. At most five hits are kept.
        int count = rays_.SphereCastNonAlloc(player->position() + Vector3{0, 0.5f, 0}, 0.4f, -Vector3::Up(), buffer, 10,
                                             LayerMasks::GroundAndFloor, Triggers::Ignore);
        auto hits = std::span(buffer).first(count);
        auto isOn = [&](int layer) {
            return std::ranges::any_of(hits, [&](auto& hit) { return hit.object->Layer() == layer; });
        };
        // A floor anywhere among the hits outweighs the ground, so standing on a floor with ground
        // beneath it does not count as open ground. No hits give false.
        player->isOnGround(isOn(Layers::ByName("Ground")) && !isOn(Layers::FloorLayer));
    }

    GameContext& game_ = Need();
    IRayCastProvider& rays_ = Need();
};
REGISTER_GAME_SYSTEM(PlayerStayOnGroundFixedSystem)

} // namespace
