// Measures the longest frame of several actions in the village, without loading.
#include "building/constructions_service.h"
#include "engine/canvas/controls.h"
#include "engine/container/scene_containers.h"
#include "engine/container/substitutes.h"
#include "engine/files/temporary_folder.h"
#include "engine/log/log.h"
#include "engine/navigation/nav_mesh_surface.h"
#include "model/action.h"
#include "model/attribute.h"
#include "model/components/constructions_map.h"
#include "model/container_item.h"
#include "model/contexts.h"
#include "model/game.h"
#include "model/records/enemy_type.h"
#include "model/records/object_type.h"
#include "model/systems/uid_generator.h"
#include "model/tables/tables.h"
#include "places/location_settings.h"
#include "startup/program.h"
#include "train/travel_service.h"
#include "ui/menu/scene_loading_manager.h"
#include "world/fake_tutorial.h"
#include "world/game_extensions.h"

#include <benchmark/benchmark.h>

#include <ctime>

namespace {

/// Returns the processor time of this thread, so that other programs do not count.
double Milliseconds() {
    // Time asleep or blocked does not count either, nor does work on other threads. The value has
    // no meaning by itself; only the difference of two calls on one thread does. For example, 2 s
    // and 500,000,000 ns give 2500.
    timespec time;
    clock_gettime(CLOCK_THREAD_CPUTIME_ID, &time);
    return static_cast<double>(time.tv_sec) * 1e3 + static_cast<double>(time.tv_nsec) / 1e6;
}

// One running program plus the cost of its slowest frame. The constructor already brings the
// player into the village, so an action can begin at once and `longest` then covers only that
// action's frames.
struct Play {
    Play() { Start(); }
    /// Starts the program and loads the village from the menu.
    void Start() {
        // The old program is gone before the new one is built, yet `folder` stays the same for
        // both. That is how a save from the first run reaches the second.
        program.reset();
        program.emplace(folder.Path());
        NavMeshSurface::KeepNobodyWaiting(program->engine.navigation);
        program->engine.loop.RestAfter(0.004f);
        // Substitutes are registered statically and outlast a program, so a second start has to
        // drop those of the first before it adds its own.
        ResourceSubstitute::Clear();
        ResourceSubstitute::AddSubstitute<ILocationSceneBase>(Tables::FromJson<ILocationSceneBase>(Json::Parse(R"({
            "table": "LocationSceneBase", "startLocation": "FishermanVillage", "locationScenes": [
                ["FishermanVillage", "FishermanVillage"], ["Station", "Station"]] })")));
        ResourceSubstitute::AddSubstitute<ITutorialService>(std::make_shared<FakeTutorial>());
        program->Start(std::string(SceneNames::MENU));
        Frames(60);
        // The frames of the menu do not belong to the measured start, so the count begins anew
        // right before loading.
        longest = 0;
        program->Project().Resolve<ISceneLoadingManager>().LoadGameFromMenu();
        Frames(600);
        Contexts::sharedInstance().game().isPlayerStartMove(true);
        Frames(60);
        // Moves the result of loading and the first steps into `start` and leaves `longest` at 0,
        // so that an action measures only its own frames.
        start = std::exchange(longest, 0);
    }
    /// Saves the game and loads it again.
    void StartAgain() {
        Save();
        Start();
        // `Start` has just set `longest` to 0 and kept its own result in `start`. Copying it back
        // reports the second loading, without the frames spent on saving.
        longest = start;
    }
    void Frames(int count) {
        // Each step advances the game by 1/30 s, so 600 frames are 20 seconds of game time. A
        // count of 0 plays nothing; a negative count must not be passed.
        while (count--) {
            // Only `Step` lies between the two readings. The pause below stays out of the result,
            // and lets work on other threads move on.
            double before = Milliseconds();
            program->engine.Step(1 / 30.f);
            longest = std::max(longest, Milliseconds() - before);
            std::this_thread::sleep_for(std::chrono::milliseconds(3)); // time for files and the navigation mesh
        }
    }
    template <class T>
    T& The() {
        // The first root whose container is not null wins. The search starts from the active scene
        // at each call, so after a change of scene it finds the new container.
        for (SceneObject* root : program->engine.scenes.Active().Roots())
            if (auto* home = root->Get<SceneContainer>(); home && home->GetContainer())
                return home->GetContainer()->Resolve<T>();
        throw std::logic_error("There is no match");
    }
    void OpenWindows() {
        // Each entry completes an object's name, such as "[InteractView] - ButtonMap". The windows
        // are opened through their buttons' click event, and nothing here closes one before the
        // next.
        for (const char* window : {"Button - Inventory", "- ButtonCraft", "- ButtonDiary", "- ButtonMap",
                                   "- ButtonStore", "- ButtonFastBuilding", "- ButtonInGameMenu"}) {
            program->engine.scenes.FindObject(std::string("[InteractView] ") + window, true)
                ->Get<Button>()
                ->onClick.Notify();
            // One second of game time per window, so that the work one click sets off is over
            // before the next click adds its own.
            Frames(30);
        }
    }
    void Fell() {
        // Only the first tree found is hidden. Without a tree, this would just measure 300 quiet
        // frames.
        for (GameEntity* thing : Contexts::sharedInstance().game().GetGroup(GameMatcher::ObjectType()))
            if (thing->objectType() == EObjectType::Tree) {
                thing->isInvisible(true);
                break;
            }
        Frames(300);
    }
    void Save() {
        // The entity is only a request. The systems act on it in the frames that follow, so these
        // must run before `StartAgain` replaces the program.
        Contexts::sharedInstance().action().CreateEntity().isSaveGame(true);
        Frames(60);
    }
    /// Builds four walls while 40 enemies follow the player.
    void BuildWalls() {
        GameContext& game = Contexts::sharedInstance().game();
        GameEntity& player = *game.playerEntity();
        // The 40 enemies stand 9 degrees apart, a full circle of 360 degrees at a distance of 18
        // from the player. Enemy 10, for example, is a quarter turn from enemy 0.
        for (int i = 0; i < 40; i++)
            GameExtensions::CreateAi(game, EEnemyType::T1_Zombie_simple,
                                     player.position() +
                                         Quaternion::Euler(0, static_cast<float>(i) * 9, 0) * Vector3{0, 0, 18});
        // The systems get some frames to equip the new entities before the group is read. The loop
        // below takes in whoever has a `BTree`, not just these 40.
        Frames(10);
        for (GameEntity* enemy : game.GetGroup(GameMatcher::BTree())) {
            enemy->ReplaceAiPassiveRadius(100);
            enemy->ReplaceTarget(player.uid());
        }
        Frames(60);
        // Creating the enemies and starting the chase are preparation; from here on the building
        // counts.
        longest = 0;
        GameEntity& yard = game.CreateEntity();
        yard.AddUid(UidGenerator::Next());
        yard.AddConstructionsMap({});
        yard.isConstructionContainer(true);
        auto& factory = The<IFurnitureFactory>();
        factory.Create(yard, EObjectType::WoodenFloor, {0, 0, 0}, {});
        Frames(60);
        // Odd walls are turned by 90 degrees and shifted along x, even ones along z, and `wall &
        // 2` picks the side. Walls 0 to 3 stand at z = 3, x = 3, z = -3 and x = -3, which closes
        // the square around the floor.
        for (int wall = 0; wall < 4; wall++) {
            factory.Create(yard, EObjectType::WoodenWall,
                           wall % 2 ? ConstructionPlace{3 - 3 * (wall & 2), 0, 0}
                                    : ConstructionPlace{0, 0, 3 - 3 * (wall & 2)},
                           Quaternion::Euler(0, wall % 2 ? 90 : 0, 0));
            Frames(60);
        }
    }
    /// Builds full chests on the ground of the village.
    void BuildChests(int count) {
        GameContext& game = Contexts::sharedInstance().game();
        GameEntity& ground =
            *game.GetGroup(GameMatcher::AllOf(GameMatcher::ConstructionContainer(), GameMatcher::OnGround()))
                 .GetSingleEntity();
        constexpr int Side = 5, OnFloor = Side * Side;
        for (int i = 0; i < count; i++) {
            // Each floor carries 5 x 5 chests, and eight floors, 6 apart, make a row. Chest 230 is
            // on floor 9 (x = 6, z = 6) in cell 5, so it stands at {4, 1, 5}.
            int floor = i / OnFloor, x = floor % 8 * 6, z = floor / 8 * 6, cell = i % OnFloor;
            // The first chest of each group of 25 brings its floor along, so the floor exists
            // before anything is put on it.
            if (cell == 0) The<IFurnitureFactory>().Create(ground, EObjectType::WoodenFloor, {x, 0, z}, {});
            ConstructionPlace place{x + cell % Side - Side / 2, 1, z + cell / Side - Side / 2};
            Uid chest = The<IFurnitureFactory>().Create(ground, EObjectType::Chest, place, {}).uid();
            for (int slot = 0; slot < 20; slot++) Put(slot, chest);
        }
        Frames(60);
    }
    /// Spreads apples over the whole location.
    void ScatterThings(int count) {
        GameContext& game = Contexts::sharedInstance().game();
        Uid place = game.GetGroup(GameMatcher::Location()).GetSingleEntity()->uid();
        for (int i = 0; i < count; i++) {
            GameEntity& thing = game.CreateEntity();
            thing.AddUid(UidGenerator::Next());
            thing.AddObjectType(EObjectType::Apple);
            thing.AddOwner(place);
            // Rows of 100 apples, one unit apart: apple 12,345 lies at x = -5, z = 73. With 19,000
            // apples, z runs from -50 to 139.
            thing.AddPosition({static_cast<float>(i % 100) - 50, 1, static_cast<float>(i / 100) - 50});
            thing.AddRotation({});
            thing.isLoot(true);
        }
    }
    // The item refers to its container by `Uid` alone, so the chest needs its `Uid` first. The
    // caller gives each item of a chest a different slot.
    static void Put(int slot, Uid container) {
        ContainerItemEntity& item = Contexts::sharedInstance().containerItem().CreateEntity();
        item.AddUid(UidGenerator::Next());
        item.AddObjectType(EObjectType::Plank);
        item.AddInContainer(container);
        item.AddCount(5);
        item.AddIndex(slot);
    }
    void Travel() {
        AttributeEntity& purse = *Contexts::sharedInstance().attribute().playerEntity();
        // Enough fuel and coins, so that the trip does not depend on what the player starts with.
        purse.ReplaceTrainFuel(100);
        purse.ReplaceCoins(1000);
        The<ITravelService>().FastTravel(
            *The<ITravelNodeService>().GetTravelInfo(ELocationType::FishermanVillage, ELocationType::Station));
        Frames(600);
        // Without this check, a trip that never took place would pass for a very fast one.
        if (!program->engine.scenes.Find("Station")) throw std::logic_error("The train has not arrived");
    }

    TemporaryFolder folder;
    LogCapture silence;
    // Declared after `folder` and `silence`, so it is destroyed before them and can still use both
    // while it shuts down.
    std::optional<Program> program;
    double longest = 0, start = 0; // in milliseconds
};

// Manual time makes the report show the longest frame instead of the run's duration. One iteration
// is enough, as each has to start a whole program.
void Once(benchmark::internal::Benchmark* benchmark) {
    benchmark->Unit(benchmark::kMillisecond)->UseManualTime()->Iterations(1);
}

void LongestFrame(benchmark::State& state, void (*what)(Play&)) {
    for (auto _ : state) {
        // Each iteration gets a new program and folder, so no action finds the changes of another.
        Play play;
        what(play);
        // The library expects seconds: a frame of 25 ms is passed as 0.025 and shown as 25 ms
        // again.
        state.SetIterationTime(play.longest / 1e3);
    }
}
BENCHMARK_CAPTURE(LongestFrame, Starting, [](Play& play) { play.longest = play.start; })->Apply(Once);
BENCHMARK_CAPTURE(LongestFrame, StartingAgain, [](Play& play) { play.StartAgain(); })->Apply(Once);
BENCHMARK_CAPTURE(LongestFrame, StartingAmongChests, [](Play& play) {
    // `StartAgain` has to come last: it overwrites `longest`, which drops the frames of the
    // preparation.
    play.BuildChests(1000);
    play.StartAgain();
})->Apply(Once);
BENCHMARK_CAPTURE(LongestFrame, StartingAmongThings, [](Play& play) {
    play.ScatterThings(19'000);
    play.StartAgain();
})->Apply(Once);
BENCHMARK_CAPTURE(LongestFrame, Strolling, [](Play& play) { play.Frames(1800); })->Apply(Once);
BENCHMARK_CAPTURE(LongestFrame, OpeningWindows, [](Play& play) { play.OpenWindows(); })->Apply(Once);
BENCHMARK_CAPTURE(LongestFrame, FellingATree, [](Play& play) { play.Fell(); })->Apply(Once);
BENCHMARK_CAPTURE(LongestFrame, Saving, [](Play& play) { play.Save(); })->Apply(Once);
BENCHMARK_CAPTURE(LongestFrame, BuildingWalls, [](Play& play) { play.BuildWalls(); })->Apply(Once);
BENCHMARK_CAPTURE(LongestFrame, Travelling, [](Play& play) { play.Travel(); })->Apply(Once);

} // namespace
