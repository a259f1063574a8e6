/*
 * Measures what a save costs the player: the longest frame while it is written, and the time to
 * turn its files back into entities. Both benchmarks fill a temporary world with the same mix of
 * items and loot, and work through whole game sessions.
 */
#include "engine/files/temporary_folder.h"
#include "model/records/object_type.h"
#include "saves/saved_game.h"
#include "saves/state_access.h"

#include <benchmark/benchmark.h>

namespace {

using Clock = std::chrono::steady_clock;

double SecondsSince(Clock::time_point start) { return std::chrono::duration<double>(Clock::now() - start).count(); }

// Must outlive the sessions, so that a later one finds the files and preferences of the first.
struct World {
    TemporaryFolder folder;
    InMemoryPlayerPrefsManager prefs;
    UidGenerator uids;

    /// Half of the entities belong to the player, half to the location.
    void Fill(saved_game::Session& game, int entities) {
        Uid player = game.Thing({}, 0).uid();
        game.world.GetEntityWithUid(player)->isPlayer(true);
        Uid bag = game.Chest(player, 0);
        // The number must be even: 5 would give 2 + 2 entities, and the count in `LoadingASave`
        // would not match.
        for (int i = 0; i < entities / 2; i++) game.Item(EObjectType::Plank, bag);
        for (int i = 0; i < entities / 2; i++) {
            auto& loot = game.Thing(player, i);
            loot.isLoot(true);
            loot.AddObjectType(EObjectType::Plank);
            loot.AddPosition({1, 2, 3});
            loot.AddRotation({});
        }
    }
};

void LongestFrameOfASave(benchmark::State& state) {
    World world;
    saved_game::Session game(world.folder.Path(), world.prefs, ELocationType::Home);
    auto idle = Clock::now();
    game.game.Frames(100);
    // The mean of 100 frames before the world is filled. It is subtracted from each frame below.
    double ofOthers = SecondsSince(idle) / 100;
    world.Fill(game, static_cast<int>(state.range()));
    for (auto _ : state) {
        game.AskForSave();
        double longest = 0;
        // A save is spread over several frames, so frames run until `stored` changes.
        for (int before = game.stored; game.stored == before;) {
            auto start = Clock::now();
            game.game.Frames();
            longest = std::max(longest, SecondsSince(start) - ofOthers);
        }
        state.SetIterationTime(longest);
    }
}
// The number of iterations is fixed because the library would otherwise repeat until the short
// reported times add up to its minimum.
BENCHMARK(LongestFrameOfASave)->Arg(5000)->UseManualTime()->Unit(benchmark::kMillisecond)->Iterations(30);

/// Measures loading from the files to the entities.
void LoadingASave(benchmark::State& state) {
    World world;
    {
        // This block ends the first session before others open the same folder.
        saved_game::Session game(world.folder.Path(), world.prefs, ELocationType::Home);
        world.Fill(game, static_cast<int>(state.range()));
        game.Save();
    }
    for (auto _ : state) {
        state.PauseTiming();
        // The session starts at the Station, while the timed part loads Home, where the entities
        // were saved.
        auto game = std::make_unique<saved_game::Session>(world.folder.Path(), world.prefs, ELocationType::Station);
        game->game.contexts.Reset(); // the game has already read the save itself
        auto& container = *game->game.container;
        auto location = container.Resolve<ILocationStateDaoFactory>().Create(ELocationType::Home);
        state.ResumeTiming();
        container.Resolve<IGeneralStateAccess>().ReadState(*container.Resolve<IGeneralStateDao>().Load());
        container.Resolve<ILocationStateAccess>().ReadState(*location->Load());
        state.PauseTiming();
        // 2500 items and 2500 pieces of loot must add up to 5000, or the time is that of an
        // incomplete load.
        if (game->items.GetGroup(ContainerItemMatcher::Uid()).Count() +
                game->world.GetGroup(GameMatcher::Loot()).Count() !=
            state.range())
            state.SkipWithError("not everything came back");
        game.reset();
        state.ResumeTiming();
    }
}
BENCHMARK(LoadingASave)->Arg(5000)->Unit(benchmark::kMillisecond)->Iterations(10);

} // namespace
