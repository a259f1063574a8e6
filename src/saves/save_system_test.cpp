/*
 * Tests when the game is saved, with the real state saver on top of fake stores. A request is an
 * entity that `Ask` creates and a later frame picks up. The stores count each save and keep its
 * callback, so a save stays in progress until the test calls that callback, mostly through `End`.
 * Success shows in `stored`, which counts the signal that the system fires.
 */
#include "engine/container/named_services.h"
#include "engine/log/log.h"
#include "engine/signals/declare_signals.h"
#include "model/action.h"
#include "model/attribute_action.h"
#include "model/components/item_commands.h"
#include "model/container_action.h"
#include "model/mission_action.h"
#include "model/records/reward_vo.h"
#include "model/signals/progress.h"
#include "model/signals/prompts.h"
#include "model/system_harness.h"
#include "model/systems/match_mode_service.h"
#include "saves/saver.h"

#include <gtest/gtest.h>

namespace {

template <class T, class Contract>
struct Store final : Contract {
    int saves = 0;
    std::function<void(bool)> done; // of the running save
    bool Exists() const override { return false; }
    std::shared_ptr<const T> Load() override { return nullptr; }
    void Save(std::shared_ptr<const T>, std::function<void(bool)> told) override {
        saves++;
        // A save that starts before the last one has ended replaces its callback, so only the
        // newest can still be ended.
        done = std::move(told);
    }
    void Remove() override {}
};
template <class T, class Contract>
struct Access final : Contract {
    bool fails = false;
    void ReadState(const T&) override {}
    void WriteState(T&) override {
        if (fails) throw std::logic_error("two players");
    }
};
struct LocationHolder final : ILocationStateDaoHolder {
    std::shared_ptr<Store<LocationState, ILocationStateDao>> store =
        std::make_shared<Store<LocationState, ILocationStateDao>>();
    std::shared_ptr<ILocationStateDao> Value() const override { return store; }
    void Value(std::shared_ptr<ILocationStateDao>) override {}
};

struct SaveSystemTest : testing::Test {
    InMemoryPlayerPrefsManager prefs;
    MatchModeService mode{prefs};
    Store<GeneralState, IGeneralStateDao> general;
    LocationHolder location;
    Access<GeneralState, IGeneralStateAccess> generalAccess;
    Access<LocationState, ILocationStateAccess> locationAccess;
    SignalBus bus;
    // Only this system runs, so a command that a test creates stays pending until the test
    // destroys it.
    SystemHarness game{{"SaveSystem"}};
    Subscription heard;
    int stored = 0;

