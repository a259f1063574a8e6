// The player's view of the world, and the position of the crosshair.

#include "camera/camera_rig.h"
#include "engine/ecs/events.h"
#include "engine/ecs/interval_execute_system.h"
#include "engine/ecs/reactive_system.h"
#include "engine/files/player_prefs.h"
#include "engine/physics/collider.h"
#include "model/action.h"
#include "model/components/standard.h"
#include "model/events/game.h"
#include "model/game.h"
#include "model/game_ecs_systems.h"
#include "model/input.h"
#include "model/records/crosshair_state.h"
#include "player/player_settings.h"
#include "world/camera_holders.h"
#include "world/hunters.h"
#include "world/ray_cast_provider.h"

namespace {

struct CameraBrainUpdateSystem final : ILateSystem {
    void Late() override {
        if (VirtualCamera* eye = camera_.GetThirdPersonVc()) {
            eye->attacker = Attacker();
            StepAside(*eye);
        }
        if (VirtualCamera* eye = camera_.GetFirstPersonVc()) {
            LeanBack(*eye);
            LookDown(*eye);
        }
        camera_.Update();
        Camera* camera = camera_.GetCamera();
        if (GameEntity* entity = camera ? game_.cameraEntity() : nullptr)
            entity->ReplaceLookDirection(camera->GetTransform().Forward()); // building uses it to aim
    }

    /// Moves the camera aside if an enemy right behind the player would hide them, or if the player would hide an enemy
    /// that is very close. For an enemy at the left, it may move to the left shoulder.
    void StepAside(VirtualCamera& eye) {
        constexpr float Metres = 1, Speed = 1.6f, Shoulders = 0.9f, Embrace = 1.6f;
        bool isAttacked = eye.attacker && eye.follow;
        Vector3 way = isAttacked ? eye.follow->InverseTransformPoint(*eye.attacker) : Vector3();
        bool isHidden = isAttacked && way.z < Embrace && std::abs(way.x) < Shoulders;
        isAtLeft_ = isAttacked && IsLeftBetter(eye);
        float wanted = isAtLeft_ ? -2 * eye.offset.x : isHidden ? Metres : 0;
        eye.stepping = MoveTowards(eye.stepping, wanted, Speed * time_.DeltaTime());
    }
    /// Whether enemies are beside the player's left arm but not beside the right one, and a wall close behind the
    /// player leaves little room for the camera. From the right shoulder, those enemies would be outside the picture.
    bool IsLeftBetter(const VirtualCamera& eye) const {
        constexpr float Near = 2.5f, Aside = 0.5f, Ahead = 1.1f, Narrow = 2; // metres
        float slack = isAtLeft_ ? 0.5f : 0; // metres, so that the camera does not go back and forth
        auto isAnyBeside = [&](float side) {
            return hunters_.Nearest(Near + slack, [&](const GameEntity& enemy) {
                Vector3 way = eye.follow->InverseTransformPoint(enemy.position());
                return way.x * side > Aside + slack * side && way.z < Ahead + slack;
            });
        };
        return eye.Back() < Narrow + slack && isAnyBeside(-1) && !isAnyBeside(1);
    }
    /// Moves the camera back on a ladder, so that no rung is right in front of it.
    void LeanBack(VirtualCamera& eyes) {
        constexpr float Metres = 0.16f, Speed = 0.5f;
        const GameEntity* player = game_.playerEntity();
        eyes.leaning =
            MoveTowards(eyes.leaning, player && player->hasOnLadder() ? Metres : 0, Speed * time_.DeltaTime());
    }
    /// Turns the view down to enemies that crawl at the player's feet, so that the player can see who bites them.
    void LookDown(VirtualCamera& eyes) {
        // `Near` is in metres, `Speed` in degrees per second, and the others are in degrees.
        constexpr float Near = 2.5f, Seen = 14, Beside = 50, Most = 30, Speed = 60;
        const GameEntity* enemy = eyes.follow ? hunters_.Nearest(Near) : nullptr;
        float wanted = 0;
        if (enemy && enemy->hasLookPoint() && enemy->lookPoint()) {
            Vector3 look = eyes.follow->EulerAngles(),
                    way = Quaternion::LookRotation(enemy->lookPoint()->Position() - eyes.follow->Position())
                              .EulerAngles();
            if (std::abs(DeltaAngle(look.y, way.y)) < Beside)
                wanted = std::clamp(DeltaAngle(look.x, way.x) - Seen, 0.f, Most);
        }
        eyes.nodding = MoveTowards(eyes.nodding, wanted, Speed * time_.DeltaTime());
    }
    /// Returns the position of an enemy that is close to the player.
    std::optional<Vector3> Attacker() const {
        constexpr float Near = 4; // metres
        const GameEntity* enemy = hunters_.Nearest(Near);
        return enemy ? std::optional(enemy->position()) : std::nullopt;
    }

