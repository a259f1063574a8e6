/*
 * Tests the map's view on its template: which markers it shows, how its camera slides and stops,
 * and what a trip displays. Fake settings decide which locations exist, and the map reads them in
 * `Init`, so a test changes them before that. Camera movement is seen through the `Target` object,
 * and time passes in calls of `engine.Step`.
 */
#include "train/world_map_view.h"

#include "engine/engine.h"
#include "engine/log/log.h"
#include "engine/render/model.h"
#include "places/location_settings.h"

#include <gtest/gtest.h>

namespace {

/// Has a row for all locations except one.
struct Settings final : ILocationSettingsBase {
    ELocationType unknown{};
    LocationSettings any;
    const std::string& GetTitle(ELocationType) const override { return any.title; }
    const LocationSettings* TryGetSettings(ELocationType locationType) const override {
        return locationType == unknown ? nullptr : &any;
    }
    const LocationSettings& GetSettings(ELocationType) const override { return any; }
    const LocationResourceVo& GetResourceSettings(ELocationType, EObjectType) const override {
        throw std::logic_error("the map does not use these");
    }
};

struct WorldMapTest : testing::Test {
    // The members below are found through the engine and through one another, so their order
    // matters.
    Engine engine;
    Settings settings;
    SceneObject& object = engine.scenes.Instantiate("world/map");
    WorldMapView& map = *object.Get<WorldMapView>();
    Transform& target = object.Find("Target")->GetTransform();
};

TEST_F(WorldMapTest, ShowsOnlyPlacesThatExist) {
    settings.unknown = ELocationType::Station;
    map.Init(settings);
    ASSERT_EQ(map.Markers().size(), 6u);
    EXPECT_EQ(map.Markers()[1]->locationType, ELocationType::SheriffShelter);
    EXPECT_FALSE(object.Find("Station")->ActiveSelf());
    map.SetCurrentMarker(ELocationType::SheriffShelter);
    EXPECT_EQ(target.Position(), map.Markers()[1]->Position());
    map.SetCurrentMarker(ELocationType::Station); // has no marker, so the map shows the first one
    EXPECT_EQ(target.Position(), map.Markers()[0]->Position());

    LogCapture log;
    // The map keeps references to the markers, so a change after `Init` gives it two markers for
    // one location.
    map.Markers()[1]->locationType = ELocationType::FishermanVillage;
    map.SetCurrentMarker(ELocationType::FishermanVillage);
    EXPECT_TRUE(log.Has("[MapView] Marker for FishermanVillage already exists"));
}

TEST_F(WorldMapTest, TheMapSlidesOnAfterADragAndStopsAtItsBorder) {
    map.Init(settings);
    map.SetCurrentMarker(ELocationType::Station);
    float start = target.Position().x;
    // Dragging to the left pulls the map left, so the camera goes right, to a larger x.
    map.MoveCamera({-100, 0});
    float dragged = target.Position().x;
    EXPECT_GT(dragged, start);
    engine.Step(0.02f);
    EXPECT_GT(target.Position().x, dragged);
    map.MoveCamera({-1e6f, 1e6f});
    Vector3 corner = target.Position();
    // The same huge drag again must change nothing, as the target already stands at the bounds.
    map.MoveCamera({-1e6f, 1e6f});
    EXPECT_EQ(target.Position(), corner);
    // Clears the inertia left by the huge drags, which would otherwise move the target in the next
    // step.
    map.Disable();
    map.Enable();
    Vector3 place = target.Position();
    engine.Step(0.02f);
    EXPECT_EQ(target.Position(), place); // at rest
}

TEST_F(WorldMapTest, ATripShowsOnlyVisibleParts) {
    SceneObject &train = engine.scenes.Create("Carriage"), &driver = engine.scenes.Create("Driver");
    train.AddChild("Wall").Add<Model>();
    train.AddChild("Railing").Add<Model>().Enabled(false);
    map.ShowTrip({&train.GetTransform()}, driver.GetTransform(), ELocationType::Station);
    EXPECT_TRUE(object.Find("Ride/Train/Wall"));
    EXPECT_FALSE(object.Find("Ride/Train/Railing")) << "a hidden part is shown during the trip";
}

} // namespace
