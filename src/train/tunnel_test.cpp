/*
 * Tests the trip through the tunnel, from the list of its chunks up to the system that drives it.
 * The first test works on tables read from JSON alone. The others share a fixture that installs
 * the tunnel's bindings in a test world and takes the chunk loader and the path service from the
 * same container, so land laid by the loader shows up in the path that the train follows. Loading
 * is spread over frames, which the tests run as needed. The last test calls the system by hand,
 * against a fake location service.
 */
#include "engine/log/log.h"
#include "model/environment.h"
#include "model/tables/tables.h"
#include "train/chunk_views.h"
#include "train/dolly_entity_extensions.h"
#include "train/location_providers.h"
#include "train/tunnel_trip.h"
#include "world/location_parts.h"
#include "world/world_harness.h"

#include <gmock/gmock.h>

using testing::ElementsAre;

namespace {

TEST(TunnelTables, ListTheChunksOfATrip) {
    auto tunnels =
        Tables::FromJson<ITransitionTunnelsDatabase>(Json::Parse(R"({ "table": "TransitionTunnelsDatabase", "tunnels": [
        ["FishermanVillage", "Station", "Default", "Default", [["Group1", 2]]], ["Station", "FishermanVillage", "Default", "Default", []]] })"));
    auto groups = Tables::FromJson<IChunkGroupsDatabase>(Json::Parse(R"({ "table": "ChunkGroupsDatabase",
        "groups": [["Group1", ["tunnel/forest", "tunnel/mountain"], "Default", "Default"]] })"));
    auto chunks = Tables::FromJson<ITransitionChunksDatabase>(
        Json::Parse(R"({ "table": "TransitionChunksDatabase", "transitionChunks": [["Default", "tunnel/meadow"]] })"));
    TransitionLocationProvider trip(ELocationType::FishermanVillage, ELocationType::Station, *tunnels, *groups,
                                    *chunks);
    auto look = [&](int from, int to) {
        std::string seen;
        for (int x = from; x <= to; x++) seen += trip.GetChunk({x, 0})->name[7]; // tunnel/Forest, Mountain, mEadow
        return seen;
    };
    EXPECT_EQ(look(-1, 3), "mmmmm") << "while the old location is there";
    EXPECT_EQ(trip.GetChunk({0, 1}), nullptr);
    trip.UnloadLocationCompleted();
    // The last position looked at was 3, so the tunnel proper starts at 4: meadow 4, forest 5,
    // mountain 6, meadow 7 between the loops, forest 8, mountain 9 and the closing meadow 10.
    EXPECT_EQ(trip.InTransitionChunkPosition(), 4);
    EXPECT_EQ(trip.GetChunk({5, 0})->name, "tunnel/forest");
    EXPECT_EQ(trip.GetChunk({6, 0})->name, "tunnel/mountain");
    EXPECT_EQ(trip.GetChunk({7, 0})->name, "tunnel/meadow") << "between two loops";
    EXPECT_EQ(trip.GetChunk({9, 0})->name, "tunnel/mountain");
    EXPECT_EQ(trip.GetChunk({10, 0})->name, "tunnel/meadow");
    EXPECT_EQ(trip.GetLastChunkPosition(), (ChunkPosition{10, 0}));
    EXPECT_EQ(trip.TransitionLength(), 200 * 8);
    // 1600 at a speed of 7 takes 228.57, cut to whole seconds.
    EXPECT_EQ(trip.GetTransitionTimeS(7), 228);
    EXPECT_THROW(tunnels->Get(ELocationType::Home, ELocationType::Station), TableError);
}

struct Lamp final : Component, ICollectableComponent {
    const std::type_info& ComponentType() const override { return typeid(Lamp); }
};
struct Lamps final : Component, IComponentCollection {
    size_t found = 0, foundInTheEnd = 0;
    const std::type_info& ComponentType() const override { return typeid(Lamp); }
    void Add(ICollectableComponent&) override { found++; }
    void OnInstantiateCompleted() override { foundInTheEnd = found; }
};

struct TunnelTest : testing::Test {
    // Members are built in this order and destroyed in reverse, so the log is captured before the
    // world exists and until it is gone.
    LogCapture log;
    WorldHarness game;
    IChunkLoader* chunks = nullptr;
    ITransitionLocomotivePathService* paths = nullptr;

