/*
 * Corrects the pose that the clips leave in each frame. When the builder is enabled it collects
 * the constraints below it, each with the rigs that weigh on it, and applies them in that order.
 * The constraints write straight to the transforms, so a later one builds on the result of an
 * earlier one. A constraint that is added afterwards takes part only once the builder is enabled
 * again.
 */
#include "engine/animation/rig.h"

#include "engine/animation/animator.h"
#include "engine/engine.h"

REGISTER_COMPONENT(Rig)
REGISTER_COMPONENT(RigBuilder)
REGISTER_COMPONENT(MultiParentConstraint)
REGISTER_COMPONENT(TurnConstraint)
REGISTER_COMPONENT(TwoBoneConstraint)

void RigBuilder::OnEnabled() {
    rules_.clear();
    for (RigConstraint* constraint : GetObject().GetAllInChildren<RigConstraint>(true)) {
        Rule& rule = rules_.emplace_back(Rule{constraint});
        // The walk does not end at the builder's object, so a rig above the builder counts too.
        for (const SceneObject* object = &constraint->GetObject(); object; object = object->Parent())
            if (Rig* rig = object->Get<Rig>()) rule.rigs.emplace_back(rig);
    }
    subscription_ = GetEngine().loop.On(EPhase::Animation, [this] { Apply(); }); // after the animators
}

void RigBuilder::Refresh() {
    // Some constraints turn bones further, so they need the pose of the clips.
    if (auto* animator = GetObject().Get<Animator>()) animator->Refresh();
    Apply();
}

void RigBuilder::Apply(bool onlyFollowers) {
    for (auto& [constraint, rigs] : rules_) {
        if (!constraint || !constraint->IsActive()) continue;
        if (onlyFollowers && !dynamic_cast<MultiParentConstraint*>(constraint.Get())) continue;
        float weight = constraint->weight;
        // A constraint of weight 0.8 under a rig of 0.5 gets 0.4. A rig that is gone counts as 1.
        for (auto& rig : rigs) weight *= rig ? rig->weight : 1;
        constraint->Apply(Clamp01(weight));
    }
}

void MultiParentConstraint::OnCreated() {
    restPosition_ = GetTransform().LocalPosition();
    restRotation_ = GetTransform().LocalRotation();
}

void MultiParentConstraint::Apply(float weight) {
    Transform& own = GetTransform();
    if (source && weight == 1 && moves && turns) return own.Place(source->Position(), source->Rotation());
    // Blending starts from the rest place each time. From the last result, a weight of 0.5 would
    // go half the way, then three quarters, and creep up to the source.
    own.LocalPosition(restPosition_);
    own.LocalRotation(restRotation_);
    if (!source || weight == 0) return;
    own.Place(moves ? Lerp(own.Position(), source->Position(), weight) : own.Position(),
              turns ? Slerp(own.Rotation(), source->Rotation(), weight) : own.Rotation());
}

void TurnConstraint::Apply(float weight) {
    // This adds to the rotation the bone has now, so the clips must have posed the bone anew
    // before each call.
    if (bone && weight > 0)
        bone->LocalRotation(bone->LocalRotation() * Slerp({}, GetTransform().LocalRotation(), weight));
}

void TwoBoneConstraint::Apply(float weight) {
    Transform* middle = tip ? tip->Parent() : nullptr;
    Transform* root = middle ? middle->Parent() : nullptr;
    if (!root || !target) return;
    // `give` moves the root below, so it first goes back to its remembered place, or the shifts
    // would add up.
    if (!rest_) rest_ = root->LocalPosition();
    root->LocalPosition(*rest_);
    if (weight == 0) return;

    Vector3 start = root->Position(), joint = middle->Position(), end = tip->Position();
    Quaternion endRotation = Slerp(tip->Rotation(), target->Rotation(), weight);
    Vector3 goal = Lerp(end, target->Position(), weight);
    float upper = Distance(start, joint), lower = Distance(joint, end);
    Vector3 way = goal - start;
    // Keeps a real triangle: two bones of 0.3 allow a reach from 0.0001 to 0.5999, which also
    // keeps the division by `reach` valid.
    float reach = std::clamp(way.Magnitude(), std::abs(upper - lower) + 1e-4f, upper + lower - 1e-4f);
    way = way.Normalized();
    if (way == Vector3::Zero()) return;
    Vector3 given = way * std::clamp(Distance(start, goal) - reach, 0.f, give * weight);
    start += given;
    joint += given;
    root->Position(start);

    // The elbow or knee bends away from the straight line to the target, towards the hint.
    Vector3 side = ProjectOnPlane(joint - start, way).Normalized();
    if (hint)
        side = Lerp(side, ProjectOnPlane(hint->Position() - start, way).Normalized(), weight * hintWeight).Normalized();
    // A limb that is already straight along the way has no side to bend to, so it bends downwards.
    if (side == Vector3::Zero()) side = ProjectOnPlane(-Vector3::Up(), way).Normalized();
    // The law of cosines: bones of 0.3 and a reach of 0.4 put the joint 0.2 along the way and
    // 0.224 to the side.
    float along = (upper * upper + reach * reach - lower * lower) / (2 * reach);
    Vector3 bend = start + way * along + side * std::sqrt(std::max(upper * upper - along * along, 0.f));

    root->Rotation(Quaternion::FromToRotation(joint - start, bend - start) * root->Rotation());
    // The root has turned by now and carried the other bones along, so their positions are read
    // again.
    middle->Rotation(
        Quaternion::FromToRotation(tip->Position() - middle->Position(), start + way * reach - middle->Position()) *
        middle->Rotation());
    // Comes last, because turning the bones above turns the tip as well.
    tip->Rotation(endRotation);
}
