// How the player's model shows what the player is doing.

#include "engine/animation/rig.h"
#include "engine/engine.h"
#include "engine/scene/camera.h"
#include "interaction/interact_parameters.h"
#include "model/components/weapon_vo.h"
#include "model/game.h"
#include "model/input.h"
#include "player/player_settings.h"
#include "player/player_view.h"
#include "world/animation_keys.h"
#include "world/camera_holders.h"
#include "world/game_extensions.h"
#include "world/lying.h"
#include "world/scene_link.h"
#include "world/state_behaviours.h"

namespace {

// --- on land ---

/// Leans into turns.
class ModelTiltBehaviour final : public AModelBehaviour, public IAfterFrameHook {
public:
    // `forward_` trails the real direction, and its sideways part is the lean. Trailing by 10
    // degrees gives 0.17 * 5 = 0.87, so the body leans 26 degrees; from about 11.5 degrees on, the
    // lean stays at its 30 degree limit.
    void AfterFrame() override {
        Transform& own = GetTransform();
        forward_ = Lerp(forward_, own.Forward(), GetEngine().clock.DeltaTime() * tiltSpeed);
        tilt_ = std::clamp(tiltMultiplier * forward_.Dot(own.Right()), -1.f, 1.f);
        own.LocalRotation(Quaternion::AngleAxis(tilt_ * tiltBorder, Vector3::Forward()));
    }
    // Between -1 and 1. ModelMoveBehaviour takes it away from the sideways value of the walk.
    float Tilt() const { return tilt_; }
    DERIVED_FIELDS(ModelTiltBehaviour, AModelBehaviour, tiltSpeed, tiltMultiplier, tiltBorder)

private:
    float tiltSpeed = 5, tiltMultiplier = 5, tiltBorder = 30; // `tiltBorder` is in degrees
    // Starts as zero, which has no sideways part, so the model begins upright.
    Vector3 forward_;
    float tilt_ = 0;
};
REGISTER_COMPONENT(ModelTiltBehaviour)

struct ModelMoveBehaviour final : AModelBehaviour, IAfterFrameHook {
    // Eases the stick's values into the animator, so that the walk blends instead of jumping. At
    // 0.02 s a frame, a fifth of the remaining difference is covered each time.
    void AfterFrame() override {
        Vector3 stick = input_->hasMoveVelocity() ? input_->moveVelocity() : Vector3();
        Vector2 shown = Lerp(shown_, {stick.x, stick.z}, GetEngine().clock.DeltaTime() * lerpSpeed);
        shown_ = {std::clamp(shown.x, -1.f, 1.f), std::clamp(shown.y, -1.f, 1.f)};
        auto* turn = GetObject().Get<ModelTiltBehaviour>();
        // The tilt counts even when the stick is at rest, so turning on the spot also moves the
        // feet. Models without a tilt behaviour use 0.
        animator->SetFloat(AnimationKeys::X, shown_.x - (turn ? turn->Tilt() : 0));
        animator->SetFloat(AnimationKeys::Y, shown_.y);
    }
    DERIVED_FIELDS(ModelMoveBehaviour, AModelBehaviour, lerpSpeed)