    TunnelTest() {
        auto& installer = game.engine.scenes.Create("Tunnel").Add(*::ComponentType::Find("TunnelInstaller"));
        dynamic_cast<IInstaller&>(installer).InstallBindings(*game.container);
        chunks = &game.container->Resolve<IChunkLoader>();
        paths = &game.container->Resolve<ITransitionLocomotivePathService>();
    }
    void SetOut() {
        chunks->SetLocationProvider(game.container->Resolve<ILocationProviderFactory>().Create(
            ELocationType::FishermanVillage, ELocationType::Station));
    }
    GameEntity& Train(float position) {
        game.game.isLocomotive(true);
        GameEntity& train = *game.game.locomotiveEntity();
        train.AddUid(UidGenerator::Next());
        train.AddSpeed(7);
        train.AddDollyPath(paths->DollyPath());
        train.AddDollyPosition(position, PositionUnits::Distance);
        return train;
    }
    /// The train's x in the world.
    float Place(GameEntity& train) {
        return paths->DollyPath()->EvaluatePositionAtUnit(train.dollyPosition().Position, PositionUnits::Distance).x;
    }
};

TEST_F(TunnelTest, LandAppearsAndDisappearsAroundTheTrain) {
    SetOut();
    auto pathIs = [&](float from, float length) {
        // Chunks come and go over several frames, so the state is awaited rather than checked at
        // once. Three chunks of 200 joined together have four waypoints and a length of about 600.
        return game.Until([&] {
            auto& path = *paths->DollyPath();
            return path.Waypoints().size() == 4 && path.EvaluatePosition(0).x == from &&
                   std::abs(path.PathLength() - length) < 1;
        });
    };
    chunks->UpdatePosition({100, 7000, 100});
    ASSERT_TRUE(pathIs(-200, 600));
    // The path starts at -200, so a distance of 250 is x = 50.
    GameEntity& train = Train(250);
    ASSERT_NEAR(Place(train), 50, 0.1f);
    auto* here = chunks->GetChunkInstanceAtPosition({300, 7000, 100});
    ASSERT_TRUE(here);

    chunks->UpdatePosition({300, 7000, 100});
    // The path now starts at 0, so the distance must have dropped from 250 to 50 for the train to
    // stay at x = 50.
    ASSERT_TRUE(pathIs(0, 600)) << "no chunk was added ahead, or none dropped behind";
    EXPECT_NEAR(Place(train), 50, 0.1f);
    EXPECT_EQ(chunks->GetChunkInstanceAtPosition({300, 7000, 100}), here);
    chunks->UpdatePosition({100, 7000, 100});
    ASSERT_TRUE(pathIs(-200, 600)) << "after the train turned back";
    EXPECT_NEAR(Place(train), 50, 0.1f);
    EXPECT_THROW(paths->AddPath(here->GetMonoBehaviour<DollyPath>()), std::logic_error);

    // Walls stand at the edge of the land.
    auto walls = [](AsyncPrefabBehaviour& chunk) {
        std::vector<bool> up;
        for (auto* side : {"Walls/Up", "Walls/Right", "Walls/Down", "Walls/Left"})
            up.push_back(chunk.GetObject().Find(side)->ActiveSelf());
        return up;
    };
    EXPECT_THAT(walls(*here), ElementsAre(false, false, false, false));
    chunks->SetBlockChunks(true);
    // The land reaches from -200 to 400. The chunk at 300 is the last on the right, so just its
    // left side stays open, while the one at 100 has neighbours on both sides.
    EXPECT_THAT(walls(*here), ElementsAre(true, true, true, false));
    EXPECT_THAT(walls(*chunks->GetChunkInstanceAtPosition({100, 7000, 100})), ElementsAre(true, false, true, false));

    chunks->Clear();
    EXPECT_TRUE(game.Until([&] {
        return paths->DollyPath()->Waypoints().empty() && !game.engine.scenes.FindFirst<RootAsyncPrefabBehaviour>(true);
    }));
    EXPECT_EQ(log.Errors(), std::vector<std::string>());
}

TEST_F(TunnelTest, LargeTemplatesAreBuiltOverSeveralFrames) {
    auto& object = game.engine.scenes.Create("Large");
    auto& lamps = object.Add<Lamps>();
    auto& large = object.Add<RootAsyncPrefabBehaviour>();
    large.Give(*game.container);
    // A batch time of zero leaves room for one instance a frame, so the three positions take three
    // frames, and one more passes before the template counts as loaded.
    large.maxInstantiateBatchTime = 0;
    large.prefabs = {{{"tunnel/track"}, {{1, 0, 0}, {2, 0, 0}, {3, 0, 0}}, {Quaternion::Euler(0, 90, 0)}}};
    large.InstantiateAsync();
    for (size_t there : {1, 2, 3}) {
        EXPECT_FALSE(large.IsLoaded());
        game.Frames();
        EXPECT_EQ(object.Children().size(), there);
    }
    game.Frames();
    EXPECT_TRUE(large.IsLoaded());
    EXPECT_EQ(object.Children()[1]->GetTransform().LocalPosition(), (Vector3{2, 0, 0}));
    EXPECT_EQ(lamps.foundInTheEnd, 0u);

    for (int i = 0; i < 40; i++) object.AddChild("Part");
    Ref<RootAsyncPrefabBehaviour> alive(large);
    large.DestroyAsync();
    std::vector<size_t> left;
    // The 43 children, 3 instances and 40 parts, go 15 a frame: 28 remain, then 13, and the rest
    // vanish together with the object, which empties `alive`. The limit of 9 ends the loop if the
    // object is not destroyed.
    while (alive && left.size() < 9) {
        game.Frames();
        if (alive) left.push_back(object.Children().size());
    }
    EXPECT_THAT(left, ElementsAre(28, 13));
}