    GameContext& game_ = Need();
    IPlayerCameraHolder& camera_ = Need();
    ITimeProvider& time_ = Need();
    Hunters hunters_;
    bool isAtLeft_ = false; // whether the camera looks past the left shoulder
};
REGISTER_GAME_SYSTEM(CameraBrainUpdateSystem)

/// Only the player chooses between first and third person, and the choice is kept for all matches. The exception is
/// death, which is always shown from outside.
struct FirstPersonSystem final : IExecuteSystem {
    void Execute() override {
        bool isAsked = input_.isTogglePerson();
        input_.isTogglePerson(false);
        GameEntity* player = game_.playerEntity();
        if (!player) return;
        if (isAsked) {
            isChosen_ = !isChosen_;
            prefs_.SetValue(Chosen, isChosen_);
        }
        bool firstPerson = isChosen_ && !player->isPlayerDead();
        if (player->isFirstPerson() != firstPerson) {
            player->isFirstPerson(firstPerson);
            camera_.SetFirstPerson(firstPerson);
        }
        if (player->isPlayerDead()) LookDown();
    }

    void LookDown() {
        constexpr float Down = 38, Speed = 35; // degrees, degrees per second
        if (Transform* follow = camera_.Follow())
            follow->LocalRotation(
                RotateTowards(follow->LocalRotation(), Quaternion::Euler(Down, 0, 0), Speed * time_.DeltaTime()));
    }

    InputContext& input_ = Need();
    GameContext& game_ = Need();
    IPlayerCameraHolder& camera_ = Need();
    ITimeProvider& time_ = Need();
    IPlayerPrefsManager& prefs_ = Need();
    static constexpr auto Chosen = "firstperson";
    bool isChosen_ = prefs_.GetValue(Chosen, false);
};
REGISTER_GAME_SYSTEM(FirstPersonSystem)

// --- a timer: while it runs, the camera follows the player's look up and down at once ---

struct CameraCenteringTimerResetSystem final : ILateSystem {
    void Late() override {
        if (looks_.Count() > 0 || firstPerson_.Count() > 0 || input_.isInteractHeld())
            game_.ReplaceCameraCenteringTimer(static_cast<float>(settings_.Settings().PitchRemainTime));
    }

    GameContext& game_ = Need();
    InputContext& input_ = Need();
    ICameraBase& settings_ = Need();
    Group<GameEntity> firstPerson_ = game_.GetGroup(GameMatcher::FirstPerson());
    ActionContext& action_ = Need();
    Group<ActionEntity> looks_ =
        action_.GetGroup(ActionMatcher::AllOf(ActionMatcher::PlayerLook()).NoneOf(ActionMatcher::Destroyed()));
};
REGISTER_GAME_SYSTEM(CameraCenteringTimerResetSystem)

struct CameraCenteringTimerSystem final : ILateSystem {
    void Late() override {
        if (!game_.hasCameraCenteringTimer()) return;
        float left = game_.cameraCenteringTimer().CurrentTimeS - time_.DeltaTime();
        if (left > 0) game_.ReplaceCameraCenteringTimer(left);
        else game_.RemoveCameraCenteringTimer();
    }

    GameContext& game_ = Need();
    ITimeProvider& time_ = Need();
};
REGISTER_GAME_SYSTEM(CameraCenteringTimerSystem)

/// Zooms in when the player looks up.
struct RotationFieldOfViewSystem final : ILateSystem {
    void Late() override {
        Transform* follow = camera_.Follow();
        VirtualCamera* eye = camera_.GetThirdPersonVc();
        if (!follow || !eye) return;
        auto& settings = settings_.Settings();
        float pitch = DeltaAngle(0, follow->LocalEulerAngles().x);
        float part = settings.MinEulerX == 0 ? 0 : Clamp01(pitch / settings.MinEulerX);
        eye->fieldOfView = Lerp(eye->fieldOfView, Lerp(settings.DefaultFOV, settings.ZoomedFOV, part),
                                settings.ZoomSpeed * time_.DeltaTime());
    }

