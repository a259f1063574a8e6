// How the player sees the world, and where the crosshair rests.

#include "engine/ecs/events.h"
#include "engine/ecs/interval_execute_system.h"
#include "engine/ecs/reactive_system.h"
#include "engine/files/player_prefs.h"
#include "engine/physics/collider.h"
#include "engine/scene/camera_rig.h"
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

class CameraBrainUpdateSystem final : public ILateSystem {
public:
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
            entity->ReplaceLookDirection(camera->GetTransform().Forward()); // builders aim by it
    }

private:
    /// Past who stands right behind the player and would hide him, or breast to breast with him and would be hidden.
    void StepAside(VirtualCamera& eye) {
        constexpr float Metres = 1, Speed = 1.6f, Shoulders = 0.9f, Embrace = 1.6f;
        Vector3 way = eye.attacker && eye.follow ? eye.follow->InverseTransformPoint(*eye.attacker) : Vector3();
        bool isHidden = eye.attacker && way.z < Embrace && std::abs(way.x) < Shoulders;
        eye.stepping = MoveTowards(eye.stepping, isHidden ? Metres : 0, Speed * time_.DeltaTime());
    }
    /// On a ladder: else a rung would be right before the eyes.
    void LeanBack(VirtualCamera& eyes) {
        constexpr float Metres = 0.16f, Speed = 0.5f;
        const GameEntity* player = game_.playerEntity();
        eyes.leaning =
            MoveTowards(eyes.leaning, player && player->hasOnLadder() ? Metres : 0, Speed * time_.DeltaTime());
    }
    /// At who crawls before his feet: else nobody would seem to bite him.
    void LookDown(VirtualCamera& eyes) {
        constexpr float Near = 2.5f, Seen = 14, Beside = 50, Most = 30, Speed = 60; // metres, degrees, degrees a second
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
    /// Where he stands who is at the player, hand to hand.
    std::optional<Vector3> Attacker() const {
        constexpr float Near = 4; // metres
        const GameEntity* enemy = hunters_.Nearest(Near);
        return enemy ? std::optional(enemy->position()) : std::nullopt;
    }

    GameContext& game_ = Need();
    IPlayerCameraHolder& camera_ = Need();
    ITimeProvider& time_ = Need();
    Hunters hunters_;
};
REGISTER_GAME_SYSTEM(CameraBrainUpdateSystem)

/// The player alone chooses whether he sees himself or looks out of his own eyes, once for all matches. Only whoever
/// dies sees himself fall.
class FirstPersonSystem final : public IExecuteSystem {
public:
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

private:
    /// He lies at his own feet.
    void LookDown() {
        constexpr float Down = 38, Speed = 35; // degrees, degrees a second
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

// --- as long as its timer runs, the camera's pitch follows the player's look at once ---

class CameraCenteringTimerResetSystem final : public ILateSystem {
public:
    void Late() override {
        if (looks_.Count() > 0 || firstPerson_.Count() > 0 || input_.isInteractHeld())
            game_.ReplaceCameraCenteringTimer(static_cast<float>(settings_.Settings().PitchRemainTime));
    }

private:
    GameContext& game_ = Need();
    InputContext& input_ = Need();
    ICameraBase& settings_ = Need();
    Group<GameEntity> firstPerson_ = game_.GetGroup(GameMatcher::FirstPerson());
    ActionContext& action_ = Need();
    Group<ActionEntity> looks_ =
        action_.GetGroup(ActionMatcher::AllOf(ActionMatcher::PlayerLook()).NoneOf(ActionMatcher::Destroyed()));
};
REGISTER_GAME_SYSTEM(CameraCenteringTimerResetSystem)

class CameraCenteringTimerSystem final : public ILateSystem {
public:
    void Late() override {
        if (!game_.hasCameraCenteringTimer()) return;
        float left = game_.cameraCenteringTimer().CurrentTimeS - time_.DeltaTime();
        if (left > 0) game_.ReplaceCameraCenteringTimer(left);
        else game_.RemoveCameraCenteringTimer();
    }

private:
    GameContext& game_ = Need();
    ITimeProvider& time_ = Need();
};
REGISTER_GAME_SYSTEM(CameraCenteringTimerSystem)

/// The higher the player looks, the nearer things come.
class RotationFieldOfViewSystem final : public ILateSystem {
public:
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

private:
    IPlayerCameraHolder& camera_ = Need();
    ICameraBase& settings_ = Need();
    ITimeProvider& time_ = Need();
};
REGISTER_GAME_SYSTEM(RotationFieldOfViewSystem)

// --- the crosshair ---

class CrosshairStateSystem final : public AReactiveSystemWithPool<GameEntity> {
protected:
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

private:
    GameContext& game_ = Need();
    ICrosshairService& service_ = Need();
};
REGISTER_GAME_SYSTEM(CrosshairStateSystem)

/// Draws the crosshair to the point of the target that the player looks at most closely.
class CrosshairPositionSystem final : public ILateSystem {
public:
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

private:
    Vector3 Position(GameEntity& crosshair, GameEntity& player) {
        Camera* camera = camera_.GetCamera();
        if (!camera || !service_.CanFocusCrosshair()) return {}; // a melee weapon never does
        GameEntity* target = game_.GetEntityWithUid(player.target().Uid);
        if (!target || !target->hasTargetPoints() || !player.hasLookPoint() || !player.lookPoint()) return {};

        // As the player sees them: the camera looks past his shoulder.
        Vector3 from = camera->GetTransform().Position(), forward = camera->GetTransform().Forward();
        Vector3 eyes = player.lookPoint()->Position();
        std::optional<Vector3> best;
        std::pair<bool, float> least; // what a shot gets to goes before what is behind a beam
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

    /// Of what can be hit there: a head sits above its joint. The more he looks up to it, the more the shoulders hide.
    static Vector3 Middle(const Transform& point, const Vector3& eyes) {
        const Collider* part = point.GetObject().Get<Collider>();
        if (!part) return point.Position();
        Bounds body = part->Bounds();
        constexpr float Highest = 0.5f; // of the way to its top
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
