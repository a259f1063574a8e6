// Bends a pose after the animator has shown it: hands reach for things, things follow hands.
#pragma once

#include "engine/scene/scene_object.h"
#include "engine/streams/subscription.h"

/// One rule. Its weight, 0 to 1, counts times that of the rig that it stands on or below.
class RigConstraint : public Component {
public:
    float weight = 1;
    DERIVED_FIELDS(RigConstraint, Component, weight)

protected:
    friend class RigBuilder;
    virtual void Apply(float weight) = 0;
};

/// Weakens all rules below.
class Rig final : public Component {
public:
    float weight = 1;
    DERIVED_FIELDS(Rig, Component, weight)
};

/// Applies the rules on and below its object in each frame, in the order in which they stand there.
class RigBuilder final : public Component {
public:
    DERIVED_FIELDS(RigBuilder, Component, )

protected:
    void OnEnabled() override;
    void OnDisabled() override { subscription_.End(); }

private:
    void Apply();

    struct Rule {
        Ref<RigConstraint> constraint;
        std::vector<Ref<Rig>> rigs; // above it
    };
    std::vector<Rule> rules_;
    Subscription subscription_;
};

/// Draws its object from where it rests to where another one is.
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

/// Turns a bone further, as its own object is turned.
class TurnConstraint final : public RigConstraint {
public:
    Ref<Transform> bone;
    DERIVED_FIELDS(TurnConstraint, RigConstraint, bone)

protected:
    void Apply(float weight) override;
};

/// Reaches for a target with an arm or a leg. The elbow or knee points to the hint. Where it is too short the shoulder
/// gives a little.
class TwoBoneConstraint final : public RigConstraint {
public:
    Ref<Transform> tip; // the hand or foot; its parent and the next one bend
    Ref<Transform> target, hint;
    float hintWeight = 1;
    float give = 0; // metres
    DERIVED_FIELDS(TwoBoneConstraint, RigConstraint, tip, target, hint, hintWeight, give)

protected:
    void Apply(float weight) override;

private:
    std::optional<Vector3> rest_; // of the shoulder
};
