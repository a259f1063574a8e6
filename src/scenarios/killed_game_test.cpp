// Whenever the program is killed, the next start must find a complete game.

#include "engine/loading/loading_progress.h"
#include "engine/signals/signal_bus.h"
#include "model/container_item.h"
#include "model/contexts.h"
#include "model/game.h"
#include "model/match.h"
#include "model/mission_action.h"
#include "model/quest.h"
#include "model/records/mission_id.h"
#include "model/records/mission_types.h"
#include "model/records/object_type.h"
#include "model/signals/progress.h"
#include "places/location_service.h"
#include "scenarios/harness/journey.h"

#include <csignal>
#include <sys/resource.h>

namespace {

// The part of a test that gets killed runs inside UntilKilled, and the test itself goes on
// afterwards. That part must therefore run in another process, and what it changes in memory is
// lost. Only the files on disk carry over to the next start.
class KilledGameScenario : public JourneyTest {
protected:
    /// Kills the process as soon as it writes a file beyond that length.
    static void KillInWritingBeyond(size_t length) {
        // The system sends SIGXFSZ when a process tries to write past its file size limit. The
        // handler turns it into SIGKILL, which cannot be caught, so no destructor or cleanup gets
        // a chance to finish or remove the file.
        signal(SIGXFSZ, [](int) { kill(getpid(), SIGKILL); });
        // The limit applies to each file separately, not to their sum. A write that crosses it is
        // first cut short at the limit, and the next one raises the signal, so the file ends at
        // exactly this length. Only the soft limit is lowered.
        rlimit limit{length, RLIM_INFINITY};
        setrlimit(RLIMIT_FSIZE, &limit);
    }
    // The doors serve as a visible difference between two saves: open in the complete one, closed
    // in the interrupted one.
    static void OpenDoors(bool open) {
        for (GameEntity* door : GameWorld().GetGroup(GameMatcher::Door()).GetEntities()) door->isOpened(open);
    }
};

TEST_F(KilledGameScenario, ThePreviousSaveIsLoadedAfterAnInterruptedOne) {
    GoOn();
    OpenDoors(true);
    Save();
    SavedThings owned = Owned(), left = Left();
    size_t player = file_size(DataFolder() / "generalState"), place = file_size(DataFolder() / "FishermanVillage");
    // The two limits below depend on this order. With files of 1000 and 5000 bytes, they would be
    // 500, which cuts off the player's file, and 3000, which lets that file pass and cuts off the
    // location.
    ASSERT_LT(player, place);
    for (size_t length : {player / 2, (player + place) / 2}) { // the player's file, then that of the location
        UntilKilled([&] {
            GoOn();
            // In the second round, these checks also prove that the first interrupted save did not
            // damage the complete one.
            EXPECT_TRUE(Same(Owned(), owned));
            EXPECT_TRUE(Same(Left(), left));
            OpenDoors(false);
            KillInWritingBeyond(length);
            Save();
        });
        // A temporary file of exactly this length shows that the process died while writing the
        // intended file, and not earlier or later.
        EXPECT_EQ(file_size(DataFolder() / (length < player ? "generalState.tmp" : "FishermanVillage.tmp")), length);
    }
    Restart();
    GoOn();
    EXPECT_TRUE(Same(Owned(), owned));
    EXPECT_TRUE(Same(Left(), left));
}

/// The game is killed right after the save that follows the finished step.
TEST_F(KilledGameScenario, ASaveWithAFinishedStepHoldsItsGifts) {
    auto& world = Contexts::sharedInstance();
    // Looks for the mission's quest with index 0. As long as there is no such quest, the answer is
    // false, so saves before the start of the mission do not count.
    auto isDone = [&] {
        for (QuestEntity* quest : world.quest().GetEntitiesWithInMission(EMissionId::FirstSteps))
            if (quest->index() == 0) return quest->questStep().StepIndex == 0;
        return false;
    };
    UntilKilled([&] {
        GoOn();
        Pause(1);
        Save();
        world.match().ReplacePersistenceTimer(-100); // so that nothing else asks for a save
        // Saves that come before the step is finished pass by. The first one that finds it
        // finished ends the process at once, before any later save could add what is missing.
        auto saved = SceneServices().Resolve<SignalBus>().Subscribe<SignalGameStored>([&](auto&) {
            if (isDone()) Kill();
        });
        world.missionAction().CreateEntity().AddCreateMission(EMissionId::FirstSteps);
        constexpr auto Continue = "[QuestMonologueView] - ButtonContinue";
        WaitUntil([&] { return InScenes().FindObject(Continue); }, 20, "the first words");
        Press(Continue);
        // Leaves time for the step to finish and for its save, during which the handler above
        // kills the process.
        Pause(10);
    });
    Restart();
    GoOn();
    EXPECT_TRUE(isDone());
    // Collects the types from all chests in the world, because only the presence of the gift
    // matters, not its chest or its count.
    std::set<EObjectType> things;
    for (GameEntity* chest : GameWorld().GetGroup(GameMatcher::Chest()))
        for (ContainerItemEntity* item : world.containerItem().GetEntitiesWithInContainer(chest->uid()))
            things.insert(item->objectType());
    EXPECT_TRUE(things.contains(EObjectType::Nail));
}

// Repeats one trip after another and cuts each off at a different moment. The three conditions
// below read the loading progress, the scene and the location's setup, and the tests combine them
// with Here() to describe a moment.
class KilledOnATrip : public KilledGameScenario {
protected:
    bool IsLoading() { return Game().Project().Resolve<ILoadingProgressHolder>().Value() != nullptr; }
    bool HasScene() { return InScenes().FindFirst<LocationContainer>(true); }
    bool IsSetUp() { return SceneServices().Resolve<ILocationService>().IsLocationLoaded(); }

