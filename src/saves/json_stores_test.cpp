/*
 * Tests the JSON stores on a temporary folder and on preferences in memory, and the conversion of
 * entities to states and back. `Threads` queues the work instead of running it, so a test can look
 * at the files between two writes. `LogCapture` collects the errors, since the file store logs
 * failures instead of throwing them.
 */
#include "engine/files/temporary_folder.h"
#include "engine/log/log.h"
#include "model/components/unit_item.h"
#include "model/game.h"
#include "model/unit.h"
#include "saves/entity_json.h"

#include <gtest/gtest.h>

namespace {

/// Runs the work when the test says so.
template <class T = void>
struct Threads final : ISeparateThreadExecutor<T> {
    std::vector<std::function<void()>> jobs;
    void Execute(std::function<T()> work, typename ISeparateThreadExecutor<T>::Action action) override {
        // Copies both functions, because the parameters are gone by the time the job runs.
        jobs.push_back([=] {
            if constexpr (std::is_void_v<T>) {
                work();
                action();
            } else action(work());
        });
    }
    void RunOne() {
        // The job leaves the queue before it runs, because finishing a write can start the next
        // one, which adds to `jobs`.
        auto job = std::move(jobs.front());
        jobs.erase(jobs.begin());
        job();
    }
};

struct JsonStores : testing::Test {
    TemporaryFolder folder;
    Files files{folder.Path()};
    InMemoryPlayerPrefsManager prefs;
    LogCapture log;
    std::string Text(const char* name) { return ReadText(files, folder.Path() / name).value_or("none"); }
};

TEST_F(JsonStores, AFileHoldsOneRecordWithoutDefaultValues) {
    RegularGameLocalStorage store(files, "/gameState");
    EXPECT_EQ(store.Load(), nullptr);
    // `Coins` is set to 0 and still appears in the text below, so a zero that was set differs from
    // a field that was not.
    GeneralState state{.PlayerAttributes = {.Coins = 0}, .ContainerItems = {{.Uid = Uid{3}}}};
    store.Save(state);
    EXPECT_EQ(Text("gameState"), R"({"PlayerAttributes":{"Coins":0},"ContainerItems":[{"Uid":{"value":3}}]})");
    EXPECT_TRUE(SameFields(*store.Load(), state));
    // The text is cut off, so parsing fails: `Load` returns null and logs the first error.
    WriteSafely(files, folder.Path() / "gameState", "{ \"Perks\": 5");
    EXPECT_EQ(store.Load(), nullptr);
    EXPECT_EQ(log.Errors().size(), 1u);
    store.Remove();
    EXPECT_FALSE(store.Exists());
    // A folder in the place of the file makes the reading itself fail, which is the second error.
    files.MakeFolder(folder.Path() / "gameState");
    EXPECT_EQ(store.Load(), nullptr);
    EXPECT_EQ(log.Errors().size(), 2u);
}

TEST_F(JsonStores, OnlyTheLastOfSeveralWaitingSavesIsWritten) {
    Threads<> threads;
    ThreadedLocalStorageDao<Version> dao(threads, files, "version");
    // The first call starts a write of 1 at once. The calls with 2 and 3 only replace the waiting
    // record, so 2 is never written and two jobs are enough.
    for (int i = 1; i <= 3; i++) dao.Save({i, 0, 0});
    EXPECT_EQ(dao.Load(), nullptr);
    threads.RunOne();
    EXPECT_EQ(dao.Load()->major, 1);
    threads.RunOne();
    EXPECT_TRUE(threads.jobs.empty());
    EXPECT_EQ(dao.Load()->major, 3);
    // The second write moved version 1 to ".old", and `Load` falls back to it once the main file
    // is gone.
    files.Delete(folder.Path() / "version");
    EXPECT_EQ(dao.Load()->major, 1);
    dao.Remove();
    EXPECT_EQ(dao.Load(), nullptr);

    Threads<std::string> writers;
    PersistenceService<Version> service(writers, prefs, "key");
    EXPECT_EQ(service.Load(), nullptr);
    service.Store({1, 2, 0});
    writers.RunOne();
    EXPECT_EQ(prefs.GetValue<std::string>("key"), R"({"major":1,"minor":2})");
    EXPECT_EQ(*service.Load(), (Version{1, 2, 0}));
    service.RemoveStored();
    EXPECT_EQ(service.Load(), nullptr);
}

TEST_F(JsonStores, EntitiesAreRestoredWithTheirComponents) {
    GameContext game, other;
    GamePersistenceService<GameContext, GameEntityState> service(prefs, "entities");
    EXPECT_TRUE(service.LoadAllEntitiesInContext(other).empty());
    game.CreateEntity().isPlayer(true); // has no components of the state
    auto& lever = game.CreateEntity();
    lever.isUsable(true);
    lever.AddVelocity({1.5f, 0, -2});
    service.StoreEntities(game.GetGroup(GameMatcher::AnyOf(GameMatcher::Player(), GameMatcher::Usable())));
    EXPECT_EQ(prefs.GetValue<std::string>("entities"), R"({"States":[{"Velocity":"1.5|0|-2","Usable":true}]})");
    auto loaded = service.LoadAllEntitiesInContext(other);
    ASSERT_EQ(loaded.size(), 1u);
    EXPECT_TRUE(loaded[0]->isUsable() && !loaded[0]->isUsed() && !loaded[0]->hasMass());
    EXPECT_EQ(loaded[0]->velocity(), (Vector3{1.5f, 0, -2}));

    UnitContext units;
    auto& unit = units.CreateEntity();
    unit.AddId(4);
    unit.AddItems({{5, 300}});
    auto states = ConvertToStates<UnitState>(units.GetGroup(UnitMatcher::Id()));
    // The states hold copies, so the items outlive the unit they came from.
    unit.Destroy();
    EXPECT_EQ(ConvertToEntities(units, states)[0]->items(), (std::vector<Item>{{5, 300}}));
}

} // namespace