    IPlayerCameraHolder& camera_ = Need();
    ICameraBase& settings_ = Need();
    ITimeProvider& time_ = Need();
};
REGISTER_GAME_SYSTEM(RotationFieldOfViewSystem)

// --- the crosshair ---

struct CrosshairStateSystem final : AReactiveSystemWithPool<GameEntity> {
    Trigger GetTrigger() const override {
        return GameMatcher::Target().AddedOrRemoved() | GameMatcher::ItemInHands().AddedOrRemoved();
    }
    bool Filter(const GameEntity& entity) const override {
        return entity.isPlayer() && !entity.isDestroyed() && game_.isCrosshair();
    }
    void Execute(std::span<GameEntity* const>) override {
        GameEntity& crosshair = *game_.crosshairEntity();
        bool canFocus = service_.CanFocusCrosshair();
        if (!canFocus) crosshair.ReplacePosition({});
        crosshair.ReplaceCrosshairState(canFocus ? ECrosshairState::Focused : ECrosshairState::Idle);
    }

    GameContext& game_ = Need();
    ICrosshairService& service_ = Need();
};
REGISTER_GAME_SYSTEM(CrosshairStateSystem)

/// Moves the crosshair to the point of the target that is closest to where the player looks.
struct CrosshairPositionSystem final : ILateSystem {
    void Late() override {
        GameEntity *crosshair = game_.crosshairEntity(), *player = game_.playerEntity();
        if (!crosshair || !player || !crosshair->hasPosition()) return;
        Vector3 position = Position(*crosshair, *player);
        if (crosshair->hasCrosshairTarget() && position.SqrMagnitude() < 9.9999994e-11f)
            crosshair->RemoveCrosshairTarget();
        Silently(crosshair->position()) = position;
        EachListener<IGamePositionListener>(*crosshair, GameComponentsLookup::GamePositionListener,
                                            [&](auto& listener) { listener.OnPosition(*crosshair, position); });
    }

    Vector3 Position(GameEntity& crosshair, GameEntity& player) {
        Camera* camera = camera_.GetCamera();
        if (!camera || !service_.CanFocusCrosshair()) return {}; // not for melee weapons
        GameEntity* target = game_.GetEntityWithUid(player.target().Uid);
        if (!target || !target->hasTargetPoints() || !player.hasLookPoint() || !player.lookPoint()) return {};

        // The angle is measured from the camera, which looks past the player's shoulder.
        Vector3 from = camera->GetTransform().Position(), forward = camera->GetTransform().Forward();
        Vector3 eyes = player.lookPoint()->Position();
        std::optional<Vector3> best;
        std::pair<bool, float> least; // points that a shot can reach come before those behind a beam
        for (auto& point : target->targetPoints()) {
            if (!point) continue;
            Vector3 position = Middle(*point, eyes);
            std::pair off(!HasLineOfFire(rays_, eyes, position), Angle(forward, position - from));
            if (best && off >= least) continue;
            best = position;
            least = off;
        }
        if (!best) return {};

        crosshair.ReplaceCrosshairTarget(*best);
        Vector2 screen = service_.GetCrosshairScreenPosition(*best);
        return Lerp(crosshair.position(), {screen.x, screen.y, 0}, time_.DeltaTime() * 20);
    }

    /// Returns the middle of the collider, as a head is above its joint. The more the player looks up, the higher the
    /// point, as the shoulders hide more.
    static Vector3 Middle(const Transform& point, const Vector3& eyes) {
        const Collider* part = point.GetObject().Get<Collider>();
        if (!part) return point.Position();
        Bounds body = part->Bounds();
        constexpr float Highest = 0.5f; // of the way from the middle to the top
        float up = std::clamp((body.center - eyes).Normalized().y * 2, 0.f, Highest);
        return body.center + Vector3::Up() * (body.extents.y * up);
    }

    GameContext& game_ = Need();
    ICrosshairService& service_ = Need();
    IPlayerCameraHolder& camera_ = Need();
    IRayCastProvider& rays_ = Need();
    ITimeProvider& time_ = Need();
};
REGISTER_GAME_SYSTEM(CrosshairPositionSystem)

} // namespace
