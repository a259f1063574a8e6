// Changes a pose after the animator has shown it: hands reach for objects, objects follow hands.
#pragma once

#include "engine/scene/scene_object.h"
#include "engine/streams/subscription.h"

/// One rule. Its weight, 0 to 1, is multiplied by the weights of all rigs on or above its object.
class RigConstraint : public Component {
public:
    float weight = 1;
    DERIVED_FIELDS(RigConstraint, Component, weight)

protected:
    friend class RigBuilder;
    virtual void Apply(float weight) = 0;
};

/// Weakens all rules on and below its object.
class Rig final : public Component {
public:
    float weight = 1;
    DERIVED_FIELDS(Rig, Component, weight)
};

/// Applies the rules on and below its object in each frame, in the order of the objects.
class RigBuilder final : public Component {
public:
    /// Moves followers once more. For code that moves what they follow, late in the frame.
    void Follow() { Apply(true); }

    DERIVED_FIELDS(RigBuilder, Component, )

protected:
    void OnEnabled() override;
    void OnDisabled() override { subscription_.End(); }

private:
    void Apply(bool onlyFollowers = false);

    struct Rule {
        Ref<RigConstraint> constraint;
        std::vector<Ref<Rig>> rigs; // on or above its object
    };
    std::vector<Rule> rules_;
    Subscription subscription_;
};

/// Moves its object from its place of rest towards `source`.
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

/// Turns a bone further, by the rotation of its own object.
class TurnConstraint final : public RigConstraint {
public:
    Ref<Transform> bone;
    DERIVED_FIELDS(TurnConstraint, RigConstraint, bone)

protected:
    void Apply(float weight) override;
};

/// Reaches for a target with an arm or a leg. The elbow or knee points to the hint. If the limb is too short, the
/// shoulder gives a little.
class TwoBoneConstraint final : public RigConstraint {
public:
    Ref<Transform> tip; // the hand or foot; the two bones above it bend
    Ref<Transform> target, hint;
    float hintWeight = 1;
    float give = 0; // metres that the shoulder can give
    DERIVED_FIELDS(TwoBoneConstraint, RigConstraint, tip, target, hint, hintWeight, give)

protected:
    void Apply(float weight) override;

private:
    std::optional<Vector3> rest_; // of the shoulder
};
