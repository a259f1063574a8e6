/*
 * Walks a character through small worlds of boxes, slopes and terrain, and checks the sides it
 * touched and where it ended against values worked out from the sizes. The fixture keeps the
 * current character in `walker` and `at`, so `Walker` has to come before `Move`, and a second call
 * turns both to the new character. Tests with several rounds in one world destroy the old
 * character and step the engine before they create the next.
 */
#include "engine/engine.h"
#include "engine/physics/character_controller.h"

#include <gtest/gtest.h>

namespace {

struct CharacterControllerTest : testing::Test {
    Engine engine;
    CharacterController* walker = nullptr;
    Transform* at = nullptr;

    // `position` is the middle of the box, and `turn` is in degrees. A floor at y -0.5 that is 1
    // high has its top at 0.
    SceneObject& Box(const Vector3& position, const Vector3& size, const Vector3& turn = {},
                     SceneObject* parent = nullptr) {
        SceneObject& object = engine.scenes.Create("Box", parent);
        object.GetTransform().Place(position, Quaternion::Euler(turn));
        object.Add<BoxCollider>().Size(size);
        return object;
    }
    /// Creates a character with its feet at this position.
    void Walker(const Vector3& position) {
        SceneObject& object = engine.scenes.Create("Walker");
        at = &object.GetTransform();
        at->Position(position);
        walker = &object.Add<CharacterController>();
        // Half the height of 1.8 puts the lowest point of the capsule at 0.9 - 0.9 = 0, so the
        // position of the object is that of the feet.
        walker->Center({0, 0.9f, 0});
        walker->Height(1.8f);
        walker->Radius(0.3f);
    }
    Transform& Enemy(const Vector3& position) {
        SceneObject& enemy = engine.scenes.Create("Enemy");
        enemy.Layer(Layers::ByName("Ai"));
        enemy.GetTransform().Position(position);
        auto& body = enemy.Add<CapsuleCollider>();
        body.Center({0, 0.9f, 0});
        body.Height(1.8f);
        body.Radius(0.3f);
        return enemy.GetTransform();
    }
    // Joins the sides of all the moves. A result of exactly `Below` proves that no move touched a
    // wall or ceiling, but not that each one touched the floor.
    CollisionFlags Move(const Vector3& displacement, int times = 1) {
        CollisionFlags all = CollisionFlags::None;
        while (times--) all |= walker->Move(displacement);
        return all;
    }
};

constexpr Vector3 Push{0, -1.002f, 0}; // holds the player down in each frame

TEST_F(CharacterControllerTest, StaysOnTheFloorWhilePushed) {
    Box({0, -0.5f, 0}, {50, 1, 50});
    Walker({0, 0.5f, 0});
    for (int i = 0; i < 500; i++) {
        EXPECT_EQ(Move(Push), CollisionFlags::Below);
        ASSERT_NEAR(at->Position().y, 0, 2e-3f);
        ASSERT_TRUE(walker->IsGrounded());
    }
    EXPECT_EQ(Move(Push + Vector3{0.1f, 0, 0.05f}, 100), CollisionFlags::Below);
    EXPECT_LT(Distance(at->Position(), {10, 0, 5}), 0.01f);
}

TEST_F(CharacterControllerTest, AJumpLeavesTheFloorAtOnce) {
    Box({0, -0.5f, 0}, {50, 1, 50});
    Box({0, 3, 0}, {50, 1, 50});
    Walker({});
    Move(Push);
    EXPECT_EQ(Move({0, 0.01f, 0}), CollisionFlags::None);
    EXPECT_FALSE(walker->IsGrounded());
    EXPECT_NEAR(at->Position().y, 0.01f, 2e-3f);
    EXPECT_EQ(Move({0.01f, 0.1f, 0}, 3), CollisionFlags::None);
    EXPECT_EQ(Move({0, 1, 0}), CollisionFlags::Above);
    // The underside of the ceiling is at 3 - 0.5 = 2.5, which stops the head there and the feet at
    // 2.5 - 1.8 = 0.7.
    EXPECT_NEAR(at->Position().y, 0.7f, 2e-3f);
    EXPECT_EQ(Move({0, -0.1f, 0}), CollisionFlags::None); // it falls, and is not pulled down to the floor
    EXPECT_NEAR(at->Position().y, 0.6f, 2e-3f);
}

TEST_F(CharacterControllerTest, SlidesAlongWalls) {
    Box({0, -0.5f, 0}, {50, 1, 50});
    Box({0, 1, 2}, {50, 2, 1});
    Walker({});
    EXPECT_EQ(Move(Push + Vector3{0.1f, 0, 0.1f}, 50), CollisionFlags::Sides | CollisionFlags::Below);
    // The wall's face is at 2 - 0.5 = 1.5, and the radius keeps the axis 0.3 away. That takes 12
    // of the 50 moves, yet x must still gain the full 50 * 0.1 = 5.
    EXPECT_NEAR(at->Position().z, 1.2f, 5e-3f);
    EXPECT_NEAR(at->Position().x, 5, 0.1f);
    Box({7, 1, 0}, {1, 2, 50});
    Move(Push + Vector3{0.1f, 0, 0.1f}, 50); // into the corner
    EXPECT_NEAR(at->Position().x, 6.2f, 5e-3f);
    EXPECT_NEAR(at->Position().z, 1.2f, 5e-3f);
}

TEST_F(CharacterControllerTest, ClimbsStairsAndGentleSlopes) {
    // The values lie on both sides of the default `stepOffset` of 0.3 and `slopeLimit` of 45. A
    // zero leaves out that kind of obstacle.
    struct {
        const char* what;
        float step, slope;
        bool up;
    } cases[] = {{"low stairs", 0.2f, 0, true}, {"high stairs", 0.29f, 0, true}, {"a ledge", 0.4f, 0, false},
                 {"a slope", 0, 30, true},      {"a steep slope", 0, 44, true},  {"a slope too steep", 0, 55, false}};
    for (auto& c : cases) {
        SceneObject& place = Box({0, -0.5f, 0}, {50, 1, 50});
        if (c.slope) Box({0, 0, 1}, {4, 0.2f, 12}, {-c.slope, 0, 0}, &place);
        // Each block stands on the floor and reaches `c.step * i` up, with its front at 1 + 0.3 *
        // i. The third of the low stairs is 0.6 high and starts at z 1.9.
        for (int i = 1; c.step && i <= 10; i++)
            Box({0, c.step * i / 2, 1 + i * 0.3f + 5}, {4, c.step * i, 10}, {}, &place);
        Walker({0, 0, -2});
        CollisionFlags flags = CollisionFlags::None;
        for (int i = 0; i < 60; i++) {
            flags = Move(Push + Vector3{0, 0, 0.07f});
            ASSERT_TRUE(Has(flags, CollisionFlags::Below)) << c.what << i;
        }
        // 60 moves of 0.07 lead from z -2 to 2.2, where the fourth step begins, so the feet must
        // be above the third. On the slope of 30 degrees, the surface there is about 0.8 high.
        float height = c.step ? c.step * 3 : 0.7f;
        if (c.up) EXPECT_GT(at->Position().y, height) << c.what;
        else EXPECT_LT(at->Position().y, 0.35f) << c.what;
        EXPECT_EQ(Has(flags, CollisionFlags::Sides), !c.up) << c.what;

        // On the way down, the character never leaves the ground, although it is hardly pushed.
        for (int i = 0; i < 60; i++) {
            // The slope of 44 degrees drops by about 0.068 in each move, far more than the push of
            // 0.005, so the controller itself has to keep the feet down.
            ASSERT_TRUE(Has(Move({0, -0.005f, -0.07f}), CollisionFlags::Below)) << c.what << i;
        }
        EXPECT_NEAR(at->Position().y, 0, 5e-3f) << c.what;
        walker->GetObject().Destroy();
        place.Destroy();
        engine.Step(0.02f);
    }
}

/// With the steepest stairs that players can build, even on a machine with a low frame rate.
TEST_F(CharacterControllerTest, WalksUpStairsAtAnyPace) {
    Box({0, -0.5f, 0}, {50, 1, 50});
    for (int i = 1; i <= 12; i++) Box({0, 0.125f * i, 0.25f * i}, {1.6f, 0.25f * i, 0.25f});
    Box({0, 1.5f, 6}, {4, 3, 5.75f});
    for (float pace : {0.02f, 0.065f, 0.13f, 0.15f, 0.2f, 0.26f, 0.4f}) {
        Walker({0, 0, -1});
        // About six metres at each pace, which ends on the platform near z 5. A pace of 0.4 is
        // longer than a step is deep, and on stairs of 45 degrees it has to rise by more than
        // `stepOffset` in an average move.
        Move(Push + Vector3{0, 0, pace}, static_cast<int>(6 / pace));
        EXPECT_GT(at->Position().y, 2.99f) << "by " << pace;
        walker->GetObject().Destroy();
        engine.Step(0.02f);
    }
}

/// A character that walks into a post on a step slides past it and up, even in short steps.
TEST_F(CharacterControllerTest, GoesThroughADoorwayAtAnyPace) {
    Box({0, -0.5f, 0}, {50, 1, 50});
    Box({0, 0.06f, 5}, {4, 0.12f, 10});
    // The posts leave a gap from -0.5 to 0.5. A character 0.6 wide fits through only with x
    // between -0.2 and 0.2, so one that starts at 0.35 meets a post with 0.15 of its width.
    for (float side : {-1.f, 1.f}) Box({side, 1.2f, 0.1f}, {1, 2.4f, 0.2f});
    for (float pace : {0.02f, 0.065f, 0.13f})
        for (float x = -0.35f; x < 0.4f; x += 0.05f)
            for (float drift : {-0.25f, 0.f, 0.25f}) {
                Walker({x, 0, -0.6f});
                Move(Push + Vector3{drift * pace, 0, pace}, static_cast<int>(3 / pace));
                // The posts end at z 0.2, so at 0.5 the whole capsule is past them.
                EXPECT_GT(at->Position().z, 0.5f) << "from " << x << " by " << pace << ", drifting " << drift;
                walker->GetObject().Destroy();
                engine.Step(0.02f);
            }
}

TEST_F(CharacterControllerTest, WalksOverHillsAtItsPace) {
    std::vector<float> heights;
    for (int row = 0; row < 41; row++)
        for (int column = 0; column < 41; column++)
            heights.push_back(std::sin(row * 0.7f) * std::cos(column * 0.5f) * 0.4f);
    SceneObject& ground = engine.scenes.Create("Ground");
    ground.Layer(Layers::ByName("Ground"));
    ground.Add<TerrainCollider>().Heights(heights, 41, {40, 40});
    Walker({-15, 2, -14});
    Move({0, -4, 0});
    for (int i = 0; i < 300; i++) {
        Vector3 before = at->Position();
        ASSERT_EQ(Move(Push + Vector3{0.08f, 0, 0.06f}), CollisionFlags::Below) << i;
        Vector3 way = at->Position() - before;
        ASSERT_NEAR(std::hypot(way.x, way.z), 0.1f, 0.02f) << i;
        RaycastHit hit;
        // The ray starts above the head and runs down through the character, so the mask lets it
        // see only the ground.
        ASSERT_TRUE(
            engine.physics.Raycast(at->Position() + Vector3{0, 5, 0}, {0, -1, 0}, hit, 9, Layers::Mask({"Ground"})));
        // The round end touches a slope beside its lowest point, so the feet hang slightly above
        // the ground, by about 0.012 where it rises 0.28 per metre.
        ASSERT_NEAR(at->Position().y, hit.point.y, 0.03f) << i;
    }
}

TEST_F(CharacterControllerTest, RidesOnAMovingTrain) {
    SceneObject& train = engine.scenes.Create("Train");
    Box({0, 0.5f, 0}, {3, 1, 10}, {}, &train);
    Box({0, 2, 5}, {3, 2, 0.2f}, {}, &train);
    Walker({0, 1, 0});
    Move(Push);
    at->Parent(&train.GetTransform());
    for (int i = 0; i < 300; i++) {
        engine.Step(0.02f);
        train.GetTransform().Place({i * 0.05f, 0, i * 0.2f}, Quaternion::Euler(0, i * 0.3f, 0));
        ASSERT_EQ(Move(Push), CollisionFlags::Below) << i;
        ASSERT_LT(Distance(at->LocalPosition(), {0, 1, 0}), 0.01f) << i;
    }
    // Walking forward in the carriage stops at its wall.
    for (int i = 0; i < 100; i++) {
        train.GetTransform().Position(train.GetTransform().Position() + train.GetTransform().Forward() * 0.2f);
        Move(Push + train.GetTransform().Forward() * 0.07f);
    }
    // 100 moves of 0.07 would lead 7 metres ahead, but the wall's face is at 5 - 0.1 = 4.9, less
    // the radius of 0.3.
    EXPECT_NEAR(at->LocalPosition().z, 4.6f, 0.01f);
}

TEST_F(CharacterControllerTest, AcceptsTeleportsAndMovesOutOfWalls) {
    Box({0, -0.5f, 0}, {50, 1, 50});
    Box({5, 1, 0}, {1, 2, 10});
    Walker({});
    at->Position({5.6f, 0, 0}); // slightly inside the wall
    EXPECT_TRUE(Has(Move(Push), CollisionFlags::Below));
    // Its axis was 0.1 behind the face at 5.5. The move takes it out through that near side, to
    // 5.5 + 0.3.
    EXPECT_NEAR(at->Position().x, 5.8f, 5e-3f);
    at->Position({-20, 0, 3});
    Move(Push);
    EXPECT_LT(Distance(at->Position(), {-20, 0, 3}), 5e-3f);

    // A door that swings into the character pushes it aside.
    SceneObject& hinge = engine.scenes.Create("Hinge");
    hinge.GetTransform().Position({-20, 0, 2});
    Box({-19.4f, 1, 2}, {1.2f, 2, 0.1f}, {}, &hinge);
    at->Position({-19.3f, 0, 2.5f});
    for (int i = 0; i < 30; i++) {
        hinge.GetTransform().Rotation(Quaternion::Euler(0, -i * 3.f, 0));
        Move(Push);
    }
    EXPECT_LT(at->Position().x, -20.2f);
    EXPECT_NEAR(at->Position().y, 0, 5e-3f);
}

TEST_F(CharacterControllerTest, AnEnemyCannotPushItThroughAWall) {
    Box({0, -0.5f, 0}, {50, 1, 50});
    Box({0.4f, 1, 0}, {0.1f, 2, 10});
    Transform& enemy = Enemy({});
    Walker({});
    for (float x = -0.7f; x < 0; x += 0.05f) {
        enemy.Position({x, 0, 0});
        Move(Push);
        // The enemy overlaps the character from x -0.6 on. The wall's face at 0.35 lets it give
        // way only to 0.05, and the range ends just past that.
        ASSERT_NEAR(at->Position().x, 0.025f, 0.03f) << "with the enemy at " << x;
    }
    EXPECT_GT(at->Position().x, 0.03f) << "the enemy does not push the character";
    Move(Push + Vector3{0, 0, 0.07f}, 20);
    EXPECT_GT(at->Position().z, 1) << "the character cannot walk away along the wall";
}

/// The enemies overlap the character from three sides, and do not move.
TEST_F(CharacterControllerTest, ACrowdOfEnemiesCannotHoldIt) {
    Box({0, -0.5f, 0}, {50, 1, 50});
    // Each enemy overlaps the character by 0.6 - 0.4 = 0.2. Neighbours stand 0.69 apart, so it
    // cannot leave without passing through them.
    for (float side : {0.f, 120.f, 240.f}) Enemy(Quaternion::Euler(0, side, 0) * Vector3{0, 0, 0.4f});
    for (float way = 0; way < 360; way += 30) {
        Walker({});
        Move(Push + Quaternion::Euler(0, way, 0) * Vector3{0, 0, 0.07f}, 30);
        EXPECT_GT(at->Position().Magnitude(), 1) << "at " << way << " degrees";
        walker->GetObject().Destroy();
        engine.Step(0.02f);
    }
}

/// A character that climbs only a little in a long step comes very close to the slope.
TEST_F(CharacterControllerTest, WalksAlongASlopeWithoutFallingThroughIt) {
    SceneObject& slope = engine.scenes.Create("Slope");
    slope.Add<MeshCollider>().Triangles({{0, 0, -9}, {0, 0, 9}, {9, 5.7f, -9}, {0, 0, 9}, {9, 5.7f, 9}, {9, 5.7f, -9}});
    for (float way = 0; way < 15; way += 0.1f) {
        Walker({3, 2, 0});
        Move(Push);
        for (float step : {0.133f, 0.25f, 0.4f, 1.333f}) // at 30, 16, 10 and 3 frames a second
            Move(Push + Quaternion::Euler(0, way, 0) * Vector3{0, 0, step});
        // The surface is at 3 * 5.7 / 9 = 1.9 where the character starts, and each way leads level
        // or uphill. A height below 1.8 means that it fell through.
        EXPECT_GT(at->Position().y, 1.8f) << "at " << way << " degrees";
        walker->GetObject().Destroy();
        engine.Step(0.02f);
    }
}

TEST_F(CharacterControllerTest, IsSolidForRays) {
    Walker({0, 0, 5});
    RaycastHit hit;
    ASSERT_TRUE(engine.physics.Raycast({0, 1, 0}, {0, 0, 1}, hit));
    EXPECT_EQ(hit.collider, walker);
    EXPECT_NEAR(hit.distance, 4.7f, 1e-3f);
    Move({0, 0, 1});
    ASSERT_TRUE(engine.physics.Raycast({0, 1, 0}, {0, 0, 1}, hit));
    EXPECT_NEAR(hit.distance, 5.7f, 1e-3f);
}

TEST_F(CharacterControllerTest, NeverEndsInsideObstacles) {
    Box({0, -0.5f, 0}, {50, 1, 50});
    uint32_t random = 1;
    auto next = [&](float from, float to) {
        // Unsigned arithmetic wraps, and the upper 24 bits divided by 2^24 give a fraction from 0
        // up to 1. The fixed seed repeats the same numbers in each run.
        return from + (to - from) * ((random = random * 1664525 + 1013904223) >> 8) / float(1 << 24);
    };
    for (int i = 0; i < 60; i++)
        Box({next(-6, 6), next(0, 1), next(-6, 6)}, {next(0.2f, 2), next(0.2f, 2), next(0.2f, 2)},
            {next(0, 40), next(0, 360), next(0, 40)});
    Walker({0, 4, 0});
    Vector3 way;
    for (int i = 0; i < 3000; i++) {
        if (i % 40 == 0) way = Quaternion::Euler(0, next(0, 360), 0) * Vector3{0, 0, 0.08f};
        if (Distance(at->Position(), {}) > 8) way = at->Position() * -0.01f;
        Move(i % 100 < 10 ? way + Vector3{0, 0.08f, 0} : way + Vector3{0, -0.2f, 0});
        std::array<Collider*, 4> found;
        Vector3 center = at->Position() + Vector3{0, 0.9f, 0};
        // Three spheres along the axis stand for the capsule, whose round ends have their centres
        // 0.9 - 0.3 = 0.6 from the middle. They are 0.02 thinner, which leaves room for tiny
        // overlaps.
        for (float y : {-0.6f, 0.f, 0.6f})
            ASSERT_LE(engine.physics.OverlapSphere(center + Vector3{0, y, 0}, 0.28f, found), 1) << i; // only itself
        ASSERT_GT(at->Position().y, -0.02f) << i;
    }
}

} // namespace