struct Exit final : Component, ITrainView {
    Ref<DollyCartPoint> LocomotivePoint() const override { return {}; }
    Ref<DollyPath> LocomotivePath() const override { return {}; }
    Ref<Transform> OutTransitionPoint() const override { return GetTransform(); }
};
struct ExitHolder final : ITrainViewHolder {
    Ref<ITrainView> exit;
    Ref<ITrainView> Value() const override { return exit; }
};
// Records what the system asks for. Leaving marks the location as unloaded at once but keeps the
// callback, so the test decides when the unloading is over. A requested load makes
// `IsLocationWaitLoad` true.
struct Locations final : ILocationService {
    bool isLoaded = true;
    int preloads = 0;
    std::function<void()> left;
    std::optional<ELocationType> loading;
    bool IsLocationWaitLoad() const override { return loading.has_value(); }
    bool IsLocationLoaded() const override { return isLoaded; }
    void PreloadTransitionTunnel() override { preloads++; }
    void LoadLocation(ELocationType type, std::function<void(bool)>) override { loading = type; }
    void LeaveLocation(std::function<void()> onCompleted) override {
        isLoaded = false;
        left = std::move(onCompleted);
    }
};

TEST_F(TunnelTest, ATripNeedsNoLoadingScreen) {
    ExitHolder view{};
    auto& exit = game.engine.scenes.Create("Exit");
    // The exit faces along z, so the 20 metres before it begin at z = 25. A train at 20 is too far
    // away, at 30 the trip is prepared, and at 46 the train is through.
    exit.GetTransform().Position({0, 0, 45});
    view.exit = exit.Add<Exit>();
    Locations locations;
    LocomotiveService locomotive(game.game, view);
    EngineTimeProvider time(game.engine.clock);
    auto& environment = game.contexts.environment();
    environment.isEnvironment(true);
    environment.environmentEntity()->AddLocationType(ELocationType::FishermanVillage);
    // `RunInTunnel` needs a train that is on the tunnel's path. No service moves it there in this
    // test, so it starts on it.
    GameEntity& train = Train(0);
    Transform& place = game.engine.scenes.Create("Train").GetTransform();
    train.AddTransform(place);
    // A throttle setting of 0 would end `Update` before it looks at the exit, so the lever has to
    // be on.
    GameEntity& lever = game.game.CreateEntity();
    lever.AddOwner(train.uid());
    lever.isUsable(true);
    lever.AddSpeed(1);
    LocomotiveThrottleTunnelUsableHandler handler(locations, *chunks);
    lever.AddUseHandle(&handler);
    TunnelTransitionLocomotiveSystem system(game.game, environment, locomotive, locations, view, time, *chunks, *paths,
                                            game.container->Resolve<ILocationProviderFactory>());
    auto runTo = [&](const Vector3& position) {
        place.Position(position);
        system.Execute();
    };

    runTo({0, 0, 20});
    EXPECT_FALSE(chunks->HasLocationProvider());
    runTo({0, 0, 30});
    // A second pass inside the 20 metres must not prepare the trip again, hence the single
    // preload.
    runTo({0, 0, 31});
    EXPECT_TRUE(chunks->HasLocationProvider());
    EXPECT_EQ(locations.preloads, 1);
    EXPECT_EQ(environment.toLocation(), ELocationType::Station);
    EXPECT_TRUE(locations.isLoaded);
    runTo({0, 0, 46});
    ASSERT_TRUE(locations.left);

    runTo({100, 7000, 100});
    locations.left();
    runTo({500, 7000, 100});
    EXPECT_EQ(environment.transitionTime().Seconds,
              static_cast<int>(chunks->GetTransitionTimeS(7) * chunks->GetElapsedPath({500, 7000, 100}) /
                               static_cast<float>(chunks->TransitionLength())));
    EXPECT_FALSE(locations.loading);
    runTo({1250, 7000, 100});
    EXPECT_EQ(locations.loading, ELocationType::Station);
}

} // namespace
