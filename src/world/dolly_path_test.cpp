/*
 * Builds paths from JSON and checks where positions on them end up in the world. The cases cover
 * all three units, loops, a single point, and a cart with a tail. Each expected place follows from
 * the lengths of the straight legs between the waypoints.
 */
#include "engine/engine.h"
#include "world/dolly_path.h"

#include <gtest/gtest.h>

namespace {

struct DollyPathTest : testing::Test {
    Engine engine;
    DollyPath& Path(const char* fields) {
        DollyPath& path = engine.scenes.Create("Track").Add<DollyPath>();
        JsonReader reader("path");
        Json json = Json::Parse(fields);
        // Reading through the field table also reaches private members such as `looped_`. What the
        // JSON leaves out keeps its default, so `{}` is a waypoint at the origin.
        for (auto& [name, value] : json.Entries()) reader.ReadMember(name, value, &path, DollyPath::Fields());
        return path;
    }
};

TEST_F(DollyPathTest, PositionsCanBeGivenInAllUnits) {
    DollyPath& path = Path(
        R"({"waypoints": [{"tangent": [0, 0, 5]}, {"position": [0, 0, 10], "tangent": [0, 0, 5]}, {"position": [30, 0, 10], "tangent": [5, 0, 0]}]})");
    path.GetTransform().Position({100, 0, 0});
    EXPECT_NEAR(path.PathLength(), 40, 1e-3f);
    // The legs are 10 and 30 long. Of the distance 25, 15 fall on the second leg, which gives x =
    // 100 + 15.
    EXPECT_LT(Distance(path.EvaluatePositionAtUnit(25, PositionUnits::Distance), {115, 0, 10}), 1e-2f);
    // A quarter of 40 is 10, the end of the first leg.
    EXPECT_LT(Distance(path.EvaluatePositionAtUnit(0.25f, PositionUnits::Normalized), {100, 0, 10}), 1e-2f);
    EXPECT_LT(Distance(path.EvaluatePosition(2.5f), {130, 0, 10}), 1e-3f); // the path ends there
    EXPECT_NEAR(path.FromPathNativeUnits(1.5f, PositionUnits::Distance), 25, 1e-2f);
    // On a waypoint its own tangent decides, and that of the last one points right.
    EXPECT_LT(Angle(path.EvaluateOrientation(2) * Vector3::Forward(), Vector3::Right()), 0.1f);
}

TEST_F(DollyPathTest, PathsCanBeLoopsOrSinglePoints) {
    DollyPath& round =
        Path(R"({"looped": true, "waypoints": [{}, {"position": [0, 0, 10]}, {"position": [10, 0, 10]}]})");
    EXPECT_LT(Distance(round.EvaluatePosition(2.5f), {5, 0, 5}), 1e-3f);
    // -0.5 wraps to 2.5, half way from the third point back to the first.
    EXPECT_LT(Distance(round.EvaluatePosition(-0.5f), {5, 0, 5}), 1e-3f);
    DollyPath& point = Path(R"({"waypoints": [{"position": [1, 2, 3]}]})");
    // The path has no length, so every distance leads to its only point.
    EXPECT_LT(Distance(point.EvaluatePositionAtUnit(7, PositionUnits::Distance), {1, 2, 3}), 1e-5f);
}

TEST_F(DollyPathTest, CarriagesFollowTheLocomotive) {
    DollyPath& path =
        Path(R"({"waypoints": [{"tangent": [0, 0, 1]}, {"position": [0, 0, 100], "tangent": [0, 0, 1]}]})");
    DollyCart& cart = engine.scenes.Create("Locomotive").Add<DollyCart>();
    DollyCartTail& tail = engine.scenes.Create("Carriage").Add<DollyCartTail>();
    tail.distance = 0.2f;
    // The path comes first: without one, `Position()` would store the number and move nothing.
    cart.Path(path);
    cart.AddTail(tail);
    cart.Position(0.5f);
    EXPECT_NEAR(cart.GetTransform().Position().z, 50, 1e-2f);
    // Cart and tail both use shares by default, so 0.5 - 0.2 = 0.3 of 100.
    EXPECT_NEAR(tail.GetTransform().Position().z, 30, 1e-2f);
    cart.Position(0.1f);
    EXPECT_NEAR(tail.GetTransform().Position().z, 0, 1e-2f); // not before the start of the path
}

} // namespace
