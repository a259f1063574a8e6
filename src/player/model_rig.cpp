// How the player's hands hold an item, and how the body turns with a raised weapon.

#include "combat/item_in_hand.h"
#include "combat/rig_settings.h"
#include "engine/animation/rig.h"
#include "engine/data/flags.h"
#include "engine/engine.h"
#include "engine/scene/camera.h"
#include "engine/tween/scene_tweens.h"
#include "model/components/weapon_vo.h"
#include "model/game.h"
#include "player/player_view.h"
#include "world/animation_keys.h"
#include "world/game_extensions.h"
#include "world/scene_link.h"

namespace {

// --- switched on while the hands are needed ---

class AHandRigWrapper : public Component {
public:
    // Turns the flags into a weight of 1 or 0; the subclass decides what that weight drives.
    // ModelRigBehaviour calls this from AfterFrame as well as on changes, so Weight has to bear
    // being repeated with the same value.
    void UpdateRig(ERigHandsType hands) { Weight(FlagUtils::Has(hands, rigHandsType) ? 1.f : 0.f); }
    DERIVED_FIELDS(AHandRigWrapper, Component, (rigHandsType, Required()))

protected:
    virtual void Weight(float weight) = 0;
    ERigHandsType rigHandsType{};
};

struct HandRigWrapper final : AHandRigWrapper {
    DERIVED_FIELDS(HandRigWrapper, AHandRigWrapper, (rig, Near()))

    void Weight(float weight) override { rig->weight = weight; }
    Ref<Rig> rig;
};
REGISTER_COMPONENT(HandRigWrapper)

struct HandBoneWrapper final : AHandRigWrapper {
    DERIVED_FIELDS(HandBoneWrapper, AHandRigWrapper, (hand, Near()))

    void Weight(float weight) override { hand->weight = hand->hintWeight = weight; }
    // The weights of the limb and of its hint are set together, so a released hand is not left
    // with its elbow still pulled to the hint.
    Ref<TwoBoneConstraint> hand;
};
REGISTER_COMPONENT(HandBoneWrapper)

/// Closes the hand when it holds something.
struct HandShapeWrapper final : AHandRigWrapper {
    DERIVED_FIELDS(HandShapeWrapper, AHandRigWrapper, (hand, Near()), (open, Required()), (closed, Required()),
                   (sightOpen, Required()), (sightClosed, Required()))

    void Weight(float weight) override {
        // The mesh is chosen again on every call, so a switch to or from first person shows at the
        // next update even when the weight stays the same.
        if (SeesOwnHands(GetEngine(), game_->playerEntity())) hand->mesh = weight > 0 ? sightClosed : sightOpen;
        else hand->mesh = weight > 0 ? closed : open;
    }
    Ref<Model> hand;
    std::string open, closed, sightOpen, sightClosed; // meshes; the last two are for first person
    Needed<GameContext> game_{this};
};
REGISTER_COMPONENT(HandShapeWrapper)

// --- head and spine ---

/// Turns the transform by a part of the way to the goal.
void Approach(Transform& transform, const Quaternion& goal, float part) {
    // A part of 1 lands on the goal. A smaller part leaves a rest that shrinks from call to call:
    // with 0.25, a gap of 40 degrees becomes 30, then 22.5.
    transform.LocalRotation(Slerp(transform.LocalRotation(), goal, part));
}

// Poses the head and the lower spine. With `enabled` off, as on a ladder, in water or after death,
// the head follows the look at once and the spine is straight.
struct BodyRigHandler {
    Ref<Transform> headEffector, spine1Effector;
    float twistAngleWhenAiming = 35, inclineWhenAiming = 20; // degrees
    float headRotSpeed = 8;
    FIELDS(BodyRigHandler, headEffector, spine1Effector, twistAngleWhenAiming, inclineWhenAiming, headRotSpeed)

    bool enabled = true;

