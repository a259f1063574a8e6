// Changes a pose after the animator has shown it: hands reach for objects, objects follow hands.
#pragma once

#include "engine/scene/scene_object.h"
#include "engine/streams/subscription.h"

/// A rule that moves bones or objects. Its weight, 0 to 1, is multiplied by the weight of each `Rig` on its object or
/// above.
class RigConstraint : public Component {
public:
    float weight = 1;
    DERIVED_FIELDS(RigConstraint, Component, weight)

protected:
    friend class RigBuilder;
    virtual void Apply(float weight) = 0;
};

/// Multiplies the weight of all constraints on and below its object by its own.
class Rig final : public Component {
public:
    float weight = 1;
    DERIVED_FIELDS(Rig, Component, weight)
};

/// Applies the constraints on and below its object in each frame, in the order of the objects.
class RigBuilder final : public Component {
public:
    /// Applies each `MultiParentConstraint` again. Call this after moving its `source` late in the frame.
    void Follow() { Apply(true); }
    /// Shows the whole pose again, from the clips on. Call this after a late change that must be visible at once.
    void Refresh();

    DERIVED_FIELDS(RigBuilder, Component, )

protected:
    void OnEnabled() override;
    void OnDisabled() override { subscription_.End(); }

private:
    void Apply(bool onlyFollowers = false);

    struct Rule {
        Ref<RigConstraint> constraint;
        std::vector<Ref<Rig>> rigs; // on or above the constraint's object
    };
    std::vector<Rule> rules_;
    Subscription subscription_;
};

/// Moves its object from its initial place towards `source`.
class MultiParentConstraint final : public RigConstraint {
public:
    Ref<Transform> source;
    bool moves = true, turns = true;
    DERIVED_FIELDS(MultiParentConstraint, RigConstraint, source, moves, turns)

protected:
    void OnCreated() override;
    void Apply(float weight) override;

private:
    Vector3 restPosition_;
    Quaternion restRotation_;
};

/// Turns a bone further, by the local rotation of the constraint's object.
class TurnConstraint final : public RigConstraint {
public:
    Ref<Transform> bone;
    DERIVED_FIELDS(TurnConstraint, RigConstraint, bone)

protected:
    void Apply(float weight) override;
};

/// Reaches for a target with an arm or a leg. The elbow or knee points to the hint. If the limb is too short, the
/// shoulder or hip moves a little towards the target.
class TwoBoneConstraint final : public RigConstraint {
public:
    Ref<Transform> tip; // the hand or foot; the two bones above it bend
    Ref<Transform> target, hint;
    float hintWeight = 1;
    float give = 0; // metres that the shoulder can move
    DERIVED_FIELDS(TwoBoneConstraint, RigConstraint, tip, target, hint, hintWeight, give)

protected:
    void Apply(float weight) override;

private:
    std::optional<Vector3> rest_; // the shoulder's local position before it was moved
};