    float lerpSpeed = 10;
    Vector2 shown_;
    Needed<InputContext> input_{this};
};
REGISTER_COMPONENT(ModelMoveBehaviour)

struct ModelJumpBehaviour final : AModelBehaviour,
                                  public IFixedHook,
                                  public IJumpTimeListener,
                                  public ICharacterGroundedListener,
                                  public ICharacterGroundedRemovedListener {
    void OnJumpTime(GameEntity&, float) override {
        animator->SetBool(AnimationKeys::Jump, true);
        animator->SetFloat(AnimationKeys::PushSpeed, 1);
        Play(clips_->GetRandomJump());
    }
    void OnCharacterGrounded(GameEntity&) override {
        animator->SetBool(AnimationKeys::Grounded, true);
        animator->SetBool(AnimationKeys::Jump, false);
        animator->SetFloat(AnimationKeys::PushSpeed, pushSpeed);
        constexpr float Hop = 0.15f; // seconds; shorter falls make no sound, as over a stone or when a location starts
        // The time is taken out as it is read, so each departure gives at most one landing sound.
        // Leaving the ground at 10.0 s and landing at 10.1 s is silent, landing at 10.3 s is not.
        // Being grounded without having left is silent too.
        if (leftGround_ && GetEngine().clock.Time() - *std::exchange(leftGround_, {}) > Hop)
            Play(clips_->GetRandomLand(Surface()));
    }
    void OnCharacterGroundedRemoved(GameEntity&) override {
        animator->SetBool(AnimationKeys::Grounded, false);
        leftGround_ = GetEngine().clock.Time();
    }

    /// The player walks once a frame, but a frame may have several fixed steps. Only the first step sees the movement.
    void Fixed() override {
        int64_t frame = GetEngine().clock.FrameCount();
        // A second step in the same frame would find no movement and switch IsMoving off again.
        if (std::exchange(frame_, frame) == frame) return;
        Vector3 position = GetTransform().Position(), way = position - std::exchange(position_, position);
        // Compares squares, so the limit is a hundredth of a millimetre per frame. Height is left
        // out: falling straight down is not walking.
        animator->SetBool(AnimationKeys::IsMoving, way.x * way.x + way.z * way.z >= 1e-10f);
        // Metres moved since the last frame that was looked at, not metres per second.
        animator->SetFloat(AnimationKeys::VerticalVelocity, way.y);
    }
    DERIVED_FIELDS(ModelJumpBehaviour, AModelBehaviour, pushSpeed)

    void OnStarted() override { position_ = GetTransform().Position(); }

    float pushSpeed = 1;
    std::optional<float> leftGround_; // when the player left the ground
    Needed<IPlayerSoundBase> clips_{this};
    // Set when the behaviour starts, or the first step would take the distance from the origin for
    // a movement.
    Vector3 position_;
    int64_t frame_ = 0;
};
REGISTER_COMPONENT(ModelJumpBehaviour)

struct ModelStealthBehaviour final : AModelBehaviour, public IStealthModeListener, public IStealthModeRemovedListener {
    void OnStealthMode(GameEntity&) override { Show(true); }
    void OnStealthModeRemoved(GameEntity&) override { Show(false); }
    DERIVED_FIELDS(ModelStealthBehaviour, AModelBehaviour, cameraHeightDivider)

    void OnLink(GameEntity& player) override {
        // Remembered before Show changes it, as both heights are worked out from this value.
        cameraHeight_ = camera_->TargetHeight();
        Show(player.isStealthMode());
    }

    void Show(bool sneaks) {
        animator->SetBool(AnimationKeys::Sneak, sneaks);
        // Starts from the remembered height, not the present one, so repeated calls do not lower
        // the camera further. A height of 1.75 becomes 1.25 with the default divider.
        camera_->TargetHeight(sneaks ? cameraHeight_ / cameraHeightDivider : cameraHeight_);
    }

