/*
 * Checks where the camera ends up for a given head, virtual camera and set of walls, by calling
 * `ManualUpdate` by hand and reading the real camera's transform. Most tests leave `damping` at 0,
 * so an update goes straight to its final place and carries nothing over from the one before.
 * Tests that set it let time pass with `Step`, or leave that out to catch the camera in
 * mid-movement.
 */
#include "camera/camera_rig.h"
#include "engine/engine.h"
#include "engine/physics/collider.h"

#include <gtest/gtest.h>

namespace {

struct CameraRigTest : testing::Test {
    Engine engine;
    SceneObject& eye = engine.scenes.Create("Eye");
    Camera& camera = eye.Add<Camera>();
    CameraBrain& brain = eye.Add<CameraBrain>();
    Transform& head = engine.scenes.Create("Head").GetTransform();
    VirtualCamera& behind = engine.scenes.Create("Behind").Add<VirtualCamera>();

    CameraRigTest() {
        // The head looks along x, so its right is -z, and the offset puts the camera at (-1.5,
        // 1.5, -0.5). As `lookAt` is the same object as `follow`, the camera takes over the head's
        // direction and does not turn towards it.
        head.Place({0, 1.5f, 0}, Quaternion::Euler(0, 90, 0));
        behind.follow = behind.lookAt = head;
        behind.offset = {0.5f, 0, -1.5f};
    }
    // Runs an update itself, so two calls in a row also test the change from one state to the
    // next.
    void Expect(const Vector3& position, const Vector3& forward) {
        brain.ManualUpdate();
        EXPECT_LT(Distance(eye.GetTransform().Position(), position), 1e-3f);
        EXPECT_LT(Distance(eye.GetTransform().Forward(), forward), 1e-3f);
    }
};

TEST_F(CameraRigTest, TheCameraUsesTheVirtualCameraThatIsSwitchedOn) {
    Expect({-1.5f, 1.5f, -0.5f}, {1, 0, 0});

    // Both cameras have priority 0, and `Live` replaces its choice only for a higher one, so the
    // camera found first stays in use.
    auto& inside = engine.scenes.Create("Inside").Add<VirtualCamera>();
    inside.follow = head;
    inside.fieldOfView = 80;
    Expect({-1.5f, 1.5f, -0.5f}, {1, 0, 0});
    behind.Enabled(false);
    Expect({0, 1.5f, 0}, {1, 0, 0});
    EXPECT_EQ(camera.fieldOfView, 80);
    behind.Enabled(true);
    inside.Enabled(false);
    Expect({-1.5f, 1.5f, -0.5f}, {1, 0, 0});

    Transform& bird = engine.scenes.Create("Bird").GetTransform();
    // Straight above the camera's place. A `lookAt` other than `follow` turns the camera but does
    // not move it.
    bird.Position({-1.5f, 9, -0.5f});
    behind.lookAt = bird;
    Expect({-1.5f, 1.5f, -0.5f}, {0, 1, 0});
}

TEST_F(CameraRigTest, AWallPushesTheCameraCloserToTheHead) {
    SceneObject& wall = engine.scenes.Create("Wall");
    wall.Add<BoxCollider>();
    wall.GetTransform().LocalScale({0.2f, 5, 5});
    // The near face is at x = -0.9, so a sphere of radius 0.2 stops at -0.7. With only 0.7 m
    // behind the head, `Cornered` gives 0.6 * (1 - 0.7 / 1.5) = 0.32, which shortens the step
    // aside from 0.5 to 0.34.
    wall.GetTransform().Position({-1, 1, 0});
    behind.radius = 0.2f;
    Expect({-0.7f, 1.5f, -0.34f}, {1, 0, 0});
}

TEST_F(CameraRigTest, AWallBehindThePlayerWidensTheView) {
    behind.radius = 0.15f;
    behind.widening = 14;
    behind.offset = {0.5f, 0, -3.5f};
    brain.ManualUpdate();
    EXPECT_EQ(camera.fieldOfView, 60);
    SceneObject& wall = engine.scenes.Create("Wall");
    wall.Add<BoxCollider>();
    wall.GetTransform().LocalScale({0.2f, 5, 5});
    // The face is 0.8 m behind the head, which leaves 0.65 m after the radius. That is closer than
    // `Close` in `Wide`, so the full 14 degrees are added to 60.
    wall.GetTransform().Position({-0.9f, 1, 0});
    brain.ManualUpdate();
    EXPECT_EQ(camera.fieldOfView, 74);
}

TEST_F(CameraRigTest, WallsStopTheCameraButSmallObjectsDoNot) {
    SceneObject& thing = engine.scenes.Create("Thing");
    auto& box = thing.Add<BoxCollider>();
    // Only layer and size matter here, so no camera is updated. Several sizes lie just beside a
    // limit: the fence is 1.96 high and 0.12 thick, where a wall needs more than 2.1 or 0.15, and
    // the log is exactly 0.4 high, where a roof must be lower and a platform higher.
    struct {
        const char *name, *layer;
        Vector3 size;
        bool stops;
    } cases[] = {{"wall", "Default", {0.2f, 2.6f, 4}, true},
                 {"lintel", "Default", {1.6f, 0.6f, 0.2f}, true},
                 {"roof of a cab", "Default", {3.1f, 0.14f, 3.6f}, true},
                 {"roof of a porch", "Default", {5.8f, 0.06f, 2.3f}, false},
                 {"roof of a platform", "Default", {3.3f, 0.1f, 10.4f}, false},
                 {"post", "Default", {0.14f, 1.7f, 0.14f}, false},
                 {"railing", "Default", {0.1f, 0.56f, 10}, false},
                 {"fence", "Default", {2.2f, 1.96f, 0.12f}, false},
                 {"boat", "Default", {1.3f, 0.6f, 3.4f}, false},
                 {"long table", "Default", {4.4f, 0.8f, 2.2f}, false},
                 {"log", "Default", {2.2f, 0.4f, 0.4f}, false},
                 {"wagon", "Default", {2.8f, 1.1f, 11.4f}, true},
                 {"built wall", "Interactable", {3, 3, 0.14f}, true},
                 {"beside a built door", "Interactable", {0.95f, 3, 0.14f}, true},
                 {"above a built door", "Interactable", {1.1f, 0.84f, 0.14f}, true},
                 {"crate", "Interactable", {1.4f, 1.2f, 0.8f}, false}};
    for (auto& c : cases) {
        thing.Layer(Layers::ByName(c.layer));
        thing.GetTransform().LocalScale(c.size);
        EXPECT_EQ(StopsCameras(box), c.stops) << c.name;
    }
}

TEST_F(CameraRigTest, TheCameraStaysAtTheSameShoulderBesideAWall) {
    SceneObject& wall = engine.scenes.Create("Wall"); // to the right of a character that looks along x
    wall.Add<BoxCollider>();
    wall.GetTransform().LocalScale({9, 5, 0.2f});
    // The near face is at z = -0.3. The radius of 0.15 and the gap of 0.1 in `ShortOfWall` leave
    // 0.05 of the 0.5 m to the side.
    wall.GetTransform().Position({0, 1, -0.4f});
    behind.radius = 0.15f;
    Expect({-1.5f, 1.5f, -0.05f}, {1, 0, 0});
    wall.GetTransform().Position({0, 1, -2});
    Expect({-1.5f, 1.5f, -0.5f}, {1, 0, 0});
}

TEST_F(CameraRigTest, NoCornerComesBetweenTheCameraAndThePlayer) {
    behind.offset = {0.8f, 0, -3.5f};
    behind.radius = 0.15f;
    SceneObject& wall = engine.scenes.Create("Wall"); // behind the right shoulder, but not in view
    wall.Add<BoxCollider>();
    wall.GetTransform().LocalScale({1.4f, 5, 0.1f});
    // The wall fills z from -0.5 to -0.4. The ways straight back at z = 0 and z = -0.8 are both
    // free, but the line from the head to the camera's usual place crosses z = -0.46 at x = -2,
    // inside the wall. `Cornered` must notice this and bring the camera right behind the head.
    wall.GetTransform().Position({-2, 1, -0.45f});
    brain.ManualUpdate();
    Vector3 eyes = eye.GetTransform().Position(), way = head.Position() - eyes;
    RaycastHit hit;
    EXPECT_FALSE(engine.physics.Raycast(eyes, way.Normalized(), hit, way.Magnitude())) << eyes.x << " " << eyes.z;
    // Without this, a camera pulled up to the head would pass, as nothing is in between there
    // either.
    EXPECT_LT(eyes.x, -2) << "the camera is at the player's shoulder";
}

TEST_F(CameraRigTest, ACornerBehindThePlayerDoesNotFillThePicture) {
    behind.offset = {0.8f, 0, -3.5f};
    behind.radius = 0.15f;
    SceneObject& house = engine.scenes.Create("House"); // begins 2.8 m behind the character
    house.Add<BoxCollider>();
    house.GetTransform().LocalScale({4, 5, 4});
    struct {
        // `Clear` wants 0.3 m of room for each metre back. At 3.5 m that is 1.05, so 1.2 m beside
        // the house is enough; with 0.6 m the camera stops near 2.4, and with 0.3 m at the minimum
        // of 2.2.
        float beside, back; // metres from the camera's usual place to the house; metres back
    } cases[] = {{0.3f, 2.2f}, {0.6f, 2.4f}, {1.2f, 3.5f}};
    for (auto& c : cases) {
        house.GetTransform().Position({-4.8f, 1, -0.8f - c.beside - 2});
        brain.ManualUpdate();
        EXPECT_NEAR(-eye.GetTransform().Position().x, c.back, 0.1f) << c.beside;
    }
}

TEST_F(CameraRigTest, TheCameraLooksOverTheHeadIfTheSideIsBlocked) {
    behind.offset = {0.8f, 0.45f, -3.5f};
    behind.radius = 0.15f;
    brain.ManualUpdate();
    float height = eye.GetTransform().Position().y;
    SceneObject& wall = engine.scenes.Create("Wall");
    wall.Add<BoxCollider>();
    wall.GetTransform().LocalScale({9, 5, 0.2f});
    wall.GetTransform().Position({0, 1, -0.4f});
    brain.ManualUpdate();
    // The wall leaves 0.05 of 0.8 m to the side, so `OverHead` adds 0.45 * 0.3 * (1 - 0.05 / 0.8),
    // about 0.127 m.
    EXPECT_GT(eye.GetTransform().Position().y, height + 0.1f);
}

TEST_F(CameraRigTest, TheCameraStaysInFrontOfAWallBehindThePlayer) {
    SceneObject& wall = engine.scenes.Create("Wall");
    wall.Add<BoxCollider>();
    wall.GetTransform().LocalScale({0.2f, 5, 9});
    behind.radius = 0.15f;
    for (float turn : {0.f, 20.f, 45.f, 70.f, 90.f, -20.f, -45.f, -70.f, -90.f}) {
        Quaternion facing = Quaternion::Euler(0, turn, 0);
        // `turn` swings the wall around the head from right behind it, at 0, to its left at 90 and
        // its right at -90. The near face stays 0.3 m from the head.
        wall.GetTransform().Place(head.Position() - facing * Vector3{0.4f, 0, 0}, facing);
        brain.ManualUpdate();
        Vector3 fromWall = eye.GetTransform().Position() - wall.GetTransform().Position();
        // Measured from the middle of the wall, whose face is at 0.1. A camera behind the wall
        // would give a negative number.
        EXPECT_GT(fromWall.Dot(facing * Vector3{1, 0, 0}), 0.2f) << turn;
    }
}

TEST_F(CameraRigTest, TheCameraMovesSmoothlyBetweenTwoViews) {
    auto& inside = engine.scenes.Create("Inside").Add<VirtualCamera>();
    inside.follow = head;
    // `ManualUpdate` calls `Glide` only for a live camera with damping; without it the change of
    // view would be a jump.
    inside.damping = behind.damping = 0.1f;
    inside.Enabled(false);
    brain.ManualUpdate();
    inside.Enabled(true);
    behind.Enabled(false);
    float away = Distance(eye.GetTransform().Position(), head.Position());
    // Six frames of 1/30 s are the 0.2 s that `Glide` takes. The rest of the way shrinks with the
    // square of `left_`, so the first frame is the longest: about 0.48 of 1.58 m.
    for (int frame = 0; frame < 6; frame++) {
        engine.Step(1 / 30.f);
        brain.ManualUpdate();
        float now = Distance(eye.GetTransform().Position(), head.Position());
        EXPECT_LT(now, away);
        EXPECT_GT(now, away - 0.7f) << "the camera jumps";
        away = now;
    }
    EXPECT_LT(away, 1e-3f);
}

TEST_F(CameraRigTest, AnotherViewEndsASmoothMovement) {
    auto& inside = engine.scenes.Create("Inside").Add<VirtualCamera>();
    inside.follow = head;
    inside.damping = behind.damping = 0.1f;
    inside.Enabled(false);
    brain.ManualUpdate();
    inside.Enabled(true);
    behind.Enabled(false);
    brain.ManualUpdate(); // the camera has only begun to move

    // The map follows nothing and has no damping, so `Glide` is skipped and the old movement is
    // still pending. The next `Glide` must drop it, because the last camera followed another
    // object.
    auto& map = engine.scenes.Create("Map").Add<VirtualCamera>();
    map.priority = 1;
    brain.ManualUpdate();
    map.Enabled(false);
    brain.ManualUpdate();
    EXPECT_LT(Distance(eye.GetTransform().Position(), head.Position()), 1e-3f);
}

TEST_F(CameraRigTest, TheCameraFollowsThroughADoorWithoutAJump) {
    behind.offset = {0.8f, 0.45f, -3.5f};
    behind.radius = 0.15f;
    behind.damping = 0.1f;
    auto put = [&](const Vector3& at, const Vector3& size) {
        SceneObject& box = engine.scenes.Create("Box");
        box.Add<BoxCollider>();
        box.GetTransform().Position(at);
        box.GetTransform().LocalScale(size);
    };
    // The opening ends at y = 2, but the camera's sphere reaches 1.95 + 0.15 = 2.1. It has to
    // stoop to pass.
    put({0, 2.3f, 0}, {0.2f, 0.6f, 1.6f}); // the top of a door, lower than the camera
    for (float side : {-2.3f, 2.3f}) put({0, 1.3f, side}, {0.2f, 2.6f, 3});
    for (float down : {0.f, 6.f}) {
        Vector3 last;
        for (float x = -2; x < 5; x += 0.13f) {
            head.Place({x, 1.5f, 0}, Quaternion::Euler(down, 90, 0));
            engine.Step(1 / 30.f);
            brain.ManualUpdate();
            Vector3 now = eye.GetTransform().Position();
            // The first frame of each walk has no earlier position to compare with, as the head
            // has just been put at the start.
            EXPECT_TRUE(x == -2 || Distance(now, last) < 1.2f) << x;
            EXPECT_GT(x - now.x, 0.9f) << x << ": the player fills the picture, or is transparent";
            last = now;
        }
    }
}

TEST_F(CameraRigTest, TheCameraStaysBelowALowRoof) {
    behind.offset = {0.8f, 0.45f, -3.5f};
    behind.radius = 0.15f;
    SceneObject& roof = engine.scenes.Create("Roof");
    roof.Add<BoxCollider>();
    roof.GetTransform().LocalScale({3, 0.14f, 3});
    // The first two heights are less than the radius, so the sphere touches the roof at its start,
    // and only the thin second cast in `Reach` can find it. The camera's own 0.45 m would be above
    // the ceiling in each case.
    for (float above : {0.08f, 0.14f, 0.3f})
        for (float down : {0.f, 20.f, 60.f}) {
            float ceiling = head.Position().y + above;
            roof.GetTransform().Position({head.Position().x, ceiling + 0.07f, head.Position().z});
            head.Rotation(Quaternion::Euler(down, 90, 0));
            brain.ManualUpdate();
            EXPECT_LT(eye.GetTransform().Position().y, ceiling) << above << ", " << down;
        }
}

TEST_F(CameraRigTest, TheCameraRisesSmoothlyOnStepsAndJumpsWithTeleports) {
    behind.damping = 0.1f;
    Expect({-1.5f, 1.5f, -0.5f}, {1, 0, 0});
    head.Position({0, 2, 0});
    engine.Step(0.1f);
    // One step of 0.1 s with a damping of 0.1 leaves 1/e of the 0.5 m rise. The camera lags by
    // 0.18 m as seen from the head, too little for `Glide` to start as well.
    Expect({-1.5f, 2 - 0.5f / 2.71828f, -0.5f}, {1, 0, 0});
    // Farther than `LongestStep` in `Apply` and `Farthest` in `Glide`, so neither of them smooths
    // it.
    head.Position({0, 50, 0});
    engine.Step(0.1f);
    Expect({-1.5f, 50, -0.5f}, {1, 0, 0});
}

} // namespace
