// Locations in the whole program. Set PICTURES=folder to keep pictures of them.
#include "building/construction_destroy_effect.h"
#include "camera/world_picture.h"
#include "enemies/enemy_views.h"
#include "engine/display/display.h"
#include "engine/files/temporary_folder.h"
#include "engine/log/log.h"
#include "engine/scene/camera.h"
#include "items/game_object_factory.h"
#include "model/all_contexts.h"
#include "model/components/standard.h"
#include "model/records/object_type.h"
#include "model/systems/action_commands.h"
#include "model/tables/tables.h"
#include "places/location_service.h"
#include "places/location_settings.h"
#include "player/player_services.h"
#include "startup/looks.h"
#include "startup/program.h"
#include "train/location_providers.h"
#include "train/tunnel_trip.h"
#include "ui/menu/scene_loading_manager.h"
#include "world/camera_holders.h"

#include <gmock/gmock.h>

namespace {

// The members are destroyed in reverse order: the program ends before its folder is deleted, and
// the log is captured from before the program is built until after it is gone.
struct LocationTest : testing::Test {
    LogCapture log;
    TemporaryFolder folder;
    Program program{folder.Path()};
    Container* container = nullptr;

    // Must run before anything uses `container`, which stays null until the match is up.
    void Enter(const std::string& scene) {
        program.Start(scene);
        ASSERT_TRUE(PlayUntil([this] { return IsUp(); }));
        container = SceneContainer::Find(program.engine.scenes, SceneContexts::GAME_CONTEXT)->GetContainer().get();
        Play(10);
    }
    // A context with a container is not enough: the loading progress must also be gone from the
    // project's holder.
    bool IsUp() const {
        auto* game = SceneContainer::Find(program.engine.scenes, SceneContexts::GAME_CONTEXT);
        return game && game->GetContainer() && !program.Project().Resolve<ILoadingProgressHolder>().Value();
    }
    // Steps have a fixed length, so 30 frames are one second of game time on a machine of any
    // speed.
    void Play(int frames = 1) {
        while (frames-- > 0) program.engine.Step(1 / 30.f);
    }

    /// Runs frames until the condition holds. After 100 frames, waits 1 ms between frames, so that other threads can
    /// read and save locations.
    bool PlayUntil(const std::function<bool()>& holds) {
        // The condition is checked before each frame, so one that already holds costs no frame.
        // The limit of 3000 frames is 100 seconds of game time.
        for (int frame = 0; frame < 3000 && !holds(); frame++) {
            Play();
            if (frame > 100) std::this_thread::sleep_for(std::chrono::milliseconds(1));
        }
        // Asks once more, as the last frame may have fulfilled the condition.
        return holds();
    }

