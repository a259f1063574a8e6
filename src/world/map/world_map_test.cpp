#include "world/map/world_map_view.h"

#include "engine/container/named_services.h"
#include "engine/display/display.h"
#include "engine/log/log.h"
#include "engine/render/world_picture.h"
#include "engine/scene/camera_rig.h"
#include "engine/signals/declare_signals.h"
#include "foundation/vzutils/loading/loading_progress.h"
#include "model/signals/windows.h"
#include "persistence/tables/presentation.h"
#include "persistence/tables/tables.h"
#include "world/location/location_settings.h"
#include "world/travel/map_graph.h"
#include "world/views/player_camera_holder.h"
#include "world/world_harness.h"

#include <gtest/gtest.h>

namespace {

struct Buttons final : IMapMarkerButtons {
    std::vector<Vector2> places{3};
    int Count() const override { return static_cast<int>(places.size()); }
    // `at` throws for an index beyond the list, so a system that ignored Count would fail the
    // tests.
    void SetAnchoredPosition(int index, const Vector2& position) override { places.at(index) = position; }
};
// Passes screen points on unchanged, so the places of the buttons can be compared with pixels.
struct Screen final : ICanvasHolder {
    Rect GetRect() const override { return {}; }
    Vector3 GetPositionFromScreenPosition(const Vector2&) const override { return {}; }
    bool ScreenPointToLocalPointInRectangle(const Vector2& point, Vector2& local) const override {
        local = point;
        return true;
    }
};

struct WorldMapTest : testing::Test {
    WorldHarness game{{GameSystemRow::UpdateMapMarkerSystem}};
    Buttons buttons;
    Screen screen;
    WorldMapView* map = nullptr;

    WorldMapTest() {
        Container& container = *game.container;
        container.BindInterfacesAndSelfTo<SignalBus>().AsSingle();
        // The holder fires these signals while it loads, and nobody listens here.
        DeclareSignals<SignalOpenWindow, SignalBackWindow>(container, {.id = EWindowLayer::Project, .subscriberNeeded = false});
        container.BindInterfacesTo<LoadingProgressHolder>().AsSingle();
        container.BindInterfacesAndSelfTo<PlayerCameraHolder>().AsSingle();
        container.Bind<IMapMarkerButtons>().FromInstance(buttons);
        container.Bind<ICanvasHolder>().FromInstance(screen);
        Tables::Bind<IResourceLinksDatabase>(container);
        Tables::Bind<ILocationSettingsBase>(container);
        Tables::Bind<IMapGraph>(container);
        BindServices(container, {"WorldMapHolder"});
        game.Frames();
        SceneObject& eye = game.engine.scenes.Create("Camera");
        auto& holder = container.Resolve<PlayerCameraHolder>();
        holder.SetCamera(eye.Add<Camera>());
        holder.SetBrain(eye.Add<CameraBrain>());

        auto& maps = container.Resolve<IWorldMapHolder>();
        int told = 0;
        // Both requests come before the map exists, so the second has to join the first. The sum
        // is 3 when both are answered; a single answer would give 1 or 2.
        for (int i : {1, 2}) maps.LoadImmediate([&, i](IWorldMapView& view) { told += i, map = &dynamic_cast<WorldMapView&>(view); });
        // The load takes two frames. It must end within the constructor, since the callbacks refer
        // to the local `told`.
        game.Frames(3);
        EXPECT_EQ(told, 3);
        EXPECT_EQ(maps.TryGetMap(), map);
    }
};

// A failed insert reveals two markers for one place, and comparing the sets reveals places without
// a marker as well as markers without a place.
TEST_F(WorldMapTest, HasAMarkerForEachPlaceOfTheRailway) {
    std::set<ELocationType> marked, places;
    for (WorldMapMarker* marker : map->Markers()) {
        EXPECT_TRUE(marker->UiIcon());
        EXPECT_TRUE(marked.insert(marker->LocationType()).second);
    }
    // Nodes of other kinds fail the cast and need no marker.
    for (auto& node : game.container->Resolve<IMapGraph>().Nodes())
        if (auto* location = dynamic_cast<const LocationNode*>(node.get())) places.insert(location->locationType);
    EXPECT_EQ(marked, places);
}

TEST_F(WorldMapTest, ShowsWhereThePlayerIsAndGlidesAfterADrag) {
    Transform& target = *game.engine.scenes.FindObject("Target", true)->Get<Transform>();
    map->SetCurrentMarker(ELocationType::Station);
    map->Enable();
    Vector3 station = target.Position();
    // Fixes the order of the markers too: the station is at index 1, which the test of the buttons
    // relies on.
    EXPECT_EQ(station.x, map->Markers()[1]->Position().x);

    // Dragging to the right pulls the map along, so the target goes left.
    map->MoveCamera({100, 0});
    float moved = target.Position().x;
    EXPECT_LT(moved, station.x);
    // No new drag comes in this frame, so any further movement is the glide.
    game.Frames(1, 1 / 30.f);
    EXPECT_LT(target.Position().x, moved);
    map->MoveCamera({1e6f, 1e6f}); // to the edge, not over it
    // Lets the glide run out, so that the next drag starts from rest at the edge.
    game.Frames(60);
    Vector3 edge = target.Position();
    // Another drag the same way must not move the target at all, hence the exact comparison.
    map->MoveCamera({100, 100});
    EXPECT_EQ(target.Position(), edge);
}

TEST_F(WorldMapTest, ButtonsLieOverTheMarkers) {
    GameEntity& player = game.game.CreateEntity();
    player.isPlayer(true);
    map->SetCurrentMarker(ELocationType::Station);
    map->Enable();
    auto& camera = game.container->Resolve<PlayerCameraHolder>();
    camera.Update();
    game.Frames();
    // The player is not looking at the map yet, so the system must not have touched the button.
    EXPECT_EQ(buttons.places[1], Vector2());
    player.isWorldMap(true);
    game.Frames();
    const ScreenInfo& size = game.engine.device.Screen();
    // The current marker belongs in the middle of the screen, give or take a pixel. Marker 0 lies
    // further left on the map, and its button must too.
    EXPECT_NEAR(buttons.places[1].x, static_cast<float>(size.width) / 2, 1);
    EXPECT_LT(buttons.places[0].x, buttons.places[1].x);

    // Saves a picture to look at, only if this variable names a folder. Nothing is checked here.
    if (const char* folder = std::getenv("PICTURES")) {
        Art art(game.engine.resources);
        Daylight daylight(game.engine.resources);
        Display display(art, {.width = 1280, .height = 720, .window = false});
        game.engine.render.sun.direction = {0.5f, -0.8f, 0.5f};
        map->WaterDepthTextureGrab()->SetTargetCamera(*camera.GetCamera());
        display.Draw(TakePicture(game.engine, art.palette, daylight));
        display.SavePng(std::filesystem::path(folder) / "map.png");
    }
}

} // namespace
