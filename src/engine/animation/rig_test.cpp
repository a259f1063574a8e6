/*
 * Checks the constraints through whole engine frames, on small hierarchies without an animator. No
 * clip resets the bones between frames, so whatever a constraint fails to undo itself shows up in
 * the positions after several steps.
 */
#include "engine/animation/rig.h"

#include "engine/engine.h"

#include <gtest/gtest.h>

namespace {

struct RigTest : testing::Test {
    Engine engine;
    SceneObject& body = engine.scenes.Create("Body");

    Transform& Child(Transform& parent, const Vector3& at) {
        Transform& child = parent.GetObject().AddChild("Child").GetTransform();
        child.LocalPosition(at);
        return child;
    }
    void ExpectNear(const Vector3& a, const Vector3& b) {
        EXPECT_LT(Distance(a, b), 1e-3f) << a.x << " " << a.y << " " << a.z;
    }
};

TEST_F(RigTest, AnArmReachesItsTargetWithTheElbowTowardsTheHint) {
    Transform& shoulder = Child(body.GetTransform(), {0, 1.5f, 0});
    Transform& elbow = Child(shoulder, {0, -0.3f, 0});
    Transform& hand = Child(elbow, {0, -0.3f, 0});
    Transform& target = Child(body.GetTransform(), {0.1f, 1.4f, 0.4f});
    Transform& hint = Child(body.GetTransform(), {1, 1.4f, 0.2f});
    target.LocalRotation(Quaternion::Euler(0, 0, 90));
    auto& reach = body.Add<TwoBoneConstraint>();
    reach.tip = hand;
    reach.target = target;
    reach.hint = hint;
    // Added after the constraint, because the builder collects constraints only when it is
    // enabled.
    body.Add<RigBuilder>();

    engine.Step(0.03f);
    ExpectNear(hand.Position(), target.Position());
    EXPECT_LT(Angle(hand.Rotation(), target.Rotation()), 0.1f);
    EXPECT_GT(elbow.Position().x, 0.15f);
    EXPECT_NEAR(Distance(shoulder.Position(), elbow.Position()), 0.3f, 1e-3f);

    target.LocalPosition({0, 1.5f, 5}); // out of reach
    engine.Step(0.03f);
    // The two bones of 0.3 end 0.6 in front of the shoulder.
    ExpectNear(hand.Position(), {0, 1.5f, 0.6f});
    reach.give = 0.1f;
    for (int i = 0; i < 3; i++) engine.Step(0.03f);
    // The shoulder gives 0.1 once. After three frames a shift that added up would have brought the
    // hand to 0.9.
    ExpectNear(hand.Position(), {0, 1.5f, 0.7f});
    reach.give = 0;
    engine.Step(0.03f);
    ExpectNear(hand.Position(), {0, 1.5f, 0.6f});

    Vector3 before = hand.Position();
    reach.weight = 0;
    target.LocalPosition({0, 1, 0});
    engine.Step(0.03f);
    // At weight 0 the constraint leaves the rotations alone, so the arm keeps its last pose.
    ExpectNear(hand.Position(), before);
}

TEST_F(RigTest, ARigMovesObjectsAccordingToItsWeight) {
    Transform& hand = Child(body.GetTransform(), {0, 2, 0});
    Transform& belt = Child(body.GetTransform(), {0, 1, 0});
    auto& rig = belt.GetObject().Add<Rig>();
    belt.GetObject().Add<MultiParentConstraint>().source = hand;
    body.Add<RigBuilder>();
    rig.weight = 0.5f;
    for (int i = 0; i < 3; i++) engine.Step(0.03f);
    // Halfway between 1 and 2. Blending from the previous result would give 1.875 after three
    // frames.
    ExpectNear(belt.Position(), {0, 1.5f, 0});
    rig.weight = 0;
    engine.Step(0.03f);
    ExpectNear(belt.Position(), {0, 1, 0});
}

} // namespace