    float cameraHeightDivider = 1.4f;
    Needed<IPlayerCameraHolder> camera_{this};
    float cameraHeight_ = 0;
};
REGISTER_COMPONENT(ModelStealthBehaviour)

// --- in the water and on ladders ---

struct ModelSwimBehavior final : AModelBehaviour,
                                 public IVelocityListener,
                                 public IInWaterListener,
                                 public IInWaterRemovedListener {
    // Also clears IsSwim, at the first velocity event after the player has left the water.
    void OnVelocity(GameEntity& player, Vector3 value) override {
        bool swims = player.hasInWater();
        if (swims) {
            float seconds = Clock::FixedDeltaTime(), speed = player.speed();
            // `value` is the distance of one fixed step, so dividing by the seconds and by the
            // speed gives a share of full speed: 0.04 m in 0.02 s at a speed of 2 is 1. The shown
            // value covers just 2% of the difference per such step, which makes strokes change
            // gently.
            speed_ = Lerp(speed_, std::min(value.Magnitude(), speed) / seconds / speed, seconds);
            animator->SetFloat(AnimationKeys::SwimSpeed, speed_);
        }
        animator->SetBool(AnimationKeys::IsSwim, swims);
    }
    void OnInWater(GameEntity&, float) override {
        // The component may be set again while the player is in the water; only the first time
        // makes a splash. Leaving the water makes the next one possible.
        if (!std::exchange(isInWater_, true)) Play(clips_->GetRandomLand(ESurfaceType::Water));
    }
    void OnInWaterRemoved(GameEntity&) override { isInWater_ = false; }

    Needed<IPlayerSoundBase> clips_{this};
    float speed_ = 0;
    bool isInWater_ = false;
};
REGISTER_COMPONENT(ModelSwimBehavior)

struct ModelClimbBehaviour final : AModelBehaviour,
                                   public IAfterFrameHook,
                                   public IClipEventReceiver,
                                   public IVelocityListener,
                                   public IOnLadderListener,
                                   public IOnLadderRemovedListener,
                                   public IClimbingOnListener {
    void OnVelocity(GameEntity& player, Vector3 value) override {
        if (!player.hasOnLadder()) return;
        // Turns the distance of a fixed step back into metres per second.
        float speed = value.y / Clock::FixedDeltaTime();
        // Only the direction counts, not the speed: the target is 1, 0 or -1. At 0.02 s a step,
        // 40% of the difference is covered each time.
        speed_ = Lerp(speed_, speed > 0.1f ? 1.f : speed < -0.1f ? -1.f : 0.f, Clock::FixedDeltaTime() * 20);
        animator->SetFloat(AnimationKeys::ClimbSpeed, speed_);
    }
    void OnOnLadder(GameEntity&, Uid) override { animator->SetBool(AnimationKeys::Climbing, true); }
    void OnOnLadderRemoved(GameEntity&) override {
        // Otherwise the next climb would begin with the last one's movement.
        speed_ = 0;
        animator->SetBool(AnimationKeys::Climbing, false);
        // The player may leave the ladder without reaching the end of the animation, as when they
        // are knocked down, so this flag is cleared here as well.
        animator->SetBool(AnimationKeys::ClimbingOn, false);
    }
    void OnClimbingOn(GameEntity&) override { animator->SetBool(AnimationKeys::ClimbingOn, true); }
    /// Moves the player over the edge, first up and then forwards, to where the rules will put them at the end.
    void AfterFrame() override {
        // Just the transform is moved. The entity's position stays at the ladder until
        // CompleteClimbSystem changes it.
        if (!player_ || !player_->isClimbingOn()) return;
        static const int over = Animator::Hash("ClimbOn");
        AnimatorStateInfo state = animator->NextState(0);
        float part = state.id == over ? state.normalizedTime : 0; // 0 while the body still reaches for the rungs
        // Smooth start and end within a part of the animation. At 0.6 of the clip, the rise (0 to
        // 0.7) is 94% done and the way forwards (0.5 to 1) about 10%, so the body clears the edge
        // before it moves over it.
        auto ease = [part](float from, float to) {
            float t = InverseLerp(from, to, part);
            return t * t * (3 - 2 * t);
        };
        auto& settings = settings_->Settings();
        // Reckoned from the entity's unchanged position in every frame, so the offsets do not add
        // up.
        player_->transform()->Position(player_->position() + Vector3{0, settings.climbUpMotion * ease(0, 0.7f), 0} +
                                       player_->lookDirection() * (settings.climbForwardMotion * ease(0.5f, 1)));
    }
    /// Plays the sound of a hand on a rung.
    bool OnClipEvent(std::string_view method, int) override {
        if (method != "PlayClimb") return false;
        Play(clips_->GetRandomPlayerStepClip(ESurfaceType::Wood));
        return true;
    }

    void OnLink(GameEntity& player) override {
        auto* climb = animator->GetBehaviour<ClimbCallbackStateMachine>();
        // Without such a state nothing here would call End, and a player who reached the top would
        // stay stuck in the climb. Better to fail when the model is linked.
        if (!climb) throw std::logic_error("No state of " + animator->Controller() + " ends a climb");
        player_ = &player;
        // Either event may come first, or both may come; End does its work once. `player_` has to
        // be set before, as the callback uses it.
        ended_ = climb->ExitTransition().Merge(climb->Exit()).Subscribe([this] { End(*player_); });
    }

    /// Called when the player is over the top.
    void End(GameEntity& player) {
        // Comes before the check, so the animator is reset even if something else has already
        // ended the climb.
        animator->SetBool(AnimationKeys::ClimbingOn, false);
        if (!player.isClimbingOn()) return;
        // This removal is what CompleteClimbSystem waits for to move the entity to where the
        // animation has brought the model.
        player.isClimbingOn(false);
        if (player.hasOnLadder()) player.RemoveOnLadder();
    }

    Needed<IFootstepSoundBase> clips_{this};
    Needed<IClimbingSettingsBase> settings_{this};
    GameEntity* player_ = nullptr;
    float speed_ = 0;
    Subscription ended_;
};
REGISTER_COMPONENT(ModelClimbBehaviour)

// --- fighting and working ---

struct ModelAttackBehaviour final : AModelBehaviour,
                                    public IMeleeAttackingListener,
                                    public IThrowableAttackingListener {
    void OnMeleeAttacking(GameEntity& player) override {
        // The flag is a request and is taken back at once, so that the next attack can raise the
        // event again.
        player.isMeleeAttacking(false);
        animator->SetBool(AnimationKeys::Attack, true);
    }
    void OnThrowableAttacking(GameEntity& player) override {
        player.isThrowableAttacking(false);
        animator->SetBool(AnimationKeys::Attack, true);
    }

    void OnLink(GameEntity&) override {
        // A model may be linked more than once; without this, one blow would then count several
        // times.
        animation_.Clear();
        for (auto* attack : animator->GetBehaviours<AttackCallbackStateMachine>()) {
            animation_ += attack->Trigger().Subscribe([this] { Hit(); });
            // Attack stays on until its state is left, unlike UseTool, which is switched off at
            // the stroke itself.
            animation_ += attack->Exit().Subscribe([this] { animator->SetBool(AnimationKeys::Attack, false); });
        }
    }

    /// Called when the animation reaches the blow. Guns fire on their own.
    void Hit() {
        // Looked up at the moment of the blow, since the player may have changed or dropped the
        // thing after the swing began.
        GameEntity* thing = ThingInHands(*game_);
        if (!thing || !thing->hasWeapon()) return;
        EWeaponAttackType type = thing->weapon().attackType;
        if (type == EWeaponAttackType::Melee) {
            // The view of the thing may be missing or have no such handler; then the blow does
            // nothing.
            if (auto* handler = ViewOf<IMeleeAttackEventHandler>(thing)) handler->OnMeleeAttackEvent();
        } else if (type == EWeaponAttackType::Throwable) {
            if (auto* handler = ViewOf<IThrowableAttackEventHandler>(thing)) handler->OnThrowableAttackEvent();
        }
    }

    Needed<GameContext> game_{this};
    Subscriptions animation_;
};
REGISTER_COMPONENT(ModelAttackBehaviour)

struct ModelToolBehaviour final : AModelBehaviour, IAfterFrameHook, IUsingToolListener {
    void OnUsingTool(GameEntity& player) override {
        // Taken back at once, as with attacks, so a held button can ask again.
        player.isUsingTool(false);
        animator->SetBool(AnimationKeys::UseTool, true);
    }
    /// Cancels the next stroke when there is no tree left. A held button asks for it before the tree has fallen.
    void AfterFrame() override {
        if (!ToolForFocus(*game_)) animator->SetBool(AnimationKeys::UseTool, false);
    }