    /// A moment of a trip, and whether the save then counts the player as departed.
    struct Moment {
        const char* name;
        std::function<bool()> isReached;
        bool arrives = true;
    };

    /// Travels and is killed at each moment. After every start, all items must be there, in the old location or the
    /// next one.
    void TravelAndBeKilled(const std::vector<Moment>& moments) {
        GoOn();
        OpenDoors(true);
        SavedThings owned = Owned();
        // Each location is visited once without a kill to record what lies there. The round ends
        // at the station, where the first interrupted trip begins.
        std::map<ELocationType, SavedThings> left{{Village, Left()}};
        for (ELocationType next : {Shelter, Station}) {
            TravelTo(next);
            left[next] = Left();
        }
        Save();
        here_ = Station;
        // Runs at every start, so it checks the result of the kill before. The items on the ground
        // are compared with the snapshot of the location where the player is expected.
        auto goOn = [&] {
            GoOn();
            EXPECT_EQ(Here(), here_);
            EXPECT_TRUE(Same(Owned(), owned));
            EXPECT_TRUE(Same(Left(), left[here_]));
        };
        for (auto& moment : moments) {
            SCOPED_TRACE(moment.name);
            // Trips go back and forth between two places. If the first moment does not count as
            // departed, the second trip starts from the station again and heads for the shelter,
            // and the third goes from the shelter to the station.
            ELocationType next = here_ == Station ? Shelter : Station;
            UntilKilled([&] {
                goOn();
                Contexts::sharedInstance().match().ReplacePersistenceTimer(-100); // so that only the trip saves
                SetOut(next);
                WaitUntil(moment.isReached, 20, moment.name);
                Kill();
            });
            // This changes in the surviving process, so the next start is expected in the new
            // location.
            if (moment.arrives) here_ = next;
        }
        // The loop checks each kill at the start of the following round, so the last one needs a
        // start of its own.
        Restart();
        goOn();
    }

    ELocationType here_{};
};

TEST_F(KilledOnATrip, AGameKilledWhileLeavingALocationLosesNothing) {
    // While only the loading window is up, the next start must still find the player in the old
    // location, hence the false.
    TravelAndBeKilled({{"the loading window", [&] { return IsLoading(); }, false},
                       {"between two locations", [&] { return !Here(); }},
                       {"the end of the old scene", [&] { return !HasScene(); }}});
}

TEST_F(KilledOnATrip, AGameKilledWhileEnteringALocationLosesNothing) {
    // Here() is empty between two locations. For the later moment with a scene, it must also
    // differ from here_, because at the start of a trip the old location still has its scene.
    TravelAndBeKilled({{"the choice of the next location", [&] { return Here() && !HasScene(); }},
                       {"the scene of the next location", [&] { return Here() && Here() != here_ && HasScene(); }},
                       {"the setup of the next location", [&] { return IsSetUp(); }},
                       {"the end of the trip", [&] { return IsSetUp() && !IsLoading(); }}});
}

} // namespace