    SaveSystemTest() {
        Container& container = *game.container;
        container.Bind<IGeneralStateDao>().FromInstance(general);
        container.Bind<ILocationStateDaoHolder>().FromInstance(location);
        container.Bind<IGeneralStateAccess>().FromInstance(generalAccess);
        container.Bind<ILocationStateAccess>().FromInstance(locationAccess);
        container.Bind<IMatchModeService>().FromInstance(mode);
        container.Bind<SignalBus>().FromInstance(bus);
        // The system fires `SignalGameStored` only if it is declared. Without this line `stored`
        // would stay 0.
        DeclareSignals<SignalGameStored, SignalShowNotification>(container);
        heard = bus.Subscribe<SignalGameStored>([this](auto&) { stored++; });
        BindServices(container, {"SaveNews", "PurchaseLedger", "StateSaver"});
        // The first frame sets `hasBegun_` in the system. Without it, `TearDown` would not save.
        game.Frames();
    }
    ActionEntity& Ask() {
        auto& request = game.contexts.action().CreateEntity();
        request.isSaveGame(true);
        return request;
    }
    /// Ends the running save.
    void End(bool saved = true) {
        // A save must have reached both stores before, as calling an empty `std::function` throws.
        general.done(saved);
        location.store->done(saved);
    }
};

TEST_F(SaveSystemTest, OneSaveServesAllRequests) {
    Ask().isDestroyed(true);
    game.Frames(2);
    EXPECT_EQ(general.saves, 0);
    auto& request = Ask();
    Ask();
    game.Frames();
    EXPECT_FALSE(request.Exists());
    EXPECT_EQ(general.saves, 1);
    EXPECT_EQ(location.store->saves, 1);
    general.done(true);
    EXPECT_EQ(stored, 0);
    location.store->done(true);
    EXPECT_EQ(stored, 1);
    game.Frames(5);
    EXPECT_EQ(general.saves, 1);
}

TEST_F(SaveSystemTest, ARequestDuringASaveGetsTheNextSave) {
    Ask();
    game.Frames();
    // The next frame takes this request although a save is running. The system remembers it in
    // `isWanted_` until the saver is free.
    Ask();
    game.Frames(3);
    EXPECT_EQ(general.saves, 1);
    End(false);
    EXPECT_EQ(stored, 0);
    game.Frames();
    EXPECT_EQ(general.saves, 2);
    End();
    EXPECT_EQ(stored, 1);
}

TEST_F(SaveSystemTest, ATripContinuesEvenIfTheSaveFails) {
    int told = 0;
    auto& saver = game.container->Resolve<IStateSaver>();
    saver.SaveGeneral([&] { told++; });
    general.done(false);
    saver.SaveLocation([&] { told++; });
    End(false);
    EXPECT_EQ(told, 2);
    EXPECT_EQ(location.store->saves, 1);
    generalAccess.fails = true;
    LogCapture log;
    saver.SaveGeneral([&] { told++; });
    // No store reports anything this time: the callback has to run although the state could not be
    // written.
    EXPECT_EQ(told, 3);
}

TEST_F(SaveSystemTest, ASaveWaitsForPendingCommands) {
    // Returns whether the command held the save back for three frames. Either way exactly one save
    // must follow: a reward keeps the count at 0 until it is destroyed, then it becomes 1. The
    // hunger command starts at 3, and the count reaches 4 without waiting and stays there.
    auto waitsFor = [this](auto& command) {
        int before = general.saves;
        Ask();
        game.Frames(3);
        bool waits = general.saves == before;
        command.isDestroyed(true);
        game.Frames();
        EXPECT_EQ(general.saves, before + 1);
        // Otherwise the saver would still be busy, and the next command would seem to hold its
        // save back.
        End();
        return waits;
    };
    auto& world = game.contexts;
    auto& reward = world.action().CreateEntity();
    reward.AddClaimReward({}, {});
    EXPECT_TRUE(waitsFor(reward));
    auto& thing = world.containerAction().CreateEntity();
    thing.AddAddItemToContainer({});
    EXPECT_TRUE(waitsFor(thing));
    auto& point = world.attributeAction().CreateEntity();
    point.AddChangePerkPoints({}, 1);
    EXPECT_TRUE(waitsFor(point));
    auto& hunger = world.attributeAction().CreateEntity();
    hunger.AddChangeHunger({}, -1);
    EXPECT_FALSE(waitsFor(hunger)) << "hunger changes all the time";

    world.missionAction().CreateEntity().AddCompleteMission({}); // no system handles this command
    int before = general.saves;
    Ask();
    game.Frames(10);
    // The wait has a limit: ten frames pass without a save, and the next one saves although the
    // command is still there.
    EXPECT_EQ(general.saves, before);
    game.Frames();
    EXPECT_EQ(general.saves, before + 1);
}

TEST_F(SaveSystemTest, AFailedStateDoesNotStopTheNextSave) {
    LogCapture log;
    generalAccess.fails = true;
    Ask();
    game.Frames();
    EXPECT_EQ(log.Errors(), std::vector<std::string>{"[GeneralStateDao] two players"});
    generalAccess.fails = false;
    // `End` was not called, so this also shows that the failed attempt left no save in progress,
    // which would block this one.
    Ask();
    game.Frames();
    EXPECT_EQ(general.saves, 1);
}

TEST_F(SaveSystemTest, AMatchIsSavedWhenItEnds) {
    Ask(); // this save is still running when the match ends
    game.Frames();
    // Unlike `Execute`, `TearDown` does not ask whether a save is in progress, so a second one
    // starts at once.
    game.feature->TearDown();
    EXPECT_EQ(general.saves, 2);
    EXPECT_EQ(location.store->saves, 2);
    game.contexts.action().CreateEntity().AddClaimReward({}, {});
    game.feature->TearDown();
    EXPECT_EQ(general.saves, 2) << "with the previous save, the player gets the reward again";
}

TEST_F(SaveSystemTest, WaveModeIsNotSaved) {
    mode.SetMode(EMatchMode::Waves);
    // The constructor has already run a frame, so it is the mode that keeps the system from saving
    // here.
    game.feature->TearDown();
    EXPECT_EQ(general.saves, 0);
}

} // namespace