    void Update(const Vector3& lookPoint, bool isAiming, float seconds) {
        // The constraint is optional. Its weight closes a share of the gap equal to the frame's
        // seconds, so it moves far more slowly than the head's rotation below.
        auto* head = headEffector->GetObject().Get<MultiParentConstraint>();
        if (head) head->weight = Lerp(head->weight, isAiming ? 1.f : 0.f, seconds);

        Vector3 look = Quaternion::LookRotation(lookPoint - headEffector->Position()).EulerAngles();
        // DeltaAngle brings the pitch into the range around zero before the clamp: 350 degrees
        // becomes -10 and is kept, where clamping 350 itself would give 20.
        float pitch = std::clamp(DeltaAngle(0, look.x), -25.f, 20.f), twist = 0;
        if (!enabled) {
            headEffector->LocalEulerAngles({pitch, 0, look.z});
        } else {
            Approach(*headEffector, Quaternion::Euler(pitch, 0, isAiming ? -inclineWhenAiming : 0),
                     seconds * headRotSpeed);
            if (isAiming) twist = twistAngleWhenAiming;
        }
        // The twist is set in one go, without smoothing, and returns to 0 as soon as the player
        // stops aiming.
        spine1Effector->LocalEulerAngles({0, twist, 0});
    }
};

// --- the weapon and the hands ---

class ModelRigBehaviour final : public AModelBehaviour,
                                public IAfterFrameHook,
                                public IAimingListener,
                                public IAimingRemovedListener,
                                public IItemInHandsListener,
                                public IItemInHandsRemovedListener,
                                public IOnLadderListener,
                                public IOnLadderRemovedListener,
                                public IInWaterListener,
                                public IInWaterRemovedListener,
                                public IPlayerDeadListener,
                                public IPlayerDeadRemovedListener {
public:
    void OnAiming(GameEntity&) override {
        // A new aim makes its own end count again, so the removal that follows is not swallowed.
        ignoresAimingRemoval_ = false;
        UpdateHandTargets();
        ChangePose();
    }
    void OnAimingRemoved(GameEntity&) override {
        // The flag is used up here, so one removal after an item change is skipped. The new item's
        // pose is set directly by UpdateHands, and a tween to the lowered pose would compete with
        // it.
        if (std::exchange(ignoresAimingRemoval_, false)) return;
        UpdateHandTargets();
        ChangePose();
    }
    void OnItemInHands(GameEntity&, Uid item) override {
        ignoresAimingRemoval_ = true;
        if (GameEntity* thing = game_->GetEntityWithUid(item)) recoiling_ = thing->Listen(recoils_);
        // A tween still running belongs to the former item and would drag the new one along. Its
        // completion may then never come, so the pose is marked as reached by hand.
        TweensOf(*poseEffector).KillAll(*poseEffector);
        isPoseReached_ = true;
        UpdateHandsOnceItIsSeen();
    }
    void OnItemInHandsRemoved(GameEntity&) override { UpdateHands(); }
    void OnOnLadder(GameEntity&, Uid) override { UpdateHands(); }
    void OnOnLadderRemoved(GameEntity&) override { UpdateHands(); }
    void OnInWater(GameEntity&, float) override {
        // UpdateHands records isInWater_, so later calls with another value do nothing while the
        // player stays in the water.
        if (!isInWater_) UpdateHands();
    }
    void OnInWaterRemoved(GameEntity&) override { UpdateHands(); }
    void OnPlayerDead(GameEntity&) override { UpdateHands(); }
    void OnPlayerDeadRemoved(GameEntity&) override { UpdateHands(); }

    void AfterFrame() override;

    DERIVED_FIELDS(ModelRigBehaviour, AModelBehaviour, bodyRigHandler, followHand, rotateWeaponWithBody, rigWrappers,
                   whenAimRig, poseEffector, rightHint, leftHint, rightGrip, leftGrip, recoilTarget, aimPositionTime,
                   toDefaultPoseTime, weaponAimSpeed)

protected:
    void OnLink(GameEntity&) override {
        // The target is handed over before the first UpdateHands, which then builds the state from
        // the entity as it is now, without waiting for a change.
        recoil_->SetTarget(recoilTarget.Get());
        UpdateHands();
    }

private:
    /// Called when the item in hand is used.
    struct Recoils final : Object, IInteractingListener {
        explicit Recoils(ModelRigBehaviour& rig) : rig(rig) {}
        void OnInteracting(GameEntity& thing) override {
            if (!thing.hasCountdown()) rig.recoil_->DoRecoil(rig.rig_); // a weapon that reloads does not fire
        }
        // Refers back to the behaviour that contains it, so it reads whichever rig_ is current
        // when the item is used, not the one from when it began to listen.
        ModelRigBehaviour& rig;
    };

    /// Whether the player sees a gun in first person.
    bool IsInSight() const { return SeesOwnHands(GetEngine(), game_->playerEntity()) && rig_ && !isGrabOnly_; }
    /// In first person a gun is always raised, as it would be invisible otherwise.
    bool IsAiming() const {
        // On a ladder, in water or when dead this is false even if the entity is still marked as
        // aiming, so the weapon is not raised there.
        GameEntity* player = game_->playerEntity();
        return player && (player->isAiming() || IsInSight()) && canHoldWeapon_;
    }
    /// None if one hand simply holds the item.
    std::optional<RigSettings> Settings() const {
        // A result also guarantees that rig_ is not null; UpdateHandTargets and AfterFrame rely on
        // this when they read rig_ directly.
        if (!rig_ || isGrabOnly_) return {};
        return IsAiming() ? rig_->GetAimSettings() : rig_->GetDefaultSettings();
    }
    void UpdateHands();
    /// The item gets its view some frames later, and only the view has the places for the hands.
    void UpdateHandsOnceItIsSeen() {
        // Asks again frame after frame until the thing has a link, and stops if the hands become
        // empty meanwhile. Storing the new wait in nextFrame_ replaces the earlier one.
        nextFrame_ = GetEngine().timers.NextFrame([this] {
            UpdateHands();
            if (GameEntity* thing = ThingInHands(*game_); thing && !thing->hasLink()) UpdateHandsOnceItIsSeen();
        });
    }
    void UpdateHandTargets();
    void UpdateHandWeights();
    void ChangePose();

    BodyRigHandler bodyRigHandler;
    Ref<MultiParentConstraint> followHand;           // the weapon follows the hand
    Ref<MultiParentConstraint> rotateWeaponWithBody; // the weapon follows the body until it is raised
    std::vector<Ref<AHandRigWrapper>> rigWrappers;
    Ref<Rig> whenAimRig;
    Ref<Transform> poseEffector, rightHint, leftHint, rightGrip, leftGrip, recoilTarget;
    float aimPositionTime = 0.2f, toDefaultPoseTime = 0.5f; // seconds
    float weaponAimSpeed = 17;

    Needed<IItemRecoilHandler> recoil_{this};
    Needed<IPlayerCameraHolder> camera_{this};
    Needed<IRigSettingsBase> settings_{this};
    Needed<GameContext> game_{this};

    Ref<ItemInHand> item_;
    // Null unless a thing is held and the settings know its type. Points into data of settings_
    // and is not owned here.
    const RigVo* rig_ = nullptr;
    // All but the last are worked out in UpdateHands. The getters above only read them, so they
    // are as old as its last call.
    bool isThingHeld_ = false, isGrabOnly_ = false, isInWater_ = false, canHoldWeapon_ = true;
    bool ignoresAimingRemoval_ = false, isPoseReached_ = true, wasInSight_ = false;
    bool isGripNew_ = false; // the hands hold something else than in the last frame, or hold it in another way
    Recoils recoils_{*this};
    // Declared after recoils_ and therefore destroyed before it, so the subscription goes before
    // the listener it refers to.
    Subscription recoiling_, nextFrame_;
};
REGISTER_COMPONENT(ModelRigBehaviour)

void ModelRigBehaviour::UpdateHands() {
    GameEntity* player = game_->playerEntity();
    if (!player) return;
    GameEntity* thing = ThingInHands(*game_);
    isInWater_ = player->hasInWater();
    canHoldWeapon_ = !player->hasOnLadder() && !isInWater_ && !player->isPlayerDead();
    animator->LayerWeight(animator->LayerIndex("Arms"), canHoldWeapon_ ? 1.f : 0.f);
    item_ = ViewOf<ItemInHand>(thing);
    bodyRigHandler.enabled = canHoldWeapon_;
    if (item_) item_->GetObject().SetActive(canHoldWeapon_); // with its modules and their light

    isThingHeld_ = thing && canHoldWeapon_;
    // A thing that cannot be held now leaves rig_ null, which also makes IsInSight() false and
    // Settings() empty.
    rig_ = isThingHeld_ ? settings_->GetNullable(thing->objectType()) : nullptr;
    // True for a held thing without a rig and for a weapon that is not ranged, even if it has one.
    // A thing with a rig that is no weapon is still held by its rig.
    isGrabOnly_ =
        isThingHeld_ && (!rig_ || (thing->hasWeapon() && thing->weapon().attackType != EWeaponAttackType::Range));

    UpdateHandTargets();
    // Sets the pose without a tween, since the item or the whole situation may have changed.
    // ChangePose does the gradual moves between raised and lowered.
    if (auto settings = Settings()) {
        poseEffector->LocalPosition(settings->posePosition);
        poseEffector->LocalEulerAngles(settings->poseRotation);
    }
    followHand->weight = isGrabOnly_ ? 1.f : 0.f;
    // The weapon now follows the hand, so an offset left by an earlier gun would shift the item
    // away from it.
    if (isGrabOnly_) {
        poseEffector->LocalPosition({});
        poseEffector->LocalRotation({});
    }
    UpdateHandWeights();
    isGripNew_ = true;
    animator->SetBool(AnimationKeys::Carries, isGrabOnly_);
}

void ModelRigBehaviour::UpdateHandTargets() {
    auto settings = Settings();
    // Without a view or its pivot the grips keep their former places; UpdateHandsOnceItIsSeen
    // brings another try once the view is there.
    if (!settings || !item_ || !item_->Pivot()) return;
    // Grips are stored relative to the item's pivot, so the pivot is added. The hints are used as
    // they are and depend on whether the weapon is raised.
    Vector3 pivot = item_->Pivot()->LocalPosition();
    rightGrip->LocalPosition(pivot + rig_->rightGripPosition);
    rightGrip->LocalEulerAngles(rig_->rightGripRotation);
    leftGrip->LocalPosition(pivot + rig_->leftGripPosition);
    leftGrip->LocalEulerAngles(rig_->leftGripRotation);
    rightHint->LocalPosition(settings->rightHint);
    leftHint->LocalPosition(settings->leftHint);
}

void ModelRigBehaviour::UpdateHandWeights() {
    // With nothing held no flag is set, and the hands are released. An item without settings is
    // held by the right hand alone.
    ERigHandsType hands{};
    if (isThingHeld_) {
        auto settings = Settings();
        hands = settings ? settings->handsType : ERigHandsType::GrabRight;
    }
    for (auto& wrapper : rigWrappers) wrapper->UpdateRig(hands);
}

void ModelRigBehaviour::ChangePose() {
    auto settings = Settings();
    if (!settings || IsInSight()) return; // in first person, the weapon is always raised
    isPoseReached_ = false;
    TweensOf(*poseEffector).KillAll(*poseEffector);
    // Only the way down turns by a tween. While aiming, AfterFrame turns the effector every frame,
    // and a rotation tween would fight with it.
    if (!IsAiming()) LocalRotateTo(*poseEffector, Quaternion::Euler(settings->poseRotation), toDefaultPoseTime);
    // Until this completes, AfterFrame turns the weapon gradually; afterwards it follows the look
    // at once.
    LocalMoveTo(*poseEffector, settings->posePosition, IsAiming() ? aimPositionTime : toDefaultPoseTime)
        .OnComplete([this] { isPoseReached_ = true; });
}

void ModelRigBehaviour::AfterFrame() {
    Camera* camera = camera_->GetCamera();
    if (!camera) return;
    // Entering or leaving first person needs a full update: AfterFrame moves the effector to the
    // sight position, and ChangePose does nothing there, so the ordinary pose has to be restored
    // on leaving.
    if (bool isInSight = IsInSight(); std::exchange(wasInSight_, isInSight) != isInSight) UpdateHands();
    float seconds = GetEngine().clock.DeltaTime();
    bool isAiming = IsAiming();
    // Ten metres ahead of this object along the camera's direction, not ahead of the camera
    // itself, so the camera's offset does not turn the body.
    Vector3 lookPoint = GetTransform().Position() + camera->GetTransform().Forward() * 10;

    if (isAiming && Settings()) {
        float pitch = Quaternion::LookRotation(lookPoint - poseEffector->Position()).EulerAngles().x;
        Quaternion ahead = Quaternion::Euler(pitch, 0, 0);
        if (IsInSight()) {
            // The position is turned by the pitch alone. If the sight rotation were multiplied in
            // first, it would also swing the weapon away from its place.
            poseEffector->LocalPosition(ahead * rig_->sightPosition);
            ahead = ahead * Quaternion::Euler(rig_->sightRotation);
        }
        // At 60 frames a second the part is 17/60, about 0.28, until the pose is reached.
        Approach(*poseEffector, ahead, isPoseReached_ || IsInSight() ? 1 : seconds * weaponAimSpeed);
    }
    float part = IsInSight() ? 1 : seconds * 8; // the way up would cross the picture
    auto approach = [&](float& weight, float goal) { weight = Lerp(weight, goal, part); };
    approach(rotateWeaponWithBody->weight, isAiming ? 0.f : 1.f);
    // Repeated here because the hands in use can differ between the raised and the lowered
    // settings.
    UpdateHandWeights();
    approach(whenAimRig->weight, isAiming ? 1.f : 0.f);
    bodyRigHandler.Update(lookPoint, isAiming, seconds);
    // The flag is cleared even outside first person, so a refresh happens at most once for each
    // change and after the weights of this frame are set.
    if (std::exchange(isGripNew_, false) && IsInSight()) animator->GetObject().Get<RigBuilder>()->Refresh();
}

} // namespace
