// The direction in which the player looks. Fingers, markers and quests change it with commands; the last one in a frame
// counts.
#include "engine/ecs/events.h"
#include "engine/ecs/interval_execute_system.h"
#include "engine/math/geometry.h"
#include "engine/scene/camera.h"
#include "engine/scene/transform.h"
#include "model/events/game.h"
#include "model/game.h"
#include "model/game_ecs_systems.h"
#include "model/input.h"
#include "model/systems/action_commands.h"
#include "model/systems/command_system.h"
#include "player/player_settings.h"
#include "world/camera_holders.h"
#include "world/game_extensions.h"

namespace {

/// Turns the view to a target, fast at first and then ever slower. Players who walk or are right in front of the target
/// may never quite face it, so the turn also ends after a time.
struct LookToGameTargetSystem final : ILateSystem {
    void Late() override {
        if (!action_.hasLookTo()) {
            turned_ = 0;
            return;
        }
        GameEntity* player = game_.playerEntity();
        Camera* camera = camera_.GetCamera();
        if (!game_.isCamera() || !camera || !player || !input_.hasRotation()) return action_.RemoveLookTo();

        const LookToComponent& look = action_.lookTo();
        GameEntity* target = look.TargetUid == Uid::Empty() ? nullptr : game_.GetEntityWithUid(look.TargetUid);
        Vector3 point = (target ? GameEntityExtensions::GetPosition(*target) : look.Point) + look.LookOffset;
        if ((point - GameEntityExtensions::GetPosition(*player)).SqrMagnitude() < 0.5f)
            return action_.RemoveLookTo(); // the player stands at that point, so there is nothing to turn to

        Quaternion present = input_.rotation();
        Quaternion wanted = ToShow(point, *camera, present);
        std::pair shown(look.TargetUid, look.Point);
        if (std::exchange(shown_, shown) != shown) turned_ = 0;
        turned_ += time_.DeltaTime();
        if (Angle(wanted, present) < 0.5f || turned_ > LongestTurnS) action_.RemoveLookTo();
        ActionExtensions::CreatePlayerLook(action_, Slerp(present, wanted, time_.DeltaTime() * 5));
    }

    /// The camera is beside the head and circles it as the player turns. Points that are hardly further away than the
    /// camera cannot come to the middle of the screen, only closer to it.
    Quaternion ToShow(const Vector3& point, const Camera& camera, Quaternion look) const {
        const Transform &eye = camera.GetTransform(), *head = camera_.Follow();
        Vector3 middle = head ? head->Position() : eye.Position();
        Vector3 aside = eye.Rotation().Inverse() * (eye.Position() - middle);
        Vector3 way = point - middle;
        float most = way.Flat().Magnitude() * Aside;
        aside = {std::clamp(aside.x, -most, most), aside.y, 0};
        for (int i = 0; i < 6; i++) {
            Vector3 angles = Quaternion::LookRotation((way - look * aside).Normalized()).EulerAngles();
            look =
                Quaternion::Euler(AngleUtils::ClampAngle(angles.x, settings_.Settings().MinEulerX, Nod), angles.y, 0);
        }
        return look;
    }

    static constexpr float LongestTurnS = 1.5f; // enough to turn round
    static constexpr float Aside = 0.6f;        // the camera's greatest offset, as a share of the distance to the point
    static constexpr float Nod = 12;            // degrees; the view turns no further down, to show the way ahead

    ActionContext& action_ = Need();
    GameContext& game_ = Need();
    InputContext& input_ = Need();
    IPlayerCameraHolder& camera_ = Need();
    ICameraBase& settings_ = Need();
    ITimeProvider& time_ = Need();
    std::pair<Uid, Vector3> shown_;
    float turned_ = 0; // seconds
};
REGISTER_GAME_SYSTEM(LookToGameTargetSystem)

/// Turns the body sideways and the camera up and down. If the camera is reset, the player looks straight ahead.
struct PlayerLookSystem final : ILateSystem {
    PlayerLookSystem(ActionContext& action, GameContext& game, InputContext& input, IPlayerCameraHolder& camera,
                     ICameraBase& settings, ITimeProvider& time)
        : game_(game), input_(input), camera_(camera), settings_(settings), time_(time),
          looks_(action.GetGroup(ActionMatcher::PlayerLook())),
          resets_(action.GetGroup(ActionMatcher::ResetCameraParameters())) {}

