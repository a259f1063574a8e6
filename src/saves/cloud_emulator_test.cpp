/*
 * Tests the copy of the game with real files in a temporary folder, a real store and a clock that
 * moves only when a test steps the loop. A test usually plays, which means saving states marked
 * with a number, then copies or restores through the service and compares the numbers that a fresh
 * store finds on the disk. Questions are caught in `asked` and confirmed by hand, and results are
 * collected in `alerts`. Several tests let the disk fail to show that a restore happens completely
 * or not at all.
 */
#include "saves/cloud_emulator.h"

#include "engine/files/failing_files.h"
#include "engine/files/temporary_folder.h"
#include "engine/log/log.h"
#include "engine/signals/windows.h"
#include "model/records/mission_id.h"
#include "model/systems/uid_generator.h"
#include "saves/save_folder.h"
#include "services/ads/ads_service.h"

#include <gmock/gmock.h>
#include <gtest/gtest.h>

namespace {

using testing::Each;
using testing::ElementsAre;
using testing::EndsWith;
using testing::HasSubstr;

// Remembers only whether it is shown, which Wait takes as the sign that an action is still
// running.
struct LoadWindow final : ILoadController {
    bool isShown = false;
    bool IsActive() const override { return isShown; }
    void Show() override { isShown = true; }
    void Close() override { isShown = false; }
    void ShowAdAlert() override {}
};

// The order of the members matters, since each is built from those above it. The store writes
// through `disk`, which can fail on demand, while the service reaches the file of the copy through
// `files`, so a test can break the saves and leave the copy readable.
struct CloudEmulator : testing::Test {
    TemporaryFolder folder;
    Files files{folder.Path()};
    InMemoryPlayerPrefsManager prefs;
    UidGenerator uids;
    Clock clock;
    FrameLoop loop{clock};
    Timers timers{loop, clock};
    save_folder::AppVersion version;
    save_folder::PlayerParameters parameters;
    DateTimeService dateTime{clock};
    SignalBus bus;
    LoadWindow window;
    SaveNews news;
    // With this limit the disk works normally until a test calls FailAfter.
    FailingFiles disk{files, std::numeric_limits<int>::max(), {"No space left on device", true, true}};
    StateStore store{disk, loop, version, prefs, dateTime, news};
    SandboxGameLocalStorage sandbox{files, "/gameState.sandbox"};
    // There is no match, so SaveGame copies the stored state without saving one first.
    EmulatorCloudPersistenceService cloud{store,   parameters, files,  prefs, sandbox, window,
                                          version, dateTime,   timers, bus,   nullptr};

    Subscriptions heard;
    std::vector<std::string> alerts;
    SignalConfirmation asked;