    void OnLink(GameEntity&) override {
        animation_.Clear();
        for (auto* stroke : animator->GetBehaviours<UseToolCallbackStateMachine>())
            animation_ += stroke->Trigger().Subscribe([this] { Hit(); });
    }

    void Hit() {
        // One request gives one stroke. Cleared before the checks, so the animation also stops
        // when the hands no longer hold a tool.
        animator->SetBool(AnimationKeys::UseTool, false);
        GameEntity* thing = ThingInHands(*game_);
        if (!thing || !thing->isTool()) return;
        if (auto* handler = ViewOf<IUseToolEventHandler>(thing)) handler->OnUseToolEvent();
    }

    Needed<GameContext> game_{this};
    Subscriptions animation_;
};
REGISTER_COMPONENT(ModelToolBehaviour)

struct ModelAimingBehaviour final : AModelBehaviour, IAimingListener, IAimingRemovedListener {
    void OnAiming(GameEntity&) override { animator->SetBool(AnimationKeys::Aiming, true); }
    void OnAimingRemoved(GameEntity&) override { animator->SetBool(AnimationKeys::Aiming, false); }

    // Listeners hear of changes only, so a model linked while the player already aims has to read
    // the state here.
    void OnLink(GameEntity& player) override { animator->SetBool(AnimationKeys::Aiming, player.isAiming()); }
};
REGISTER_COMPONENT(ModelAimingBehaviour)

// --- falling and dying ---

struct ModelDeathBehaviour final : AModelBehaviour,
                                   public IAfterFrameHook,
                                   public IPlayerDeadListener,
                                   public IPlayerDeadRemovedListener {
    void OnPlayerDead(GameEntity&) override { animator->SetBool(AnimationKeys::Dead, true); }
    void OnPlayerDeadRemoved(GameEntity&) override { animator->SetBool(AnimationKeys::Dead, false); }
    // Reads the animator's flag, not the entity, so the body lies down and gets up along with the
    // animation's own state.
    void AfterFrame() override { lying_.Update(GetTransform(), animator->GetBool(AnimationKeys::Dead)); }

    // Players may already be dead when their model is linked; no event would tell it.
    void OnLink(GameEntity& player) override { animator->SetBool(AnimationKeys::Dead, player.isPlayerDead()); }

    Lying lying_;
};
REGISTER_COMPONENT(ModelDeathBehaviour)

struct ModelKnockedBehaviour final : AModelBehaviour,
                                     public IPlayerKnockedListener,
                                     public IPlayerKnockedRemovedListener {
    void OnPlayerKnocked(GameEntity&) override { animator->SetBool(AnimationKeys::Knocked, true); }
    void OnPlayerKnockedRemoved(GameEntity&) override { animator->SetBool(AnimationKeys::Knocked, false); }

    // Copied for the same reason: the knock may have come before the model.
    void OnLink(GameEntity& player) override { animator->SetBool(AnimationKeys::Knocked, player.isPlayerKnocked()); }
};
REGISTER_COMPONENT(ModelKnockedBehaviour)

/// In first person, the arms and a raised weapon move with the camera, unless the camera is away from the player's
/// head, as when it shows the map. They reach their new place within a frame, as they would cover the picture on the
/// way.
struct ModelFirstPersonBehaviour final : AModelBehaviour, IAfterFrameHook {
    // Notices changes of the view and of the raised weapon, and sets the weights. The arms are
    // placed later in the frame, by FollowEye.
    void AfterFrame() override {
        if (!player_) return;
        if (bool firstPerson = SeesOwnHands(GetEngine(), player_); firstPerson != isFirstPerson_) {
            Show(firstPerson);
            // The pose was made with the old layer weights, so it is made again before this frame
            // is drawn.
            animator->Refresh();
        }
        static const int free = Animator::Hash("Free");
        // In the state "Free" of this layer no weapon is raised, and the arms are left to the
        // ordinary animation.
        bool isInSight = isFirstPerson_ && animator->CurrentState(animator->LayerIndex("Sight")).id != free;
        for (auto& constraint : inSight) constraint->weight = isInSight ? 1.f : 0.f;
        // Adds to the mark and never clears it: a change may come while the camera is away, and
        // must wait until FollowEye uses it.
        isPoseOld_ |= std::exchange(isInSight_, isInSight) != isInSight;
    }

