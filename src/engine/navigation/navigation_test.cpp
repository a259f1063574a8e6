/*
 * Tests the mesh, its paths and its agents in small worlds made of boxes, with y 0 as the usual
 * ground. Most tests place boxes, add a surface that covers them and wait for the mesh. They then
 * ask the navigation directly or let frames pass while agents walk. `Finish` gives a mesh that
 * fits the world at once, while `Frames` also shows how updates arrive during play. The last test
 * runs one scene twice and compares the results.
 */
#include "engine/engine.h"
#include "engine/navigation/nav_mesh_agent.h"
#include "engine/navigation/nav_mesh_surface.h"
#include "engine/physics/collider.h"

#include <gtest/gtest.h>

namespace {

struct NavigationTest : testing::Test {
    Engine engine;
    Navigation& navigation = engine.navigation;

    // `at` is the centre of the box, so a box of height 1 at y −0.5 has its top at 0.
    SceneObject& Box(const Vector3& at, const Vector3& size, const Vector3& turn = {}) {
        SceneObject& object = engine.scenes.Create("Box");
        object.GetTransform().Place(at, Quaternion::Euler(turn));
        object.Add<BoxCollider>().Size(size);
        return object;
    }
    NavMeshSurface& Surface() {
        NavMeshSurface& surface = engine.scenes.Create("Location").Add<NavMeshSurface>();
        // Without this, the mesh would not be ready for queries that follow directly.
        navigation.Finish();
        return surface;
    }
    NavMeshAgent& Agent(const Vector3& at) {
        SceneObject& object = engine.scenes.Create("Agent");
        object.GetTransform().Position(at);
        return object.Add<NavMeshAgent>();
    }
    // Asks twice, through the navigation and through a temporary agent, and expects both to agree.
    // If `CalculatePath` fails, the status stays `Invalid`, so its result needs no check of its
    // own.
    NavMeshPathStatus PathTo(const Vector3& from, const Vector3& to, int areas = -1) {
        navigation.Finish();
        NavMeshPath path;
        navigation.CalculatePath(from, to, path, areas);
        NavMeshAgent& agent = Agent(from);
        agent.AreaMask(areas);
        EXPECT_EQ(agent.CanReach(to), path.status == NavMeshPathStatus::Complete);
        // Otherwise the agent would stay in the world and could push those that the test moves.
        agent.GetObject().Destroy();
        return path.status;
    }
    void Frames(int count) {
        while (count--) engine.Step(1 / 30.f);
    }
};

TEST_F(NavigationTest, PointsAreFoundOnTheMesh) {
    // The sevens are marks: if they are still there after a failed search, `hit` was not changed.
    // This first search fails because there is no mesh yet.
    NavMeshHit hit{{7, 7, 7}, 7};
    EXPECT_FALSE(navigation.SamplePosition({}, hit, 100));
    Box({0, -0.5f, 0}, {20, 1, 20});
    Box({5, 1.5f, 0}, {4, 3, 4}, {0, 30, 0}); // a house without a door: the inside cannot be reached
    Surface();
    // The point at height 0.6 is just beyond its limit of 0.5. The ground ends at x −10, and the
    // mesh ends earlier by about the radius of a walker, near −9.6. In the house, the outer walls
    // are 2 m from the centre and the roof is 3 m up, so 1.5 m reaches no mesh.
    struct {
        Vector3 point;
        float distance;
        bool found;
        Vector3 position;
    } cases[] = {
        {{1, 0.2f, 1}, 0.5f, true, {1, 0, 1}}, {{1, 0.6f, 1}, 0.5f, false, {}},
        {{-30, 0, 0}, 5, false, {}},           {{-30, 0, 0}, std::numeric_limits<float>::max(), true, {-9.6f, 0, 0}},
        {{5, 0, 0}, 1.5f, false, {}},          {{5, 3, 0}, 0.5f, true, {5, 3, 0}}, // on its roof
    };
    for (auto& c : cases) {
        hit = {{7, 7, 7}, 7};
        ASSERT_EQ(navigation.SamplePosition(c.point, hit, c.distance), c.found) << c.point.x;
        if (c.found)
            EXPECT_LT(Distance(hit.position, c.position), 0.15f)
                << hit.position.x << " " << hit.position.y << " " << hit.position.z;
        else EXPECT_EQ(hit.distance, 7);
    }
    ASSERT_TRUE(navigation.FindClosestEdge({-8, 0, 3}, hit));
    // From x −8 to the edge of the mesh near −9.6.
    EXPECT_NEAR(hit.distance, 1.6f, 0.2f);
    // The edge search looks for a starting place within 1 m, and this point is 20 m from the
    // ground.
    EXPECT_FALSE(navigation.FindClosestEdge({-30, 0, 0}, hit));
}

/// Pools keep their unused objects far below the ground.
TEST_F(NavigationTest, ObjectsFarBelowDoNotBlockTheGround) {
    Box({0, -0.5f, 0}, {20, 1, 20});
    Surface();
    // Both boxes are added after the mesh was built and lie right below the straight way between
    // the two points. They would block it if height were ignored.
    Box({0, -5000, 0}, Vector3::One());
    Box({3, -5000, 3}, Vector3::One()).Add<NavMeshObstacle>();
    EXPECT_EQ(PathTo({-5, 0, -5}, {5, 0, 5}), NavMeshPathStatus::Complete);
}

TEST_F(NavigationTest, PathsGoRoundWallsAndAcrossSlopes) {
    Box({0, -0.5f, 0}, {40, 1, 20});
    Box({0, 1, -2}, {0.2f, 2, 16}); // leaves a way around at z 6 to 10
    Box({15, 2, 0}, {6, 0.2f, 6});  // a platform
    // The top of this ramp rises from about y 0 at x 7.5 to about 2.08 at x 12, where the platform
    // begins at 2.1. Its 24.5 degrees are well below `Walker::Slope`.
    Box({9.8f, 0.95f, 0}, {5, 0.2f, 3}, {0, 0, 24.5f});
    Box({-15, 2, 0}, {6, 0.2f, 6}); // a platform without a ramp
    Surface();
    NavMeshPath path;
    ASSERT_TRUE(navigation.CalculatePath({-5, 0, 0}, {5, 0, 0}, path));
    EXPECT_EQ(path.status, NavMeshPathStatus::Complete);
    // The wall ends at z 6, and a walker keeps 0.3 m away from it. The path therefore has two
    // equal legs, each 5 m along x and 6.3 m along z, about 16.1 m together.
    EXPECT_NEAR(path.Length(), 2 * std::hypot(5, 6.3f), 0.5f);
    EXPECT_LT(Distance(path.corners.back(), {5, 0, 0}), 0.1f);
    EXPECT_EQ(PathTo({5, 0, 0}, {15, 2.1f, 0}), NavMeshPathStatus::Complete);
    EXPECT_EQ(PathTo({-5, 0, 0}, {-15, 2.1f, 0}), NavMeshPathStatus::Partial);
    // A target off the mesh still gives a partial path, but a start off the mesh gives none.
    EXPECT_EQ(PathTo({-5, 0, 0}, {-5, 0, 30}), NavMeshPathStatus::Partial);
    EXPECT_EQ(PathTo({-5, 0, 30}, {-5, 0, 0}), NavMeshPathStatus::Invalid);
}

TEST_F(NavigationTest, AMovingDoorBlocksTheWay) {
    Box({0, -0.5f, 0}, {20, 1, 20});
    Box({-5.55f, 1, 0}, {8.9f, 2, 0.2f});
    Box({5.55f, 1, 0}, {8.9f, 2, 0.2f}); // leaves a gap of 2.2 m at x −1.1 to 1.1
    // The hinge stands at the left end of the gap and the leaf is its child, 1.1 m to the side.
    // Turning the hinge swings the leaf round its edge, like a real door.
    SceneObject& hinge = engine.scenes.Create("Hinge");
    hinge.GetTransform().Position({-1.1f, 0, 0});
    SceneObject& leaf = hinge.AddChild("Leaf");
    leaf.GetTransform().LocalPosition({1.1f, 1, 0});
    leaf.Add<BoxCollider>().Size({2.2f, 2, 0.1f});
    leaf.Add<NavMeshObstacle>();
    Surface();
    auto& agent = Agent({0, 0, -5});
    ASSERT_TRUE(agent.Destination({0, 0, 5}));
    EXPECT_EQ(PathTo({0, 0, -5}, {0, 0, 5}), NavMeshPathStatus::Partial);
    Frames(120);
    // The agent followed its partial path and stopped in front of the closed door.
    EXPECT_LT(agent.GetTransform().Position().z, -0.3f);

    int opened = 0;
    for (int degrees = 0; degrees <= 90; degrees += 5) {
        hinge.GetTransform().Rotation(Quaternion::Euler(0, static_cast<float>(degrees), 0));
        // Keeps the first angle at which the way is free; later ones do not replace it.
        if (PathTo({0, 0, -5}, {0, 0, 5}) == NavMeshPathStatus::Complete && !opened) opened = degrees;
    }
    // At 15 degrees the tip of the leaf is 2 × 2.2 × sin 7.5°, about 0.57 m, from the end of the
    // wall. That is less than the 0.6 m that a walker of radius 0.3 needs.
    EXPECT_GT(opened, 15);
    EXPECT_LT(opened, 80);
    agent.Destination({0, 0, 5});
    Frames(150);
    EXPECT_LT(Distance(agent.GetTransform().Position(), {0, 0, 5}), 0.1f);
    hinge.GetTransform().Rotation({});
    EXPECT_EQ(PathTo({0, 0, -5}, {0, 0, 5}), NavMeshPathStatus::Partial);
    leaf.SetActive(false);
    EXPECT_EQ(PathTo({0, 0, -5}, {0, 0, 5}), NavMeshPathStatus::Complete);
}

TEST_F(NavigationTest, MasksLimitPathsToTheirAreas) {
    EXPECT_EQ(Navigation::AreaByName("Walkable"), 0);
    EXPECT_EQ(Navigation::AreaByName("Zone25") - Navigation::AreaByName("Zone1"), 24);
    EXPECT_EQ(Navigation::AreaByName("Zone26"), -1);
    EXPECT_EQ(Navigation::AreaByName("Zones"), -1);
    Box({0, -0.5f, 0}, {40, 1, 20});
    Surface();
    int zone = Navigation::AreaByName("Zone3");
    SceneObject& baker = engine.scenes.Create("Baker");
    baker.GetTransform().Position({10, 0, 0});
    // The object is switched off while its surface is set up, so the surface starts with its final
    // size and area.
    baker.SetActive(false);
    auto& surface = baker.Add<NavMeshSurface>();
    // With its centre at x 10, the box reaches from x 6 to 14.
    JsonReader("test").Read(Json::Parse(R"({"size": [8, 4, 8]})"), surface);
    surface.DefaultArea(zone);
    baker.SetActive(true);
    navigation.Finish();
    NavMeshHit hit;
    EXPECT_TRUE(navigation.SamplePosition({10, 0, 0}, hit, 0.5f, 1 << zone));
    EXPECT_FALSE(navigation.SamplePosition({0, 0, 0}, hit, 0.5f, 1 << zone));
    // Mask 1 has just the bit of area 0, and the ground here now belongs to the zone.
    EXPECT_FALSE(navigation.SamplePosition({10, 0, 0}, hit, 0.5f, 1));
    EXPECT_EQ(PathTo({0, 0, 0}, {10, 0, 0}), NavMeshPathStatus::Complete);
    EXPECT_EQ(PathTo({0, 0, 0}, {10, 0, 0}, 1), NavMeshPathStatus::Partial);
    for (int area = 0; area < 30; area++) // more masks than a polygon has bits
        EXPECT_EQ(navigation.SamplePosition({10, 0, 0}, hit, 0.5f, 1 << area), area == zone) << area;
    auto& agent = Agent({10, 0, 0});
    agent.AreaMask(1 << zone);
    agent.Destination({0, 0, 0});
    Frames(60);
    // The agent may not leave its zone, so it stops at the border at x 6, on the side nearest to
    // its target.
    EXPECT_NEAR(agent.GetTransform().Position().x, 6, 0.3f);
}

TEST_F(NavigationTest, AgentsWalkAndTurn) {
    Box({0, -0.5f, 0}, {20, 1, 20});
    auto& agent = Agent({0, 0.8f, -5});
    EXPECT_FALSE(agent.IsOnNavMesh());
    EXPECT_FALSE(agent.Destination({0, 0, 5}));
    Surface();
    // An agent gets its place on the mesh in an update, so one frame has to pass.
    Frames(1);
    EXPECT_TRUE(agent.IsOnNavMesh());
    Transform& transform = agent.GetTransform();
    EXPECT_LT(Distance(transform.Position(), {0, 0, -5}), 0.01f); // on the ground, 0.8 m lower
    transform.Rotation(Quaternion::Euler(0, 90, 0));
    Frames(1);
    EXPECT_NEAR(transform.EulerAngles().y, 90, 0.01f); // an agent without a path does not turn
    agent.speed = 2;
    ASSERT_TRUE(agent.Destination({0, 0, 5}));
    EXPECT_NEAR(agent.RemainingDistance(), 10, 0.1f);
    // 30 frames are one second. At speed 2 the agent gets from z −5 to −3, and 8 of the 10 metres
    // are left.
    Frames(30);
    EXPECT_NEAR(transform.Position().z, -3, 0.05f);
    EXPECT_NEAR(agent.RemainingDistance(), 8, 0.1f);
    EXPECT_NEAR(DeltaAngle(transform.EulerAngles().y, 0), 0, 1);

    agent.Move({1, 0, 0});
    // No frame has passed: `Move` works at once.
    EXPECT_NEAR(transform.Position().x, 1, 0.01f);
    EXPECT_TRUE(agent.Warp({-5, 0, 5}));
    // The agent keeps its destination when it is warped, and the new place is 5 m from it.
    EXPECT_NEAR(agent.RemainingDistance(), 5, 0.1f);
    // Three seconds at speed 2 are enough for 6 m, more than the 5 m that are left.
    Frames(90);
    EXPECT_FALSE(agent.HasPath());
    EXPECT_EQ(agent.RemainingDistance(), 0);
    EXPECT_LT(Distance(transform.Position(), {0, 0, 5}), 0.05f);

    transform.Position({3, 0, 3}); // moved by other code
    Frames(1);
    EXPECT_LT(Distance(transform.Position(), {3, 0, 3}), 0.05f);
    EXPECT_FALSE(agent.Warp({100, 0, 0}));
    EXPECT_FALSE(agent.IsOnNavMesh());
    // The warp fails to find the mesh, but the agent is still put at the given place.
    EXPECT_EQ(transform.Position(), (Vector3{100, 0, 0}));
    // The underside is at 1.6 m, less than `Walker::Height`, and the top is at 1.8 m.
    SceneObject& slab = Box({-6, 1.7f, -6}, {3, 0.2f, 3}); // too low to stand below
    Frames(20);
    EXPECT_TRUE(agent.Warp({-6, 0, -6}));
    EXPECT_NEAR(transform.Position().y, 0, 0.01f) << "the agent is on the roof";
    EXPECT_TRUE(agent.Warp({-6, 1.8f, -6}));
    // The agent stands on the slab now, so the rebuilt mesh has to let it down to the ground.
    slab.Destroy();
    Frames(20);
    EXPECT_NEAR(transform.Position().y, 0, 0.01f) << "the agent stands on air";
    agent.Warp({});
    agent.Enabled(false);
    EXPECT_FALSE(agent.IsOnNavMesh());
    EXPECT_FALSE(agent.Destination({0, 0, 5}));
}

TEST_F(NavigationTest, TheNearestPlaceIsFoundInACrowdedLocation) {
    Box({0, -0.5f, -25}, {64, 1, 14}); // the ground around a pit
    Box({0, -0.5f, 18}, {64, 1, 28});
    Box({-23, -0.5f, -7}, {18, 1, 22});
    Box({23, -0.5f, -7}, {18, 1, 22});
    // More than a thousand posts cut the mesh into many small polygons, so the search has a lot to
    // look through. The gaps of 1.5 m between them are wide enough for a walker.
    for (float x = -31; x < 32; x += 1.8f)
        for (float z = -31; z < 32; z += 1.8f) Box({x, 1, z}, {0.3f, 2, 0.3f});
    Surface();
    NavMeshHit hit;
    ASSERT_TRUE(Agent({0, 0, -20}).SampleReachable({0, 0, -5}, hit, 50)); // above the pit
    // The pit reaches from z −18 to 4 and from x −14 to 14. From z −5 the nearest edge is the one
    // at z 4, 9 m away, on the far side from the agent.
    EXPECT_NEAR(hit.distance, 9, 0.5f);
}

TEST_F(NavigationTest, APathLeadsThroughALongMaze) {
    Box({0, -0.5f, 0}, {64, 1, 64});
    // Odd walls leave 2 m open at x −32 to −30, even ones at 30 to 32. The path has to cross the
    // whole width between one wall and the next, which makes it about 1800 m long. For negative
    // odd numbers `wall % 2` is −1, which counts as true too.
    for (int wall = -15; wall <= 15; wall++)
        Box({wall % 2 ? 1.f : -1.f, 1, static_cast<float>(wall) * 2}, {62, 2, 0.2f}); // open at one end
    Surface();
    EXPECT_EQ(PathTo({0, 0, -31}, {0, 0, 31}), NavMeshPathStatus::Complete);
}

/// Even where tiles of the mesh meet, and the path has a bend of a few centimetres.
TEST_F(NavigationTest, AgentsStopShortOfTheirTarget) {
    Box({0, -0.5f, 0}, {40, 1, 40});
    Surface();
    // `NavTileSize` is 7.2 m, so all goals but the first have coordinates at or near multiples of
    // it.
    for (const Vector3& goal : {Vector3{3, 0, 3}, {0.2f, 0, 0}, {0.1f, 0, 7.2f}, {-7, 0, -7.2f}})
        for (float turn = 0; turn < 360; turn += 4) {
            // Starts 4 m from the goal, in 90 directions.
            auto& agent = Agent(goal + Quaternion::Euler(0, turn, 0) * Vector3{0, 0, 4});
            agent.stoppingDistance = 1.4f;
            agent.Destination(goal);
            Frames(40);
            // The agent should stop between 1.25 and 1.45 m from the goal, close to its stopping
            // distance of 1.4.
            EXPECT_NEAR(Distance(agent.GetTransform().Position(), goal), 1.35f, 0.1f) << goal.x << ", " << turn;
            agent.GetObject().Destroy();
        }
}

TEST_F(NavigationTest, TheMeshIsUpdatedWhenObstaclesMove) {
    Box({0, -0.5f, 0}, {20, 1, 20});
    NavMeshSurface& surface = Surface();
    auto& agent = Agent({0, 0, -5});
    // Lets frames pass instead of calling `Finish`, so this checks that the mesh follows changes
    // by itself within 20 frames.
    auto canPass = [&] {
        Frames(20);
        return agent.CanReach({0, 0, 5});
    };
    EXPECT_TRUE(canPass());
    // As wide as the ground, so there is no way round it.
    SceneObject& wall = Box({0, 1, 0}, {20, 2, 0.5f});
    EXPECT_FALSE(canPass()) << "a new wall does not block the way";
    // Behind the target at z 5, where it is not in the way.
    wall.GetTransform().Position({0, 1, 8});
    EXPECT_TRUE(canPass()) << "the way is still blocked after the wall was moved away";
    wall.GetTransform().Position({0, 1, 0});
    EXPECT_FALSE(canPass()) << "the wall does not block the way after it was moved back";
    wall.Get<BoxCollider>()->IsTrigger(true);
    EXPECT_TRUE(canPass()) << "a trigger blocks the way";
    wall.Get<BoxCollider>()->IsTrigger(false);
    EXPECT_FALSE(canPass());
    wall.Destroy();
    EXPECT_TRUE(canPass()) << "the way is still blocked after the wall collapsed";

    // A train blocks nobody until it stops.
    SceneObject& train = Box({-30, 1, 0}, {20, 2, 3});
    // The train moves in each frame. At x 0 it covers the full width of the ground, but the way
    // counts as free until it has stood still for a while.
    for (float x = -30; x <= 0; x += 1) {
        train.GetTransform().Position({x, 1, 0});
        Frames(1);
        EXPECT_TRUE(agent.CanReach({0, 0, 5})) << x;
    }
    EXPECT_FALSE(canPass());
    for (float x = 0; x <= 30; x += 1) {
        train.GetTransform().Position({x, 1, 0});
        Frames(1);
        // The mesh still has the train at its old place when it leaves, so the first 10 m are not
        // checked.
        EXPECT_TRUE(x < 10 || agent.CanReach({0, 0, 5})) << x;
    }
    EXPECT_TRUE(canPass());

    // Without a surface there is no mesh, even though the ground is still there.
    surface.GetObject().Destroy();
    Frames(2);
    EXPECT_FALSE(agent.IsOnNavMesh());
    EXPECT_EQ(PathTo({0, 0, -5}, {0, 0, 5}), NavMeshPathStatus::Invalid);
}

/// Sends twelve agents through one gap. Returns their positions and rotations.
std::vector<float> Crowd() {
    // Each call has an engine of its own, so two runs share no world.
    Engine engine;
    auto box = [&](const Vector3& at, const Vector3& size) {
        SceneObject& object = engine.scenes.Create("Box");
        object.GetTransform().Position(at);
        object.Add<BoxCollider>().Size(size);
    };
    box({0, -0.5f, 0}, {20, 1, 20});
    box({-5.5f, 1, 0}, {9, 2, 0.4f});
    box({5.5f, 1, 0}, {9, 2, 0.4f});
    engine.scenes.Create("Location").Add<NavMeshSurface>();
    engine.navigation.Finish();
    std::vector<NavMeshAgent*> agents;
    for (int i = 0; i < 12; i++) {
        SceneObject& object = engine.scenes.Create("Agent");
        // Three rows of four agents. `i / 4` is a whole number, so the rows start at z −4, −5 and
        // −6. The gap is 2 m wide, so they have to squeeze together.
        object.GetTransform().Position({(i % 4) * 1.5f - 2, 0, -4.f - i / 4});
        agents.push_back(&object.Add<NavMeshAgent>());
        agents.back()->Destination({(i % 4) * 1.5f - 2, 0, 4.f + i / 4});
    }
    for (int i = 0; i < 300; i++) engine.Step(1 / 30.f);
    std::vector<float> numbers;
    for (NavMeshAgent* agent : agents) {
        Vector3 p = agent->GetTransform().Position();
        // Four numbers for each agent, which is why the test below takes steps of 4.
        numbers.insert(numbers.end(), {p.x, p.y, p.z, agent->GetTransform().Rotation().y});
    }
    return numbers;
}

TEST(NavigationRepeats, EqualScenesGiveEqualResults) {
    auto numbers = Crowd();
    // Compares the floats exactly, so even a tiny difference in the order of updates or in the
    // timing of the mesh can show up here.
    EXPECT_EQ(numbers, Crowd());
    for (size_t a = 0; a < numbers.size(); a += 4) {
        EXPECT_GT(numbers[a + 2], 3.5f); // all are behind the gap
        for (size_t b = 0; b < a; b += 4)
            EXPECT_GT(std::hypot(numbers[a] - numbers[b], numbers[a + 2] - numbers[b + 2]), 0.7f);
    }
}

} // namespace
