/*
 * Drives a player through a small yard with stick, drag and jump input, steps the engine, and
 * checks where body, feet and view end up. Each test gets a fresh yard from the fixture, together
 * with the HUD whose stick it writes. Input is set before a step, since a step is what turns it
 * into movement. The stick keeps its value until a test clears it, so loops over several cases
 * reset it between them.
 */
#include "engine/physics/collider.h"
#include "model/action.h"
#include "model/input.h"
#include "player/yard_harness.h"
#include "world/model_view.h"

#include <gtest/gtest.h>

namespace {

struct Movement : testing::Test {
    PlayerYard yard;
    // This has to be declared after the yard, because members are initialised in order and it is
    // resolved from the yard's container.
    YardHud& hud = yard.container->Resolve<YardHud>();

    // The distance is measured in a straight line over all three axes and must be strictly below
    // the limit. A failure prints the actual position.
    void ExpectNear(const Vector3& actual, const Vector3& expected, float by = 0.1f) {
        EXPECT_LT(Distance(actual, expected), by) << actual.x << " " << actual.y << " " << actual.z;
    }
};

// Full deflection is expected to cover 4 m in a second, and half of it 2 m. With the view turned
// by 90 degrees, pushing forwards leads along +x, and pushing left leads along +z.
TEST_F(Movement, TheStickIsRelativeToTheView) {
    struct {
        float turn;
        Vector2 stick;
        Vector3 expected;
    } cases[] = {{0, {0, 1}, {0, 0, 4}},
                 {0, {0.5f, 0}, {2, 0, 0}},
                 {90, {0, 1}, {4, 0, 0}},
                 {90, {-1, 0}, {0, 0, 4}},
                 {180, {0, -0.5f}, {0, 0, 2}}};
    for (auto& [turn, stick, expected] : cases) {
        yard.Place({0, 0, 0}, turn);
        hud.stick = stick;
        yard.Seconds(1);
        ExpectNear(yard.Position(), expected, 0.2f);
        // The stick is released for one frame, so that the next placement does not start with this
        // case's input.
        hud.stick = {};
        yard.Step();
    }
}

// The stick stays forward throughout, so the flag is the only thing that differs between the two
// seconds.
TEST_F(Movement, AKnockedDownPlayerCannotMove) {
    yard.player->isPlayerKnocked(true);
    hud.stick = {0, 1};
    yard.Jump();
    yard.Seconds(1);
    ExpectNear(yard.Position(), {0, 0, 0});
    yard.player->isPlayerKnocked(false);
    yard.Seconds(1);
    EXPECT_GT(yard.Position().z, 3);
}

// Dragging is expected to turn the view by 0.12 degrees per unit, whatever the frame time.
// Sideways, -150 and -250 add up to -400 units, or -48 degrees. The 50 units upwards give -6. If
// the turn were scaled by frame time, the 0.2 s frame would outweigh the 0.01 s frame and the sum
// would be off.
TEST_F(Movement, DraggingTurnsTheViewEquallyInLongAndShortFrames) {
    Transform& eye = yard.Eye().GetTransform();
    ExpectNear(eye.Position(), {0.8f, 1.95f, -3.5f}, 0.01f); // scripted scenes are built for this position

    yard.Drag({-150, 0});
    yard.engine.Step(0.2f);
    yard.Drag({-250, 50});
    yard.engine.Step(0.01f);
    yard.Step(4);
    EXPECT_NEAR(DeltaAngle(0, eye.EulerAngles().y), -48, 0.1f);
    EXPECT_NEAR(DeltaAngle(0, eye.EulerAngles().x), -6, 0.1f);

    // Unlimited, this would be another 108 degrees upwards, so the pitch has to stop at its limit.
    yard.Drag({0, 900});
    yard.Step(4);
    EXPECT_NEAR(DeltaAngle(0, eye.EulerAngles().x), -30, 0.1f); // the highest angle

    ActionContext& action = yard.contexts.action();
    action.SetLookTo(Uid(), {}, {}); // the game turns the view to a target
    yard.Drag({25, 0});
    yard.Step(4);
    EXPECT_TRUE(action.hasLookTo());
    EXPECT_NEAR(DeltaAngle(0, eye.EulerAngles().y), -48, 0.1f);
    // These 375 units alone are 45 degrees and would end at -3. The expected 0 needs 400 units, so
    // the 25 that did not move the view before must count as well.
    yard.Drag({375, 0}); // the player turns the view away from the target
    yard.Step(4);
    EXPECT_FALSE(action.hasLookTo());
    EXPECT_NEAR(DeltaAngle(0, eye.EulerAngles().y), 0, 0.1f);
}

TEST_F(Movement, FeetStayOnTheGround) {
    struct {
        const char* what;
        Vector3 from;
        float turn, seconds;
        // The targets follow from 4 m/s: down the slope, 1.5 s lead from -0.8 to -6.8. Up the
        // slope, the player may fall a little short of the full 8 m.
        Vector3 to;
    } ways[] = {{"up the steps and off them", {4, 0, -8}, 0, 2, {4, 0, 0}},
                {"up the slope", {9, 0, -9}, 0, 2, {9, 0, -1.3f}},
                {"down the slope", {9, 2.2f, -0.8f}, 180, 1.5f, {9, 0, -6.8f}}};
    for (auto& way : ways) {
        yard.Place(way.from, way.turn);
        hud.stick = {0, 1};
        for (int i = 0; i < way.seconds * 30; i++) {
            yard.Step();
            bool isOnWay = yard.Position().z > -7.5f && yard.Position().z < -1; // the way ends at a drop
            EXPECT_TRUE(yard.player->isCharacterGrounded() || !isOnWay) << way.what << " at " << yard.Position().z;
        }
        hud.stick = {};
        EXPECT_NEAR(yard.Position().x, way.to.x, 0.1f) << way.what;
        EXPECT_NEAR(yard.Position().z, way.to.z, 0.5f) << way.what;
    }
}

TEST_F(Movement, ASneakingPlayersFeetMoveInTheWalkingDirection) {
    const Animator& animator = yard.player->modelView()->Animator();
    std::array feet{animator.Bone(EBone::LeftFoot), animator.Bone(EBone::RightFoot)};
    yard.player->isStealthMode(true);
    for (Vector2 way : {Vector2{0, 1}, {0, -1}, {-1, 0}, {1, 0}}) {
        yard.Place({});
        hud.stick = way;
        // Measuring starts after half a second, so the change from standing to walking is not
        // counted.
        yard.Seconds(0.5f);
        Vector3 start = yard.Position();
        float slid = 0; // metres that the standing foot has moved
        for (int i = 0; i < 40; i++) {
            std::array before{feet[0]->Position(), feet[1]->Position()};
            yard.Step();
            // The lower foot after the step counts as the standing one, and its own earlier
            // position is used for the distance, even if the other foot was lower then.
            size_t lower = feet[0]->Position().y < feet[1]->Position().y ? 0 : 1;
            slid += Distance(before[lower].Flat(), feet[lower]->Position().Flat());
        }
        EXPECT_LT(slid, Distance(start, yard.Position()) * 0.9f) << way.x << ", " << way.y;
    }
}

TEST_F(Movement, ThePlayerDoesNotRunWhileLookingAround) {
    const Animator& animator = yard.player->modelView()->Animator();
    for (int i = 0; i < 60; i++) {
        yard.Drag({16, 0}); // 60 degrees per second
        yard.Step();
        float stride =
            Distance(animator.Bone(EBone::LeftFoot)->Position(), animator.Bone(EBone::RightFoot)->Position());
        // The limit is checked in every frame, because a running pose could show up briefly and be
        // gone at the end.
        EXPECT_LT(stride, 0.4f) << i;
    }
}

TEST_F(Movement, AMovingTrainCarriesThePlayer) {
    SceneObject& wagon = *yard.engine.scenes.FindObject("Wagon");
    yard.Place({14, 0.7f, 0});
    yard.player->ReplaceParentTransform(wagon.GetTransform());
    hud.stick = {0.25f, 0};
    for (int i = 0; i < 30; i++) {
        // The wagon moves before the step, so the player is carried within the same frame. The
        // last position is 29 * 0.5 = 14.5, while a quarter of the stick for one second adds 1 m
        // along x.
        wagon.GetTransform().Position({14, 0.5f, i * 0.5f}); // 15 m/s
        yard.Step();
        EXPECT_TRUE(yard.player->isCharacterGrounded()) << i;
    }
    ExpectNear(yard.Position(), {15, 0.7f, 14.5f}, 0.2f);
    yard.Picture("onTheTrain", Vector3{5, 2, -4});
}

TEST_F(Movement, APlayerWhoIsKnockedDownInAJumpDoesNotLandOnTheirFeet) {
    const Animator& body = yard.player->modelView()->Animator();
    yard.Jump();
    yard.Step(8);
    yard.player->isPlayerKnocked(true);
    bool lands = false;
    for (int frame = 0; frame < 30; frame++) {
        yard.Step();
        // The result is gathered over all frames, because a transition to landing is visible only
        // while it is blending.
        lands |= body.NextState(body.LayerIndex("Jump")).id == Animator::Hash("Land");
    }
    EXPECT_FALSE(lands);
}

TEST_F(Movement, AJumpIsHalfAMetreHighAndEndsOnTheGround) {
    yard.Jump();
    float highest = 0;
    int frames = 0;
    do {
        yard.Step();
        highest = std::max(highest, yard.Position().y);
        if (frames == 10) yard.Jump(); // ignored in the air
    } while (yard.player->hasJumpTime() && ++frames < 60);
    EXPECT_NEAR(highest, 0.56f, 0.05f);
    EXPECT_NEAR(frames / 30.f, 0.85f, 0.1f);
    // One completed jump shows that the second request was dropped. The five steps after it show
    // that it was not merely postponed.
    EXPECT_EQ(hud.jumpsCompleted, 1);
    yard.Step(5);
    EXPECT_FALSE(yard.player->hasJumpTime());

    yard.player->isPlayerDead(true);
    yard.Jump();
    yard.Step(2);
    EXPECT_FALSE(yard.player->hasJumpTime());
    // A dead player's request must also be used up, or it would still be waiting later.
    EXPECT_FALSE(yard.contexts.input().isJump());
}

TEST_F(Movement, JumpHeightDoesNotDependOnTheFrameRate) {
    struct {
        float rate;
        int longFrame; // frames of a third of a second
        float height;
    } cases[] = {{10, 0, 0.56f}, {15, 0, 0.56f}, {144, 0, 0.56f}, {30, 1, 0.5f}, {30, 4, 0.5f}, {30, 8, 0.5f}};
    for (auto& c : cases) {
        float highest = 0;
        yard.Jump();
        // The first frame runs unconditionally, because the jump time does not exist until a step
        // has handled the request.
        for (int frame = 0; frame == 0 || yard.player->hasJumpTime(); frame++) {
            // A longFrame of 0 means that no frame is stretched. With {30, 4}, the fifth frame
            // lasts 1/3 s and the others 1/30 s.
            yard.engine.Step(c.longFrame && frame == c.longFrame ? 1 / 3.f : 1 / c.rate);
            highest = std::max(highest, yard.Position().y);
        }
        EXPECT_NEAR(highest, c.height, 0.07f) << c.rate << " " << c.longFrame;
        yard.Step(5);
    }
}

TEST_F(Movement, APlayerOnAFloorDoesNotStandOnOpenGround) {
    // Checking this first proves that the floor is what clears the flag.
    EXPECT_TRUE(yard.player->isOnGround());
    SceneObject& floor = yard.engine.scenes.Create("Floor");
    floor.Layer(Layers::ByName("Floor"));
    floor.Add<BoxCollider>();
    floor.GetTransform().Position({0, -0.4f, 0});
    floor.GetTransform().LocalScale({4, 1, 4});
    yard.Step(3);
    EXPECT_FALSE(yard.player->isOnGround());
}

} // namespace
