// Whatever the disk does, and whatever was changed in the folder: the old save or the new one must still load.
#include "engine/files/failing_files.h"
#include "engine/files/killed_files.h"
#include "engine/files/preferences_file.h"
#include "engine/files/temporary_folder.h"
#include "saves/highest_uid.h"
#include "saves/save_folder.h"

namespace {

using namespace save_folder;

// Puts a save folder into a bad state or lets the disk fail, and then checks what the next start
// can still load. Most tests begin with the saves 1 and 2, so that each state has a current file
// with number 2 and a backup with number 1. `General` and `Location` return the number of the
// state they load, or 0 if the match begins anew, and so the numbers show which file was used. A
// second `Game` on the same folder stands for a restart of the program. `Play` is the session that
// `AnyFailureOfTheDiskLeavesAReadableSave` repeats with the fault one disk step later each time.
struct TroubleTest : SaveFolder {
    void Clear() {
        // Some cases put folders where files belong, so a plain `remove` would fail on those that
        // are not empty.
        for (auto& name : Names()) std::filesystem::remove_all(folder.Path() / name);
    }
    /// Starts, saves a match, and travels to another location. The saves 1 and 2 exist already.
    void Play(IFiles& disk) {
        LogCapture log;
        Clock clock;
        FrameLoop loop{clock};
        Preferences preferences(disk, loop);
        preferences.SetInt("coins", 3);
        UidGenerator numbers(disk, [&] { return HighestSavedUid(disk); });
        UidGenerator::Next();
        Game game(*this, disk);
        try {
            // Both saves exist, so 0 would mean that a failing disk was mistaken for an empty one.
            // `SaveError` is the correct answer to a save that cannot be read now.
            if (!game.General()) FAIL() << "a new game begins over the old one";
        } catch (const SaveError&) {
            return; // the player stays in the menu
        }
        try {
            game.Save(3);
        } catch (const SaveError&) { // the location looks new and is not saved
        }
        LocationStateDao next(game.store, mode, ELocationType::Home);
        try {
            next.Load();
        } catch (const SaveError&) {}
        // Nothing waits for this save here. It is completed when `game` is destroyed at the end of
        // the function, so the caller sees its result, and a run without a failure ends with
        // general state 4.
        game.general.Save(std::make_shared<GeneralState>(GeneralState{.Inventory = {.Capacity = 4}}), {});
    }
};

TEST_F(TroubleTest, AnyFailureOfTheDiskLeavesAReadableSave) {
    TemporaryFolder saved;
    for (int number : {1, 2}) Game(*this, files).Save(number);
    std::filesystem::copy(folder.Path(), saved.Path(), std::filesystem::copy_options::recursive);
    for (auto& fault : {FailingFiles::Fault{"Input/output error", false, false},
                        {"No space left on device", true, true},
                        {"Permission denied", true, false}}) {
        SCOPED_TRACE(fault.reason);
        int steps = 0;
        // `steps` is how far the disk gets before it fails. The loop ends after the first run that
        // finishes before the fault is reached, so each step of the session has failed once by
        // then.
        for (bool hasFailed = true; hasFailed; steps++) {
            SCOPED_TRACE(steps);
            // The run before has changed the folder, so each run begins with the same copy of the
            // saves 1 and 2.
            Clear();
            std::filesystem::copy(saved.Path(), folder.Path(), std::filesystem::copy_options::recursive);
            FailingFiles disk(files, steps, fault);
            Play(disk);
            hasFailed = disk.HasFailed();

            LogCapture log;
            Game game(*this, files);
            int general = game.General(), location = game.Location();
            EXPECT_GT(general, 0);
            EXPECT_GT(location, 0);
            // `Play` saves the general state once more after both were saved as 3, so 4 with 3 is
            // a valid pair. A location newer than the general state would mean that states saved
            // together were torn apart.
            EXPECT_GE(general, location);
            // Falling back to an older save is allowed only if the disk has failed. The
            // undisturbed run has to reach the last save.
            EXPECT_TRUE(hasFailed || general == 4);
        }
        // Guards the test itself: if the fault were not reached at all, the loop would end after
        // one run and prove nothing.
        EXPECT_GT(steps, 30);
    }
}

TEST_F(TroubleTest, AStartHandlesEachKindOfDamage) {
    auto path = [this](const char* name) { return folder.Path() / name; };
    auto remove = [&](const char* name) { std::filesystem::remove(path(name)); };
    struct Case {
        const char* what;
        std::function<void()> touch;
        int general; // -1: no match begins, and nothing changes
        std::string_view told;
    };
    // After two saves, 2 means that the file was used, 1 that the backup replaced it, and 0 that a
    // new game began. An empty `told` means that the player gets no message.
    const Case cases[] = {
        {"nothing wrong", [] {}, 2, ""},
        {"the file is gone", [&] { remove("generalState"); }, 1, ""},
        {"a folder in its place",
         [&] {
             remove("generalState");
             files.MakeFolder(path("generalState"));
         },
         1, "damaged"},
        {"a link in its place",
         [&] {
             files.Replace(path("generalState"), path("elsewhere"));
             // The link leads to the intact save 2, and still the backup is expected: a link is
             // refused whatever it points to.
             std::filesystem::create_symlink("elsewhere", path("generalState"));
         },
         1, "damaged"},
        {"folders all over the place",
         [&] {
             for (auto name : {"generalState", "generalState.bak"}) {
                 remove(name);
                 files.MakeFolder(path(name));
             }
         },
         0, "damaged"},
        {"empty saves",
         [&] {
             // A state with nothing in it is well-formed but counts as damaged here. As the backup
             // is the same, only a new game remains, and the player is told.
             for (auto name : {"generalState", "generalState.bak"}) Put(name, HexOf(GeneralState()));
         },
         0, "damaged"},
        {"an impossible Uid of the player's inventory",
         [&] { Put("generalState", HexOf(GeneralState{.Inventory = {.Uid = Uid{4'294'967'290}, .Capacity = 2}})); }, 1,
         "damaged"},
        {"an impossible Uid of an item",
         [&] {
             // Compare the case before: an impossible Uid of the inventory costs the whole file,
             // but one of a single item does not. Save 2 is still used, without a message.
             GeneralState state{.Inventory = {.Capacity = 2}, .ContainerItems = {{.Uid = Uid{4'294'967'290}}}};
             Put("generalState", HexOf(state));
         },
         2, ""},
        {"a newer game has saved",
         [&] {
             // Bytes follow that this game does not know, and the version file names a newer game.
             // The save must be refused, not taken for a damaged one, or the progress made in the
             // newer game would be replaced by the backup.
             Put("generalState", HexOf(GeneralState()) + " 07 07 07");
             PutText("generalState.version", "9.1.0");
         },
         -1, ""},
        {"a list of files that are not saves",
         [&] {
             PutText("letter.tmp", "run me");
             PutText("../letter.tmp", "run me");
             // Each name here has a `.tmp` file or points out of the folder. If the list were
             // followed blindly, `letter.tmp` would become `letter`, and `../letter.tmp` would do
             // the same outside the save folder. The check of the three names at the end of the
             // loop would notice it.
             PutText("save", "letter\n../letter\npreferences.json\n");
             PutText("preferences.json.tmp", "{}");
         },
         2, ""},
        {"a folder in the place of the list", [&] { files.MakeFolder(path("save")); }, 2, ""},
        {"a list of 300 MB",
         [&] {
             PutText("save", "");
             // Lengthens the file with zeros. A start must cope with the size and still load save
             // 2.
             std::filesystem::resize_file(path("save"), 300'000'000);
         },
         2, ""},
        {"a version that is no number", [&] { PutText("generalState.version", "x"); }, 2, ""},
        {"a version that no game will reach", [&] { PutText("generalState.version", "44444441.0.0"); }, 2, ""},
    };
    for (auto& [what, touch, expected, told] : cases) {
        SCOPED_TRACE(what);
        Clear();
        // Drops messages left from the case before, which would spoil the count below.
        news.Take();
        for (int number : {1, 2}) Game(*this, files).Save(number);
        touch();
        // Taken after `touch`, so that the comparison shows only what the start itself changes.
        auto before = Names();
        LogCapture log;
        Game game(*this, files);
        // Stays -1 if `General` throws, which is what the case of the newer game expects.
        int general = -1;
        try {
            general = game.General();
        } catch (const SaveError&) {
            EXPECT_EQ(Names(), before);
        }
        EXPECT_EQ(general, expected);
        auto texts = news.Take();
        EXPECT_EQ(texts.size(), told.empty() ? 0u : 1u);
        for (auto& text : texts) EXPECT_NE(text.find(told), std::string::npos) << text;
        for (auto name : {"letter", "../letter", "preferences.json"}) EXPECT_FALSE(files.Exists(path(name))) << name;
        // This file lies beside the save folder, where `Clear` does not reach it.
        std::filesystem::remove(path("../letter.tmp"));
    }
}

/// Only a file that was read can be called damaged. An error of the disk proves nothing.
TEST_F(TroubleTest, AnUnreadableDiskDamagesNothing) {
    for (int number : {1, 2}) Game(*this, files).Save(number);
    auto names = Names();
    FailingFiles disk(files, 0, {"Input/output error", true, false, "generalState"});
    LogCapture log;
    EXPECT_THROW(Game(*this, disk).General(), SaveError);
    // Neither set aside as damaged nor replaced by the backup: the names are the same as before
    // the error.
    EXPECT_EQ(Names(), names);
    EXPECT_EQ(Game(*this, files).General(), 2);
}

/// The location's file has a bad sector. While the file is moved away, the program may be killed, or the disk may
/// refuse a step.
TEST_F(TroubleTest, ALocationThatCannotBeReadFallsBackToItsBackup) {
    constexpr int Never = std::numeric_limits<int>::max();
    constexpr FailingFiles::Fault BadSector{"Input/output error", true, false, "Station", true},
        Full{"No space left on device", false, true};
    LogCapture log;
    auto prepare = [this] {
        Clear();
        for (int number : {1, 2}) Game(*this, files).Save(number);
    };
    auto play = [&](IFiles& disk) { // tries until the match begins
        // The bad sector belongs to the old file, not to its name. Once `Station` has been moved
        // away, whatever takes its place must be readable, so the fault is switched off.
        bool isMoved = !disk.Exists(folder.Path() / "Station");
        FailingFiles bad(disk, isMoved ? Never : 0, BadSector);
        Game game(*this, bad);
        // The first failed try only warns the player, and a later one moves the file away. Four
        // tries therefore leave room for a step that the disk refuses in between.
        for (int tries = 0; tries < 4; tries++) {
            try {
                game.location.LoadAhead(true);
                return game.Location();
            } catch (const SaveError&) {}
        }
        return -1;
    };
    int steps = 0;
    // `play` is cut off at one step after another. The check then plays on with the folder as it
    // was left, and must still arrive with the backup, number 1.
    KilledFiles::AtEveryStep(files, prepare, play, [&](bool) {
        SCOPED_TRACE(steps++);
        EXPECT_EQ(play(files), 1);
    });
    EXPECT_GT(steps, 4);
    steps = 0;
    for (bool hasFailed = true; hasFailed; steps++) {
        SCOPED_TRACE(steps);
        prepare();
        // Now the program survives, but the disk refuses a step. Again the fault moves on by one
        // step in each run, until a run does not reach it.
        FailingFiles disk(files, steps, Full);
        EXPECT_EQ(play(disk), 1);
        hasFailed = disk.HasFailed();
    }
    prepare();
    // Here `play` makes `Station` unreadable and this disk does the same to its backup. The
    // location then begins from scratch, which gives 0.
    FailingFiles disk(files, 0, {"Input/output error", true, false, "Station.bak", true});
    EXPECT_EQ(play(disk), 0) << "the player is locked out if the backup cannot be read either";
}

/// After the warning, the player starts the game again in another location, and sets out once more.
TEST_F(TroubleTest, OneWarningIsEnoughForAnUnreadableLocation) {
    for (int number : {1, 2}) Game(*this, files).Save(number);
    FailingFiles disk(files, 0, {"Input/output error", true, false, "Station", true});
    LogCapture log;
    EXPECT_THROW(Game(*this, disk).location.LoadAhead(true), SaveError);
    Game game(*this, disk);
    // Reading another location successfully must not make the store forget the warning about
    // `Station`. Otherwise the next line would warn again and throw.
    LocationStateDao(game.store, mode, ELocationType::Home).LoadAhead(true);
    game.location.LoadAhead(true);
    EXPECT_EQ(game.Location(), 1) << "the previous save is not used";
}

/// The disk fails after the trip has begun.
TEST_F(TroubleTest, ALocationReadInAdvanceNeedsNoDisk) {
    Game(*this, files).Save(1);
    FailingFiles disk(files, std::numeric_limits<int>::max(), {"Input/output error", true, false});
    LogCapture log;
    Game game(*this, disk);
    game.location.LoadAhead(false);
    disk.FailAfter(0);
    // Another object for the same location gets the result too, because the store keeps it by file
    // name. This call also uses it up.
    EXPECT_EQ(LocationStateDao(game.store, mode, ELocationType::Station).Load()->Location.Uid, Uid{1});
    EXPECT_THROW(game.Location(), SaveError) << "only one call uses the file that was read ahead";
    EXPECT_THROW(game.location.LoadAhead(false), SaveError);
    disk.Heal();

    game.Location();
    game.location.LoadAhead(false);
    game.location.Save(std::make_shared<LocationState>(LocationState{.Location = {Uid{2}}}), {});
    // The result read ahead still contains number 1. `Save` has to discard it, or the player would
    // return to the older state.
    EXPECT_EQ(game.Location(), 2) << "the location was saved after it had been read ahead";
}

/// The disk is full while the player leaves a location. Then they quit, or make room and play on.
TEST_F(TroubleTest, AFailedSaveIsRepeatedWithTheNextSave) {
    LogCapture log;
    for (bool quits : {false, true}) {
        SCOPED_TRACE(quits);
        Clear();
        Game(*this, files).Save(1);
        FailingFiles disk(files, std::numeric_limits<int>::max(), {"No space left on device", true, true});
        {
            Game game(*this, disk);
            disk.FailAfter(0);
            EXPECT_EQ(game.Save(2), (std::vector{false, false}));
            // Nothing reached the disk, so these numbers come from the states that the store keeps
            // in memory. The next line but one opens the files themselves and still finds 1.
            EXPECT_EQ(game.General(), 2) << "the player continues with the states that could not be written";
            EXPECT_EQ(game.Location(), 2);
            EXPECT_EQ(Game(*this, files).General(), 1);
            disk.Heal();
            if (!quits) { // the player is elsewhere, so this location is not saved again
                game.general.Save(std::make_shared<GeneralState>(GeneralState{.Inventory = {.Capacity = 3}}), {});
                EXPECT_EQ(game.General(), 3);
                // Only the general state was saved this time. That the location is now 2 on the
                // disk shows that the refused state was written along with it.
                EXPECT_EQ(Game(*this, files).Location(), 2);
            }
        }
        // A player who quits makes no further save, but destroying `game` writes the refused
        // states to the healed disk: 2 and 2. Otherwise the files contain 3 and 2.
        EXPECT_EQ(Game(*this, files).General(), quits ? 2 : 3);
        EXPECT_EQ(Game(*this, files).Location(), 2);
    }
}

TEST_F(TroubleTest, AFlippedBitIsNoticed) {
    for (int number : {1, 2}) Game(*this, files).Save(number);
    auto good = *files.Read(folder.Path() / "generalState");
    LogCapture log;
    for (size_t bit = 0; bit < good.size() * 8; bit++) {
        auto bad = good;
        // Bit 11, for example, is bit 3 of byte 1. One flipped bit anywhere in the file, even in a
        // part that holds no game values, must lead to the backup.
        bad[bit / 8] ^= static_cast<uint8_t>(1 << bit % 8);
        files.Write(folder.Path() / "generalState", bad);
        ASSERT_EQ(Game(*this, files).General(), 1) << "bit " << bit;
        // Frees the name for the next round, so that files set aside do not pile up.
        std::filesystem::remove(folder.Path() / "generalState.damaged");
    }
}

TEST_F(TroubleTest, FoldersInPlaceOfFilesDoNotStopASave) {
    // Without a newer version, the version files would not be written.
    auto newerGame = [this](int number) { version.version = {1, 10, number}; };
    for (int number : {1, 2}) {
        newerGame(number);
        Game(*this, files).Save(number);
    }
    auto names = Names();
    for (auto& name : Names()) names.insert(name + ".tmp");
    names.insert({"save", "save.tmp"});
    int number = 2;
    for (auto& name : names) {
        SCOPED_TRACE(name);
        Game game(*this, files);
        // Also checks the round before: its save must be complete although a folder was in the
        // way.
        ASSERT_EQ(game.General(), number);
        game.Location();
        // Does nothing if there is no such file, as with most of the `.tmp` names.
        std::filesystem::remove(folder.Path() / name);
        // The folder has content, so it can be neither deleted like a file nor simply replaced. It
        // might belong to the player, so it has to survive under another name.
        files.MakeFolder(folder.Path() / name / "mine");
        LogCapture log;
        newerGame(++number);
        EXPECT_EQ(Game(*this, files).Save(number), (std::vector{true, true}));
        EXPECT_TRUE(files.Exists(folder.Path() / (name + ".damaged") / "mine"));
    }
    // Eight files of the two states and the list `save` make nine names, and each has a `.tmp`
    // twin. A new kind of file changes the count and shows up here.
    EXPECT_EQ(names.size(), 18u);
}

TEST_F(TroubleTest, AMatchThatDoesNotStartFallsBackToOlderSaves) {
    for (int number : {1, 2}) Game(*this, files).Save(number);
    Game game(*this, files);
    struct {
        int general, location;
        std::string_view told;
    } starts[] = {{2, 2, "the previous one took its place"},
                  {1, 1, "This place did not load"},
                  {1, 0, "a new one begins"},
                  {0, 0, "The game did not start"}};
    // Each `GoBack` prepares the next row. From 2 and 2, both backups take over: 1 and 1. No older
    // save is left, so first only the location is given up: 1 and 0. Then the general state goes
    // too: 0 and 0. In the last row nothing was loaded, so there is nothing to set aside.
    for (auto& [general, location, told] : starts) {
        game.store.BeginLoading();
        EXPECT_EQ(game.General(), general);
        EXPECT_EQ(game.Location(), location);
        EXPECT_EQ(game.Save(3), (std::vector{false, false})) << "nothing is saved while a match loads";
        EXPECT_NE(game.store.GoBack().find(told), std::string::npos) << told;
    }
    for (auto name : {"generalState.damaged", "damaged/generalState", "damaged/generalState.bak", "Station.damaged2"})
        EXPECT_TRUE(files.Exists(folder.Path() / name)) << name;
    // Going back does not end the loading, so saves are refused until this call.
    game.store.EndLoading();
    EXPECT_EQ(game.Save(3), (std::vector{true, true}));
}

/// The last save was one of the wave mode, which has its own files.
TEST_F(TroubleTest, OnlySavesOfTheSameMatchModeGoBackTogether) {
    Game game(*this, files);
    game.Save(1);
    mode.SetMode(EMatchMode::Waves);
    for (int number : {2, 3}) game.Save(number);
    mode.SetMode(EMatchMode::Regular);
    game.store.BeginLoading();
    game.General();
    game.Location();
    // The regular match has a single save and no backup, so only its location is given up.
    EXPECT_NE(game.store.GoBack().find("This place did not load"), std::string::npos);
    mode.SetMode(EMatchMode::Waves);
    // If the wave files had gone back as well, this would be 2.
    EXPECT_EQ(game.General(), 3);
}

TEST_F(TroubleTest, OnlyAReadableBackupReplacesASave) {
    for (int number : {1, 2}) Game(*this, files).Save(number);
    for (auto name : {"generalState.bak", "Station.bak"}) PutText(name, "nothing");
    Game game(*this, files);
    game.store.BeginLoading();
    game.General();
    game.Location();
    EXPECT_NE(game.store.GoBack().find("This place did not load"), std::string::npos);
    // The general state stays at 2, because replacing it with an unreadable backup would lose the
    // last good save.
    EXPECT_EQ(game.General(), 2);
}

TEST_F(TroubleTest, ATrialReadsAndWritesNoSaves) {
    Game(*this, files).Save(1);
    Game game(*this, files);
    game.store.BeginLoading();
    EXPECT_EQ(game.General(), 1);
    game.store.BeginTrial();
    EXPECT_EQ(game.General(), 0);
    EXPECT_EQ(game.Save(2), (std::vector{false, false}));
    // `BeginTrial` keeps the set of loaded files, unlike `BeginLoading`, which clears it.
    EXPECT_TRUE(game.store.HasLoaded()) << "the save from before the trial can still be set aside";
    game.store.EndLoading();
    EXPECT_EQ(game.General(), 1);
}

/// Crafts and trips must not take longer than before.
TEST_F(TroubleTest, ACountdownNeverGrowsWhenTheClockIsSetBack) {
    constexpr int64_t Now = 2'000'000'000, Hour = 3600;
    auto at = [](int64_t seconds) { return std::chrono::system_clock::time_point(std::chrono::seconds(seconds)); };
    GeneralState state{.Traveler = {.Timestamp = Now + Hour}};
    {
        Game game(*this, files);
        game.clock.UtcNow(at(Now));
        game.general.Save(std::make_shared<GeneralState>(state), {});
    }
    // The countdown had an hour left when it was saved. With the clock set back 1000 hours, the
    // stored end would be 1001 hours away, so it is moved to one hour from now. Half an hour
    // later, 1800 seconds remain, and the stored end is unchanged.
    for (auto [now, left] : {std::pair(Now - 1000 * Hour, Hour), {Now, Hour}, {Now + Hour / 2, Hour / 2}}) {
        Game game(*this, files);
        game.clock.UtcNow(at(now));
        EXPECT_EQ(game.general.Load()->Traveler.Timestamp, now + left);
    }
    // An impossible time in a save must not crash the game either.
    for (int64_t savedAt : {std::numeric_limits<int64_t>::min(), std::numeric_limits<int64_t>::max()}) {
        ByteWriter record;
        record.Write(state);
        // Written directly, because a normal save takes its time from the clock. With these
        // extremes, a plain subtraction of the two times would overflow.
        files.Write(folder.Path() / "generalState", Sealed(record.ToArray(), {savedAt, {}}));
        Game game(*this, files);
        game.clock.UtcNow(at(Now));
        EXPECT_LE(game.general.Load()->Traveler.Timestamp, Now + Hour);
    }
}

TEST_F(TroubleTest, AFailingListenerDoesNotHideASaveFromOthers) {
    LogCapture log;
    Game game(*this, files);
    int told = 0;
    for (int i = 0; i < 2; i++)
        game.general.Save(std::make_shared<GeneralState>(), [&](bool) {
            told++;
            throw std::runtime_error("no window");
        });
    // Loading waits for the end of the running save, so both callbacks have been called before the
    // count is checked. The first one throws, and the second must still be told.
    game.location.Load();
    EXPECT_EQ(told, 2);
}

TEST_F(TroubleTest, ImpossibleValuesInASaveAreCorrected) {
    // `NAN` is neither below nor above any limit, so a check that only compares with the limits
    // would let it pass.
    GeneralState state{.Inventory = {.Capacity = 2'000'000'000}, .PlayerAttributes = {.Health = NAN, .Coins = -5}};
    state.Perks.resize(50'000);
    constexpr Uid Impossible{4'294'967'290};
    state.ContainerItems = {{.Uid = Impossible}, {.Uid = Uid{5}, .InContainer = Impossible}, {.Uid = Uid{6}}};
    for (int step : {-1, -7, 2'000'000'000}) state.Quests.push_back({.QuestStep = step});
    state.CraftStations = {{.Level = 1'000'000, .Timestamp = std::numeric_limits<int64_t>::max()}};
    Game(*this, files).general.Save(std::make_shared<GeneralState>(state), {});
    LogCapture log;
    auto loaded = Game(*this, files).general.Load();
    EXPECT_EQ(loaded->Inventory.Capacity, 1000);
    EXPECT_EQ(loaded->PlayerAttributes.Health, 0);
    EXPECT_EQ(loaded->PlayerAttributes.Coins, 0);
    EXPECT_EQ(loaded->Perks.size(), 20'000u);
    EXPECT_EQ(loaded->CraftStations[0].Level, 100);
    // The second item has a valid Uid of its own, but lies in an impossible container, so it is
    // cleared too. Cleared items keep their places in the list, which is why the intact one is
    // still at index 2.
    EXPECT_FALSE(loaded->ContainerItems[0].Uid || loaded->ContainerItems[1].Uid) << "an item has an impossible Uid";
    EXPECT_EQ(loaded->ContainerItems[2].Uid, Uid{6});
    EXPECT_EQ(loaded->Quests[0].QuestStep, -1) << "a new quest";
    // -7 is raised to the lowest step, -1, which itself is valid and must not be changed to 0.
    EXPECT_EQ(loaded->Quests[1].QuestStep, -1);
    EXPECT_EQ(loaded->Quests[2].QuestStep, 100);
    EXPECT_LT(*loaded->CraftStations[0].Timestamp, std::numeric_limits<int64_t>::max());
    EXPECT_TRUE(log.Has("Capacity"));
}

} // namespace
