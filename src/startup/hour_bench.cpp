// Plays a match for an hour with enemies and trips, and measures the memory at each return to the village.
#include "engine/files/temporary_folder.h"
#include "engine/loading/loading_progress.h"
#include "engine/log/log.h"
#include "model/attribute.h"
#include "model/contexts.h"
#include "model/game.h"
#include "model/records/enemy_type.h"
#include "places/location_service.h"
#include "startup/program.h"
#include "ui/menu/scene_loading_manager.h"
#include "world/game_extensions.h"

#include <benchmark/benchmark.h>

#include <malloc.h>

namespace {

/// Drops all logs, so that they use no memory.
struct Silence {
    // The handler is global, so the destructor resets it. `Hour` creates this object first, which
    // keeps the logs silent until the program is destroyed.
    Silence() {
        Log::SetHandler([](const LogMessage&, auto&) {});
    }
    ~Silence() { Log::SetHandler(nullptr); }
};

void Hour(benchmark::State& state) {
    Silence silence;
    TemporaryFolder folder;
    Program program(folder.Path());
    program.Start("FishermanVillage");
    float now = 0; // in seconds
    auto play = [&](float seconds) {
        // `now` is the clock shared by all the lambdas below; each step moves the game and the
        // clock by the same 1/30 s.
        for (float end = now + seconds; now < end; now += 1 / 30.f) program.engine.Step(1 / 30.f);
    };
    play(10);
    GameContext& game = Contexts::sharedInstance().game();
    auto& locations = SceneContainer::Find(program.engine.scenes, SceneContexts::GAME_CONTEXT)
                          ->GetContainer()
                          ->Resolve<ILocationService>();
    auto travel = [&](ELocationType to) {
        locations.LoadLocation(to);
        // Plays a second before the first check, so that the request can take effect, then waits
        // until the location is loaded and the progress is back at 0.
        do play(1);
        while (!locations.IsLocationLoaded() || program.Project().Resolve<ILoadingProgressHolder>().Value());
    };
    auto stay = [&](float seconds) { // with new enemies each minute, and always in good health
        // The loop advances through `play(60)`, so 180 seconds bring three waves. Each wave
        // replaces the enemies of the last one, which keeps their number from growing.
        for (float end = now + seconds; now < end; play(60)) {
            game.isPlayerStartMove(true);
            for (GameEntity* enemy : game.GetGroup(GameMatcher::Ai()).GetEntities()) enemy->isDestroyed(true);
            Contexts::sharedInstance().attribute().playerEntity()->ReplaceHealth(100);
            for (int i = 0; i < 5; i++)
                GameExtensions::CreateAi(game, EEnemyType::T1_Zombie_simple,
                                         game.playerEntity()->position() + Vector3{static_cast<float>(i), 0, 12});
        }
    };
    for (auto _ : state) {
        // The first round stays 3 x 1 minutes and the other six 3 x 3, which makes 57 minutes plus
        // the trips and measurements.
        for (int round = 0; round < 7; round++) {
            for (ELocationType next :
                 {ELocationType::Station, ELocationType::SheriffShelter, ELocationType::FishermanVillage}) {
                travel(next);
                stay(round ? 180 : 60);
            }
            // Enemies go first, so that they do not weigh on the measurement.
            for (GameEntity* enemy : game.GetGroup(GameMatcher::Ai()).GetEntities()) enemy->isDestroyed(true);
            size_t least = std::numeric_limits<size_t>::max(); // the lowest value between two saves
            for (int second = 0; second < 10; second++) {
                play(1);
                // `uordblks` is the number of bytes that malloc has handed out and not got back.
                least = std::min(least, mallinfo2().uordblks);
            }
            // Two digits keep the counters, which are sorted by name, in the order of time.
            state.counters[Format("MB at {0:D2} min", static_cast<int>(now / 60))] = static_cast<double>(least) / 1e6;
        }
    }
}
BENCHMARK(Hour)->Unit(benchmark::kSecond)->Iterations(1);

} // namespace