    CloudEmulator() {
        heard += bus.Declare<SignalAlert>();
        heard += bus.Declare<SignalConfirmation>();
        // No window listens in these tests, so this signal may go unheard.
        heard += bus.Declare<SignalOpenWindow>({.id = EWindowLayer::Project, .subscriberNeeded = false});
        heard += bus.Subscribe<SignalAlert>([this](auto& alert) { alerts.push_back(alert.Message); });
        // Keeps the question instead of answering it. A test confirms by calling ExecuteAction.
        heard += bus.Subscribe<SignalConfirmation>([this](auto& question) { asked = question; });
        clock.UtcNow(DateTimeOffset::FromUnixTimeMilliseconds(1'716'834'605'000).utc);
    }
    void Play(int coins) {
        // The item with uid 700 is the highest number in this state, so after a restore the next
        // new uid should be 701.
        auto state = std::make_shared<GeneralState>(
            GeneralState{.PlayerAttributes = {.Coins = coins}, .ContainerItems = {{.Uid = Uid{700}}}});
        store.Save("generalState", state, TypeOf<GeneralState>(), {}, {});
    }
    /// Saves the player and some locations, all with the same number.
    void Play(int number, std::initializer_list<ELocationType> locations) {
        Play(number);
        for (ELocationType location : locations) {
            // The number is hidden in the uid of the location: 7 becomes 807, and Saved subtracts
            // 800 again.
            auto state = std::make_shared<LocationState>(
                LocationState{.Location = {.Uid = Uid{800 + static_cast<uint32_t>(number)}}});
            store.Save(NameOf(location), state, TypeOf<LocationState>(), {}, {});
        }
        Coins(); // waits for the end of the save
    }
    /// Returns the numbers that the next start would load: of the player, and of each location. 0 means that there is
    /// no save.
    std::vector<int> Saved(std::initializer_list<ELocationType> locations) {
        // A new store has nothing in memory, and it reads through `files`, so failures set on
        // `disk` do not disturb the check.
        StateStore next{files, loop, version, prefs, dateTime, news};
        auto player =
            std::static_pointer_cast<GeneralState>(next.Load("generalState", TypeOf<GeneralState>(), {}).state);
        std::vector numbers{*player->PlayerAttributes.Coins};
        for (ELocationType location : locations) {
            auto state =
                std::static_pointer_cast<LocationState>(next.Load(NameOf(location), TypeOf<LocationState>(), {}).state);
            numbers.push_back(state ? static_cast<int>(state->Location.Uid->value) - 800 : 0);
        }
        return numbers;
    }
    void Restore() {
        cloud.RestoreSavingsFromFile();
        asked.ExecuteAction();
        // A little longer than the two seconds that the service waits before it restores.
        Wait(2.1f);
    }
    // Asks the running store and not the disk, so it returns what the game would continue with.
    // Without a save the result is 0.
    int Coins() {
        auto state =
            std::static_pointer_cast<GeneralState>(store.Load("generalState", TypeOf<GeneralState>(), {}).state);
        return state ? *state->PlayerAttributes.Coins : 0;
    }
    // First lets game time pass in steps of 0.1 s. Then frames without length follow, with real
    // pauses between them, until the loading window closes, because saving may need real time. The
    // limit of 1000 rounds keeps a hanging action from blocking the tests forever.
    void Wait(float seconds) {
        for (float passed = 0; passed < seconds; passed += 0.1f) loop.Step(0.1f);
        for (int i = 0; i < 1000 && window.isShown; i++) {
            loop.Step(0);
            std::this_thread::sleep_for(std::chrono::milliseconds(1));
        }
    }
};

TEST_F(CloudEmulator, KeepsACopyAndRestoresIt) {
    int found = 0;
    auto check = [&] { cloud.CheckSavedGames([&] { found++; }); };
    check();
    EXPECT_THAT(alerts, ElementsAre("No saving file."));

    Play(5);
    cloud.SaveGame();
    EXPECT_TRUE(window.isShown);
    Wait(1.1f);
    check();
    EXPECT_EQ(found, 1);
    Play(7);

    cloud.RestoreSavingsFromFile();
    // The clock starts at 18:30:05 and the copy is made one second later, hence 18:30:06.
    EXPECT_EQ(asked.Message, Format("Restore savings? \n\n\nSave file created time: 05/27/2024 18:30:06\nSave file app "
                                    "version: {0}\nCurrent app version: {0}",
                                    ThisGame::Version));
    // Asking alone changes nothing; the restore begins only after the answer.
    EXPECT_EQ(Coins(), 7);
    asked.ExecuteAction();
    Wait(2.1f);
    EXPECT_EQ(Coins(), 5);
    EXPECT_EQ(UidGenerator::Next(), Uid{701}) << "a new entity must not get the number of a restored one";
    EXPECT_THAT(alerts.back(), EndsWith("successfully restored from a save file."));

    cloud.DeleteSaveFile([&] { found = 100; });
    asked.ExecuteAction();
    Wait(1.1f);
    EXPECT_EQ(found, 100);
    EXPECT_EQ(alerts.back(), "Save file have been removed.");
    check();
    EXPECT_EQ(alerts.back(), "No saving file.");
}

/// Each letter was a separate step in older games. Twelve of these steps would complete today's quest at once.
TEST_F(CloudEmulator, ACopyOfAnOlderGameIsUpdated) {
    GeneralState old{.PlayerAttributes = {.Coins = 5},
                     .Quests = {{.InMission = EMissionId::RuralMail, .Index = 0, .QuestStep = 12}}};
    Play(7, {ELocationType::Station});
    // Version 1.9.1 is older than the game, so the restore upgrades the state. The copy has no
    // locations, and therefore Station keeps its 7 while the player goes back to 5.
    CloudSaveFile copy{std::make_shared<GeneralState>(old), nullptr, 1, {1, 9, 1}};
    JsonLocalStorage<CloudSaveFile>(files, "/brannowvale.save").Save(copy);
    Restore();
    auto state = std::static_pointer_cast<GeneralState>(store.Load("generalState", TypeOf<GeneralState>(), {}).state);
    EXPECT_EQ(state->Quests.at(0).QuestStep, 0);
    EXPECT_THAT(Saved({ELocationType::Station}), ElementsAre(5, 7)) << "older copies contain no locations";
}

TEST_F(CloudEmulator, ACopyLeavesFreeUidsForNewEntities) {
    // Only five below the largest 32-bit number, so counting on from here would soon run out of
    // uids.
    constexpr Uid Impossible{4'294'967'290};
    Play(3);
    auto restore = [&](const GeneralState& state) {
        JsonLocalStorage<CloudSaveFile>(files, "/brannowvale.save")
            .Save({std::make_shared<GeneralState>(state), nullptr, 1, version.GetVersion()});
        Restore();
    };
    // Here the impossible uid sits in the player's own state, and the whole copy is refused.
    restore({.PlayerAttributes = {.Coins = 4}, .AttributePoint = {.Uid = Impossible}});
    EXPECT_EQ(alerts.back(), "The copy of your game is damaged.");
    EXPECT_EQ(Coins(), 3);
    // In a list of items the same uid does not block the restore. It does not count as the highest
    // either, so numbering goes on after 700.
    restore({.PlayerAttributes = {.Coins = 5}, .ContainerItems = {{.Uid = Impossible}, {.Uid = Uid{700}}}});
    EXPECT_EQ(Coins(), 5);
    EXPECT_EQ(UidGenerator::Next(), Uid{701});
}

/// Otherwise, items that were taken from a location since the copy would be lost, and stored items would exist twice.
/// The disk fails, or the program is killed, at each step in turn.
TEST_F(CloudEmulator, ThePlayerAndAllLocationsAreRestoredTogether) {
    using enum ELocationType;
    LogCapture log;
    Play(5, {FishermanVillage, Home});
    cloud.SaveGame();
    Wait(1.1f);
    int steps = 0;
    // Each round lets the disk fail one step later, until a restore gets through without any
    // failure.
    for (bool hasFailed = true; hasFailed; steps++) {
        SCOPED_TRACE(steps);
        // Every round starts with 7 everywhere and 6 in the save before it, so a state taken from
        // the wrong save would stand out.
        for (int number : {6, 7}) Play(number, {FishermanVillage, Home, Station});
        disk.FailAfter(steps);
        Restore();
        hasFailed = disk.HasFailed();
        auto saved = Saved({FishermanVillage, Home, Station});
        // A failure may also come after the restored game is already in place, so 5 for the player
        // is accepted then as well. What counts is that the locations match the player. Station
        // was not in the copy and has to begin from scratch, which reads as 0.
        if (!hasFailed || saved[0] == 5) EXPECT_THAT(saved, ElementsAre(5, 5, 5, 0));
        else EXPECT_THAT(saved, ElementsAre(7, 7, 7, 7));
        disk.Heal();
    }
    // Makes sure that the loop has really interrupted the restore at many different points.
    EXPECT_GT(steps, 20);
    EXPECT_GT(UidGenerator::Next(), Uid{805}) << "a new entity must not get the number of a restored one";
    EXPECT_THAT(log.Errors(), Each(HasSubstr("No space left on device")));

    // Plays a start at which the restored game cannot be loaded. Going back must bring the state
    // from before the restore, for the player and all locations.
    store.BeginLoading();
    Coins();
    store.GoBack();
    EXPECT_THAT(Saved({FishermanVillage, Home, Station}), ElementsAre(7, 7, 7, 7)) << "the restored game does not load";
}

/// If the restored save did not name the purchase, the store would deliver the same goods again.
TEST_F(CloudEmulator, PurchasesInACopyAreNotDeliveredAgain) {
    auto state = std::make_shared<GeneralState>(GeneralState{.PlayerAttributes = {.Coins = 5}});
    store.Save("generalState", state, TypeOf<GeneralState>(), {"transaction"}, {});
    cloud.SaveGame();
    Wait(1.1f);
    // This save names no purchases, so the transaction found at the end can only come from the
    // copy.
    Play(7);
    Restore();
    EXPECT_THAT(store.Load("generalState", TypeOf<GeneralState>(), {}).purchases, ElementsAre("transaction"));
}

/// The player has not been to one of the restored locations yet. If it stayed, the boxes of missions might be empty.
TEST_F(CloudEmulator, NoLocationStaysIfARestoredGameDoesNotLoad) {
    using enum ELocationType;
    Play(5, {FishermanVillage, Home});
    cloud.SaveGame();
    Wait(1.1f);
    // Home is in the copy but has no save when the restore begins. Going back must therefore
    // remove it again, which gives 0 at the end.
    store.Delete("Home");
    for (int number : {6, 7}) Play(number, {FishermanVillage});
    Restore();
    EXPECT_THAT(Saved({FishermanVillage, Home}), ElementsAre(5, 5, 5));
    store.BeginLoading();
    Coins();
    store.GoBack();
    EXPECT_THAT(Saved({FishermanVillage, Home}), ElementsAre(7, 7, 0));
}

/// The disk cannot read the save of one location. The game keeps this file when the player tries again.
TEST_F(CloudEmulator, AnUnreadableLocationBlocksACopyOnlyOnce) {
    using enum ELocationType;
    LogCapture log;
    Play(5, {FishermanVillage, Home});
    cloud.SaveGame();
    Wait(1.1f);
    Play(7, {FishermanVillage, Home, Station});
    // Fails only for Station; all other files can be read.
    FailingFiles bad(files, 0, {"Input/output error", true, false, "Station", true});
    // A second store and service that see the failing disk, while `store` keeps working and
    // prepares the saves. Both services share the file of the copy and the bus, so `asked` and
    // `alerts` serve for both.
    StateStore next{bad, loop, version, prefs, dateTime, news};
    EmulatorCloudPersistenceService menu{next,    parameters, files,  prefs, sandbox, window,
                                         version, dateTime,   timers, bus,   nullptr};
    auto restore = [&] {
        menu.RestoreSavingsFromFile();
        asked.ExecuteAction();
        Wait(2.1f);
    };
    restore();
    EXPECT_THAT(alerts.back(), HasSubstr("Nothing was changed; please try again."));
    EXPECT_THAT(Saved({FishermanVillage, Home, Station}), ElementsAre(7, 7, 7, 7));
    // The second try moves the unreadable file to the folder `damaged` and goes on. Station is not
    // in the copy, so it begins from scratch.
    restore();
    EXPECT_THAT(alerts.back(), EndsWith("successfully restored from a save file."));
    EXPECT_THAT(Saved({FishermanVillage, Home, Station}), ElementsAre(5, 5, 5, 0));
    EXPECT_TRUE(files.Exists(folder.Path() / "damaged" / "Station"));

    // Gives Station a save again, so that the same two tries can be checked for making a copy.
    Play(8, {Station});
    bad.FailAfter(0);
    for (const char* told : {"Nothing was changed; please try again.", "A copy of your game has been saved."}) {
        menu.SaveGame();
        Wait(1.1f);
        EXPECT_THAT(alerts.back(), HasSubstr(told));
    }
}

TEST_F(CloudEmulator, FailuresAreNotReportedAsSuccess) {
    LogCapture log;
    Play(5);
    cloud.SaveGame();
    Wait(1.1f);
    EXPECT_THAT(alerts, ElementsAre("A copy of your game has been saved."));
    Play(7);
    alerts.clear();
    // Not even the first step of writing succeeds, although the copy itself can be read.
    disk.FailAfter(0);
    Restore();
    EXPECT_FALSE(window.isShown);
    EXPECT_THAT(alerts, ElementsAre("Your game has been restored, but it could not be saved."));
    // The restored state stays in the memory of the store even though the disk refused it.
    EXPECT_EQ(Coins(), 5) << "the player does not continue with the restored game";

    // A file that is not valid JSON is treated as no copy, and the callback for success must not
    // run.
    WriteSafely(files, folder.Path() / "brannowvale.save", "{ broken");
    cloud.CheckSavedGames([] { FAIL(); });
    EXPECT_EQ(alerts.back(), "No saving file.");
}

} // namespace
