/*
 * Runs Lying on colliders in a real engine and looks at where points of the body end up. The first
 * test compares them with the ground on a floor, a slope and stairs, the second with the face of a
 * wall.
 */
#include "world/lying.h"

#include "engine/engine.h"
#include "engine/physics/collider.h"

#include <gtest/gtest.h>

TEST(LyingTest, ABodyFollowsTheSlopeOrStairsItLiesOn) {
    Engine engine;
    auto put = [&](const Vector3& at, const Vector3& size, float turn) {
        SceneObject& box = engine.scenes.Create("Box");
        box.Add<BoxCollider>().Size(size);
        box.GetTransform().Place(at, Quaternion::Euler(turn, 0, 0));
    };
    // The box is 1 high and centred at -0.5, so its top is at 0.
    put({0, -0.5f, 0}, {8, 1, 8}, 0);
    put({20, 0, 0}, {8, 0.02f, 8}, 28); // slopes along z
    for (float step = -10; step < 10; step++) put({40, step * 0.2f, step * 0.3f}, {8, 0.2f, 0.3f}, 0);

    for (float x : {0.f, 20.f, 40.f})
        for (float turn : {0.f, 90.f, 180.f}) {
            SceneObject &place = engine.scenes.Create("Place"), &body = place.AddChild("Body");
            // The middle step is centred at height 0 and is 0.2 high, so its top is at 0.1.
            float ground = x == 40 ? 0.1f : 0;
            place.GetTransform().Place({x, ground, 0}, Quaternion::Euler(0, turn, 0));
            Lying lying;
            auto pass = [&](bool lies) {
                // 30 frames make one second, more than the 0.7 that lying down or getting up
                // takes.
                for (int i = 0; i < 30; i++) {
                    engine.Step(1 / 30.f);
                    lying.Update(body.GetTransform(), lies);
                }
            };
            pass(true);
            for (float z : {-0.9f, 0.f, 0.9f}) {
                Vector3 part = body.GetTransform().TransformPoint({0, 0, z});
                RaycastHit below;
                ASSERT_TRUE(engine.physics.Raycast(part + Vector3{0, 1.5f, 0}, -Vector3::Up(), below));
                EXPECT_GT(part.y, below.point.y - 0.05f) << "sunk at x " << x << ", turned by " << turn;
                // The wider limit upwards leaves room for stairs, where the body rests on the
                // edges above the treads.
                EXPECT_LT(part.y, below.point.y + 0.25f) << "hangs in the air at x " << x << ", turned by " << turn;
            }
            pass(false);
            EXPECT_LT(Distance(body.GetTransform().TransformPoint({0, 1, 0}), {x, ground + 1, 0}), 0.001f);
        }
}

TEST(LyingTest, TheHeadOfABodyIsNeverInAWall) {
    Engine engine;
    SceneObject &ground = engine.scenes.Create("Ground"), &wall = engine.scenes.Create("Wall");
    ground.Add<BoxCollider>().Size({8, 0.02f, 8});
    wall.Add<BoxCollider>().Size({4, 2, 0.2f});
    // The near face is at 0.55 - 0.1 = 0.45, so an unmoved head at 0.9 would be far inside. Turned
    // by 180, the feet point there instead.
    wall.GetTransform().Position({0, 1, 0.55f});
    for (float turn : {0.f, 180.f}) {
        SceneObject &place = engine.scenes.Create("Place"), &body = place.AddChild("Body");
        place.GetTransform().Rotation(Quaternion::Euler(0, turn, 0));
        Lying lying;
        // Two seconds are plenty: a shift of 0.9 + 0.15 - 0.45 = 0.6 metres at 1.5 metres per
        // second takes 0.4.
        for (int i = 0; i < 60; i++) {
            engine.Step(1 / 30.f);
            lying.Update(body.GetTransform(), true);
        }
        for (float end : {-0.9f, 0.9f})
            EXPECT_LT(body.GetTransform().TransformPoint({0, 0, end}).z, 0.45f) << "turned by " << turn;
    }
}