    DERIVED_FIELDS(ModelFirstPersonBehaviour, AModelBehaviour, (sight, Required()), inSight)

    void OnLink(GameEntity& player) override {
        player_ = &player;
        // Sets the animator at once, as AfterFrame acts on changes alone and would miss a view
        // that already matches.
        Show(player.isFirstPerson());
        // By now, camera and body are in their final places.
        following_ = GetEngine().loop.On(EPhase::EndOfFrame, [this] { FollowEye(); });
    }

    Ref<Transform> sight;
    std::vector<Ref<MultiParentConstraint>> inSight; // parts that move with `sight`
    bool isFirstPerson_ = false, isInSight_ = false;
    bool isPoseOld_ = false; // the arms have not reached their new place yet
    Needed<IPlayerCameraHolder> camera_{this};
    GameEntity* player_ = nullptr;
    Subscription following_;

    // Puts `sight` where the camera is and lets the rig bring the arms there. Runs at the end of
    // the frame, because an earlier place would be out of date by the time of drawing.
    void FollowEye() {
        const Camera* camera = camera_->GetCamera();
        if (!camera || !camera_->Follow()) return;
        const Transform& eye = camera->GetTransform();
        Vector3 fromHead = eye.Position() - camera_->Follow()->Position();
        constexpr float Head = 0.2f; // metres; further away, the camera is behind the player or on its way there
        // Height is ignored, so crouching or nodding does not count as leaving the head.
        // `isPoseOld_` stays set here, and the arms are renewed when the camera is back.
        if (fromHead.Flat().Magnitude() >= Head) return;
        sight->Place(eye.Position(), eye.Rotation());
        auto& rig = *GetObject().Get<RigBuilder>();
        // After a change of weights the rig is worked out anew, once; in other frames following
        // the eye is enough.
        if (std::exchange(isPoseOld_, false)) rig.Refresh();
        else rig.Follow(); // again, as the arms are still where the eye was before
    }
    void Show(bool firstPerson) {
        isFirstPerson_ = firstPerson;
        // A negative index means that the animator has no such layer. In first person its weight
        // is 0, so jumps do not move the arms across the view.
        if (int jump = animator->LayerIndex("Jump"); jump >= 0) animator->LayerWeight(jump, firstPerson ? 0.f : 1.f);
        animator->SetBool(AnimationKeys::FirstPerson, firstPerson);
    }
};
REGISTER_COMPONENT(ModelFirstPersonBehaviour)

} // namespace