    void Picture(const std::string& name, const Vector3& from, const Vector3& to) {
        const char* wanted = std::getenv("PICTURES");
        // Ordinary runs stop here and load no art.
        if (!wanted) return;
        Art art(program.engine.resources);
        Daylight daylight(program.engine.resources);
        Display display(art, {.width = 960, .height = 540, .window = false});
        Transform& eye = container->Resolve<IPlayerCameraHolder>().GetCamera()->GetTransform();
        // The picture is taken through the player's own camera, so that camera is moved first.
        eye.Place(from, Quaternion::LookRotation(to - from));
        display.Draw(TakePicture(program.engine, art.palette, daylight));
        display.SavePng(std::filesystem::path(wanted) / (name + ".png"));
    }
};

/// All matching entities of the location, in the order of the scene.
std::vector<GameEntity*> All(GameContext& game, const Matcher<GameEntity>& kind) {
    // The result is a copy, so tests can change the entities while they go through it.
    std::vector<GameEntity*> all;
    for (GameEntity* entity : game.GetGroup(kind))
        if (!entity->isDestroyed()) all.push_back(entity);
    return all;
}

TEST_F(LocationTest, TheTestLocationHasAllItsObjects) {
    Enter("TestLocation");
    auto& game = container->Resolve<GameContext>();
    struct Case {
        const char* what;
        Matcher<GameEntity> kind;
        size_t count;
    };
    // The throttle is counted as the only usable entity of the location.
    for (auto& [what, kind, count] : std::initializer_list<Case>{{"doors", GameMatcher::Door(), 3},
                                                                 {"drop containers", GameMatcher::DropContainer(), 3},
                                                                 {"blockages", GameMatcher::Blockage(), 1},
                                                                 {"ladders", GameMatcher::Ladder(), 1},
                                                                 {"stations", GameMatcher::Station(), 3},
                                                                 {"chests", GameMatcher::Chest(), 1},
                                                                 {"throttles", GameMatcher::Usable(), 1}}) {
        auto found = All(game, kind);
        EXPECT_EQ(found.size(), count) << what;
        // An entity without a transform would have the right count but no object in the scene.
        for (GameEntity* entity : found) EXPECT_TRUE(entity->hasTransform()) << what;
    }
    EXPECT_EQ(log.Errors(), std::vector<std::string>());
    Picture("around", {-8, 9, -12}, {0, 0, 14});
    Picture("train", {-28, 5, -14}, {-40, 2, -6});
}

/// The clock goes on for an hour while it begins to rain.
TEST_F(LocationTest, APictureInTheRainShowsItsHour) {
    Enter("TestLocation");
    Art art(program.engine.resources);
    Daylight daylight(program.engine.resources);
    Water water;
    TakeLook(program, {.from = {0, 2, -9}, .to = {0, 1, 0}, .hour = 12, .rains = true}, art.palette, daylight, &water);
    // The tolerance is 0.05 of an hour, or three minutes on the game's clock.
    EXPECT_NEAR(program.engine.render.globals.Float("Hour"), 12, 0.05f);
}

TEST_F(LocationTest, EffectsAndEnemyModelsArePreloaded) {
    Enter("TestLocation");
    EXPECT_EQ(program.engine.scenes.FindAll<ConstructionDestroyEffectView>().size(), 16u);
    // Five models for each enemy type, so a new type raises the expected number by itself.
    EXPECT_EQ(program.engine.scenes.FindAll<ZombieModelView>().size(), 5 * AllOf<EEnemyType>().size());
}

TEST_F(LocationTest, APlayerWhoPullsTheThrottleRidesAlong) {
    Enter("TestLocation");
    auto& game = container->Resolve<GameContext>();
    GameEntity &player = *game.playerEntity(), &train = *game.locomotiveEntity();
    Transform& locomotive = *train.transform();
    // `start` is a copy, as `locomotive` refers to the transform that moves. `place` is in the
    // locomotive's own space.
    Vector3 start = locomotive.Position(), place{0, 1.25f, -3.3f}; // behind the levers
    container->Resolve<IPlayerRespawnPointService>().SetPlayerPosition(locomotive.TransformPoint(place));
    ActionExtensions::CreatePlayerLook(container->Resolve<ActionContext>(), Quaternion::Euler(25, 0, 0)); // at levers
    // One second for the new place and look to take effect before the player interacts.
    Play(30);
    container->Resolve<InputContext>().CreateEntity().isInteract(true);
    // Five seconds, in which the train must go more than 10 units along z.
    Play(150);
    EXPECT_GT(locomotive.Position().z, start.z + 10);
    // Measured in the locomotive's space, so the ride itself cancels out and only the player's
    // drift counts.
    EXPECT_LT((locomotive.InverseTransformPoint(player.position()) - place).Magnitude(), 0.3f); // lags by one frame
    EXPECT_TRUE(train.isLocked());                                                              // nobody can fall off
    // The respawn point has to travel with the train, or it would now be more than 10 units
    // behind.
    EXPECT_LT((train.playerRespawnPoints().front() - player.position()).Magnitude(), 3);
}

/// Uses the test location instead of the village.
struct TravelTest : LocationTest {
    ILocationService* service = nullptr;
    TravelTest() {
        // The table must be replaced before `Enter` starts the scene. The village leads to the
        // test location, Home names a scene that does not exist, and the shelter has no row at
        // all, which gives two different ways to fail.
        ResourceSubstitute::ReplaceSubstitute<ILocationSceneBase>(Tables::FromJson<ILocationSceneBase>(Json::Parse(R"({
            "table": "LocationSceneBase", "startLocation": "TestLocation",
            "locationScenes": [["FishermanVillage", "TestLocation"], ["Station", "Station"], ["Home", "NoSuchScene"]] })")));
        Enter("TestLocation");
        service = &container->Resolve<ILocationService>();
    }
    // The substitute is shared by the whole process, so it would otherwise reach the tests that
    // follow.
    ~TravelTest() override { ResourceSubstitute::RemoveSubstitute<ILocationSceneBase>(); }

    std::vector<bool> arrived;
    void Travel(ELocationType to) {
        // This only begins the trip. The callback notes whether it succeeded, and the frames below
        // carry it out.
        service->LoadLocation(to, [this](bool hasArrived) { arrived.push_back(hasArrived); });
        EXPECT_TRUE(PlayUntil([this] { return service->IsLocationLoaded() && IsUp(); }));
        Play(10);
    }
};

TEST_F(TravelTest, AnImpossibleTripLeavesThePlayerInPlace) {
    Travel(ELocationType::SheriffShelter); // has no scene
    Travel(ELocationType::Home);           // its scene does not exist
    // Each failed trip logs one error.
    EXPECT_THAT(log.Errors(), testing::SizeIs(2));
    EXPECT_TRUE(program.engine.scenes.Find("TestLocation"));
    EXPECT_TRUE(service->IsLocationLoaded());

    // No callback is passed here, so this trip adds nothing to `arrived`.
    service->LoadLocation(ELocationType::Station);
    Play(3);
    Travel(ELocationType::FishermanVillage); // ignored, as the first trip is not over
    EXPECT_THAT(log.Errors(), testing::SizeIs(3));
    EXPECT_TRUE(program.engine.scenes.Find("Station"));
    // Three refusals: the shelter, Home, and the village while the trip to the station was under
    // way. The wait inside that last `Travel` let the station finish loading.
    EXPECT_EQ(arrived, std::vector({false, false, false}));
    Travel(ELocationType::FishermanVillage);
    EXPECT_TRUE(arrived.back());
}

TEST_F(TravelTest, ALocationIsFoundAsItWasLeft) {
    auto& game = container->Resolve<GameContext>();
    for (GameEntity* door : All(game, GameMatcher::Door())) {
        door->isLocked(false);
        // Only one door is opened, so the test notices if the doors swap their states.
        door->isOpened(door->index() == 2);
    }
    All(game, GameMatcher::Blockage()).front()->isInvisible(true); // as if the player had cleared it
    GameEntity& apple = container->Resolve<IGameObjectFactory>().Create(EObjectType::Apple);
    // The apple belongs to the location, so it should leave and come back with it.
    apple.AddOwner(game.locationEntity()->uid());
    apple.isLoot(true);
    apple.isInstantiate(true);
    apple.AddPosition({2, 0, 3});
    // The entity does not survive the trip, so only its uid can find the apple again.
    Uid uid = apple.uid();
    Play(5);

    Travel(ELocationType::Station);
    // Proves that the old objects are really gone. Otherwise the checks after the return could
    // pass on entities that were never saved and loaded.
    EXPECT_FALSE(program.engine.scenes.Find("TestLocation"));
    EXPECT_FALSE(game.GetEntityWithUid(uid));
    Travel(ELocationType::FishermanVillage);

    ASSERT_EQ(All(game, GameMatcher::Door()).size(), 3u);
    for (GameEntity* door : All(game, GameMatcher::Door())) {
        // The loaded entity must be tied to an object of the scene again, not just exist as data.
        EXPECT_TRUE(door->hasLink());
        EXPECT_FALSE(door->isLocked());
        EXPECT_EQ(door->isOpened(), door->index() == 2);
    }
    auto blockages = All(game, GameMatcher::Blockage());
    EXPECT_TRUE(blockages.size() == 1 && blockages[0]->isInvisible());
    // Still three: loading must not add saved containers to those that the scene brings along.
    EXPECT_EQ(All(game, GameMatcher::DropContainer()).size(), 3u);
    GameEntity* found = game.GetEntityWithUid(uid);
    ASSERT_TRUE(found && found->hasLink());
    EXPECT_EQ(found->position(), (Vector3{2, 0, 3}));
    EXPECT_EQ(log.Errors(), std::vector<std::string>());
}

TEST_F(LocationTest, ATrainCanReachTheNextLocationThroughATunnel) {
    // The substitute has to be there before the match creates its services. It can be removed
    // right after `Enter`.
    ResourceSubstitute::ReplaceSubstitute<ILocationService, LocationServiceWithTunnel>();
    // Adds the installer before the scene is linked, so that its bindings are there when the match
    // starts. The result is kept in a variable because the subscription ends with it.
    auto installing = program.engine.scenes.BeforeLinked([](Scene& scene) {
        for (SceneObject* root : scene.Roots())
            if (root->Name() == SceneContexts::GAME_CONTEXT) root->Add(*ComponentType::Find("TunnelInstaller"));
    });
    Enter("FishermanVillage");
    ResourceSubstitute::RemoveSubstitute<ILocationService>();
    auto& locations = container->Resolve<ILocationService>();
    auto& chunks = container->Resolve<IChunkLoader>();
    Transform& train = *container->Resolve<GameContext>().locomotiveEntity()->transform();

    // The provider says which two locations the tunnel joins, so it is set before the tunnel is
    // preloaded.
    chunks.SetLocationProvider(
        container->Resolve<ILocationProviderFactory>().Create(ELocationType::FishermanVillage, ELocationType::Station));
    locations.PreloadTransitionTunnel();
    Play(5);
    bool hasLeft = false;
    locations.LeaveLocation([&] { hasLeft = true; });
    ASSERT_TRUE(PlayUntil([&] { return hasLeft; }));
    // The tunnel lies at a height of 7000, far from the location's own objects.
    EXPECT_EQ(train.Position().y, 7000);
    // Tells the chunk loader about the jump, so that it loads chunks around the train's new place.
    chunks.UpdatePosition(train.Position());
    Play(30);
    Picture("tunnel", train.Position() + Vector3{-20, 6, 9}, train.Position() + Vector3{10, 2, 0});

    locations.LoadLocation(ELocationType::Station);
    ASSERT_TRUE(PlayUntil([&] { return locations.IsLocationLoaded(); }));
    // The train is back near the ground, and the arrival has removed the tunnel's provider.
    EXPECT_LT(train.Position().y, 10);
    EXPECT_FALSE(chunks.HasLocationProvider());
    EXPECT_EQ(log.Errors(), std::vector<std::string>());
}

} // namespace