    void Late() override {
        GameEntity* player = game_.playerEntity();
        bool canLook = player && !player->isWorldMap() && !player->isPlayerDead();
        for (ActionEntity* look : looks_) {
            look->isDestroyed(true);
            if (canLook) input_.ReplaceRotation(look->playerLook().Rotation);
        }
        if (!canLook || !input_.hasRotation()) return;
        Vector3 angles = input_.rotation().EulerAngles();
        bool isReset = resets_.Count() > 0;
        if (isReset) input_.ReplaceRotation(Quaternion::Euler(angles.x = 0, angles.y, 0));
        for (ActionEntity* reset : resets_) reset->isDestroyed(true);
        TurnBody(*player, Quaternion::Euler(0, angles.y, 0));
        if (Transform* follow = camera_.Follow())
            TurnCamera(*follow, Quaternion::Euler(angles.x + settings_.Settings().DefaultPitch, 0, 0), isReset);
    }

    /// Raises no event, as this happens in every frame and no rule needs it.
    static void TurnBody(GameEntity& player, const Quaternion& rotation) {
        if (player.hasRotation()) Silently(player.rotation()) = rotation;
        else player.AddRotation(rotation);
        EachListener<IRotationListener>(player, GameComponentsLookup::RotationListener,
                                        [&](auto& listener) { listener.OnRotation(player, rotation); });
    }
    /// Follows at once while the player looks round, and slowly returns afterwards.
    void TurnCamera(Transform& follow, const Quaternion& rotation, bool isReset) {
        float step = time_.DeltaTime() * settings_.Settings().CenteringSpeed;
        follow.LocalRotation(isReset || game_.hasCameraCenteringTimer()
                                 ? rotation
                                 : RotateTowards(follow.LocalRotation(), rotation, step));
    }

    GameContext& game_;
    InputContext& input_;
    IPlayerCameraHolder& camera_;
    ICameraBase& settings_;
    ITimeProvider& time_;
    Group<ActionEntity> looks_, resets_;
};
REGISTER_GAME_SYSTEM(PlayerLookSystem)

struct MoveToSystem final : ACommandSystem<ActionMatcher::MoveTo> {
    void CarryOut(ActionEntity& command) override {
        auto& [uid, direction] = command.moveTo();
        GameEntity* entity = game_.GetEntityWithUid(uid);
        if (entity && entity->hasPosition() && entity->hasLink() && !entity->isDestroyed())
            entity->ReplaceVelocity(direction * (entity->speed() * time_.DeltaTime()));
    }

    GameContext& game_ = Need();
    ITimeProvider& time_ = Need();
};
REGISTER_GAME_SYSTEM(MoveToSystem)

/// Marks usable objects near the player, except doors, which have no marker of their own.
struct NearbyPlayerSystem final : IntervalExecuteSystem {
    NearbyPlayerSystem() : IntervalExecuteSystem(0.5f) {}

    void UpdateInterval() override {
        GameEntity* player = game_.playerEntity();
        if (!player) return;
        Vector3 position = player->position();
        for (GameEntity* entity : usable_)
            entity->isNearbyPlayer((GameEntityExtensions::GetPosition(*entity) - position).SqrMagnitude() <=
                                   distance_ * distance_);
    }

    GameContext& game_ = Need();
    IGameSettingsBase& settings_ = Need();
    float distance_ = settings_.PlayerSettings().NearbyDistance;
    Group<GameEntity> usable_ =
        game_.GetGroup(GameMatcher::AllOf(GameMatcher::Link(), GameMatcher::CanBeInteracted())
                           .AnyOf(GameMatcher::Transform(), GameMatcher::Position())
                           .NoneOf(GameMatcher::Door(), GameMatcher::Invisible(), GameMatcher::Destroyed()));
};
REGISTER_GAME_SYSTEM(NearbyPlayerSystem)

/// Sets `InFocus` on resources near the player or ahead of them.
struct PlayerResourceInFocusSystem final : IExecuteSystem {
    void Execute() override {
        GameEntity* player = game_.playerEntity();
        if (!player) return;
        Vector3 position = player->position(), ahead = player->lookDirection();
        for (GameEntity* resource : resources_) {
            Vector3 way = resource->initialPosition() - position;
            resource->isInFocus(way.SqrMagnitude() <= distance_ * distance_ || ahead.Dot(way) > 0);
        }
    }

    GameContext& game_ = Need();
    IGameSettingsBase& settings_ = Need();
    float distance_ = settings_.PlayerSettings().NearbyDistance;
    Group<GameEntity> resources_ = game_.GetGroup(
        GameMatcher::AllOf(GameMatcher::Resource(), GameMatcher::InitialPosition()).NoneOf(GameMatcher::Destroyed()));
};
REGISTER_GAME_SYSTEM(PlayerResourceInFocusSystem)

} // namespace
