/*
 * Tests the saves from the outside: a Game on a temporary folder saves and loads numbered states,
 * and the tests then look at the number that comes back and at the files on the disk. Some tests
 * place old or damaged files there first, and others replace the file system with one that fails
 * or stops midway. A new Game on the same folder stands for the next start of the program. The
 * last test combines these means and kills the work at each step.
 */
#include "engine/files/failing_files.h"
#include "engine/files/killed_files.h"
#include "model/records/mission_id.h"
#include "saves/highest_uid.h"
#include "saves/save_folder.h"

namespace {

using namespace save_folder;
using SaveFilesTest = SaveFolder;

// The two results that Game::Save returns, one for the general state and one for the location.
const std::vector<bool> BothSaved{true, true};

TEST_F(SaveFilesTest, ThePreviousStateIsKeptAsABackup) {
    Game game(*this, files);
    EXPECT_FALSE(game.general.Exists());
    EXPECT_EQ(game.General(), 0);
    EXPECT_EQ(game.Save(1), BothSaved);
    EXPECT_EQ(Names(), (std::set<std::string>{"generalState", "generalState.version", "Station", "Station.version"}));
    EXPECT_EQ(Text("generalState.version"), ThisGame::Version);
    EXPECT_EQ(game.Save(2), BothSaved);
    EXPECT_EQ(game.General(), 2);
    // Removes the current save but not its backup. Loading therefore falls back to state 1,
    // although Exists reports false.
    game.general.Remove();
    EXPECT_FALSE(game.general.Exists());
    EXPECT_EQ(game.General(), 1);
}

TEST_F(SaveFilesTest, EachMatchModeHasItsOwnFiles) {
    Game game(*this, files);
    game.Save(1);
    // The mode is part of the file names, so the save with number 2 must not touch the regular
    // files that hold number 1.
    mode.SetMode(EMatchMode::Waves);
    EXPECT_FALSE(game.general.Exists());
    game.Save(2);
    EXPECT_TRUE(Names().contains("generalState.waves.version"));
    mode.SetMode(EMatchMode::Regular);
    EXPECT_EQ(game.General(), 1);
}

TEST_F(SaveFilesTest, FilesOfEveryVersionAreRead) {
    // The three items cover the cases of the split before 1.0: item 10 lies in drop container 99,
    // item 11 in the player's inventory 5, and item 12 in no container.
    GeneralState old{.Inventory = {Uid{5}, Uid{1}, 20},
                     .Equipment = {Uid{6}},
                     .PlayerAttributes = {.Health = 50, .Thirst = 3, .Coins = 9, .TrainFuel = 4},
                     .ContainerItems = {{.Uid = Uid{10}, .InContainer = Uid{99}},
                                        {.Uid = Uid{11}, .InContainer = Uid{5}},
                                        {.Uid = Uid{12}}},
                     .Environment = {3600, ELocationType::Home},
                     .Traveler = {.Uid = Uid{2}},
                     .Perks = {{EPerkType::Medic, 2}},
                     .DropContainers = {{Uid{99}}},
                     .Skill = {Uid{8}, 1, 2, 3, 4, 5, 77},
                     .Doors = {{.Uid = Uid{98}}}};
    // Both quests are at step 4, but just the mail quest is changed by the upgrade. The other one
    // shows that its neighbours are left alone.
    old.Quests = {{EMissionId::RuralMail, 0, EQuestStatus::Running, 4}, {EMissionId::BobMedicine, 0, {}, 4}};
    old.PlayerAttributes.PerkPoints = 6;
    // Differs from the 77 in Skill, so the result tells which of the two fields the experience
    // came from.
    old.PlayerAttributes.Experience = 55;
    // Has the same values as Skill. The check below thus holds whether the points were read
    // directly or converted from Skill.
    old.AttributePoint = {Uid{8}, 1, 2, 3, 4, 5};

    for (const char* text : {"0.9.0", "1.0.0", "1.2.5", "1.3.0", "1.3.1", "1.4.0", "1.6.2", "1.7.0", "1.8.0", "1.9.0",
                             "1.9.1", "1.9.2", "1.9.3", "1.9.4", "1.9.5"}) {
        SCOPED_TRACE(text);
        Version from = Version::FromString(text);
        auto before = [&](int major, int minor, int patch) { return from < Version{major, minor, patch}; };
        // Files of the previous version, above all its backup, would otherwise take part in this
        // round.
        for (auto& name : Names()) std::filesystem::remove(folder.Path() / name);
        // Writes the same state in the layout of the old version, which leaves out the fields that
        // version did not know.
        std::string content = HexOf(old, from);
        Put("generalState", content);
        PutText("generalState.version", text);
        Game game(*this, files);
        auto state = game.general.Load();

        EXPECT_TRUE(SameFields(state->Inventory, old.Inventory));
        // Before 1.0 just item 11 stays with the player, as the other two belong to the world.
        EXPECT_EQ(state->ContainerItems.size(), before(1, 0, 0) ? 1u : 3u);
        EXPECT_EQ(state->ContainerItems.back().Uid, before(1, 0, 0) ? Uid{11} : Uid{12});
        auto& player = state->PlayerAttributes;
        EXPECT_EQ(player.Health, 50);
        // The upgrade fills this in for saves before 1.4. Later layouts have the field, and it
        // stays absent because the old state left it so.
        EXPECT_EQ(player.ActiveMaxThirst, before(1, 4, 0) ? std::optional(70.f) : std::nullopt);
        EXPECT_EQ(player.TrainFuel, before(1, 0, 0) ? std::nullopt : std::optional(4));
        EXPECT_EQ(player.PerkPoints, before(1, 3, 0) ? 0 : 6);
        // Before 1.3.1 the experience is taken from Skill.
        EXPECT_EQ(player.Experience, before(1, 3, 1) ? 77 : 55);
        EXPECT_EQ(state->Environment.LocationType, before(1, 0, 0) ? std::nullopt : std::optional(ELocationType::Home));
        EXPECT_TRUE(SameFields(state->AttributePoint, old.AttributePoint));
        EXPECT_EQ(state->Perks.size(), before(1, 3, 0) ? 0u : 1u);
        if (!before(1, 3, 0)) {
            EXPECT_EQ(state->Quests[0].QuestStep, before(1, 9, 3) ? 0 : 4) << "each letter was a step, and is none now";
            EXPECT_EQ(state->Quests[1].QuestStep, 4);
        }

        EXPECT_EQ(Text("generalState.version"), ThisGame::Version);
        if (before(1, 0, 0)) { // the general state contained the world too
            // Items 10 and 12, in their old order.
            std::vector items{old.ContainerItems[0], old.ContainerItems[2]};
            // The four zero bytes are the length of the empty list of inner drop containers. The
            // twelve at the end are three more empty lists: game drop containers, loots and
            // resources.
            std::string world = HexOf(old.DropContainers) + " 00 00 00 00 " + HexOf(items, from) + " " +
                                HexOf(old.Doors, from) + " 00 00 00 00 00 00 00 00 00 00 00 00";
            EXPECT_EQ(Hex(*files.Read(folder.Path() / "Lighthouse")), world);
        }
        EXPECT_EQ(Record("generalState"), HexOf(*state));
        // Loading a save with an older layout writes it again in the newest one, and the old bytes
        // become the backup. A save that already has the newest layout stays where it is.
        EXPECT_EQ(Hex(*files.Read(folder.Path() / (from < LayoutsOf(TypeOf<GeneralState>()).front() ? "generalState.bak"
                                                                                                    : "generalState"))),
                  content);
    }
    // Set in the round for 0.9.0, the one version in the list that moves the world out.
    EXPECT_EQ(prefs.GetValue<std::string>("Lighthouse.version"), "1.0.0");
}

TEST_F(SaveFilesTest, DoorsInOldSavesGetTheirLocationAsOwner) {
    // No owner and no location Uid are set, so any that appear after loading come from the
    // upgrade.
    LocationState old{.ContainerItems = {{.Uid = Uid{10}}},
                      .Doors = {{.Index = 1}, {.Index = 2}},
                      .Restorables = {{.Restored = true}}};
    // Both versions are older than 1.4, where owners were introduced, but they have different
    // layouts.
    for (const char* text : {"1.2.3", "1.3.1"}) {
        Put("Station", HexOf(old, Version::FromString(text)));
        prefs.SetValue("Station.version", text); // old versions kept the version there
        auto state = Game(*this, files).location.Load();
        ASSERT_TRUE(state->Location.Uid);
        // The upgrade must keep the order and the other fields of the doors.
        EXPECT_EQ(state->Doors[1].Index, 2);
        for (auto& door : state->Doors) EXPECT_EQ(door.Owner, state->Location.Uid);
        EXPECT_TRUE(SameFields(state->ContainerItems, old.ContainerItems));
        EXPECT_TRUE(SameFields(state->Restorables, old.Restorables));
    }
}

TEST_F(SaveFilesTest, AFileIsReadByItsContentNotByItsNotedVersion) {
    GeneralState state{.Perks = {{EPerkType::Medic, 2}}};
    struct Case {
        const char *what, *noted;
        Version layout;
    };
    // In none of these cases does the noted version lead to the layout of the content. The perk
    // must still be found, and without an error in the log, since nothing is damaged.
    for (auto& [what, noted, layout] : {Case{"killed between the file and its version", "1.5.0", {1, 7, 0}},
                                        {"the other way round", "1.7.0", {1, 5, 0}},
                                        {"a broken version", "x", {1, 7, 0}},
                                        {"a newer game with the same layout", "3.0.0", {1, 7, 0}}}) {
        Put("generalState", HexOf(state, layout));
        PutText("generalState.version", noted);
        LogCapture log;
        auto loaded = Game(*this, files).general.Load();
        ASSERT_TRUE(loaded) << what;
        EXPECT_EQ(loaded->Perks.size(), 1u) << what;
        EXPECT_EQ(log.Errors().size(), 0u) << what;
    }
}

TEST_F(SaveFilesTest, UnreadableFilesAreKept) {
    LogCapture log;
    {
        Game game(*this, files);
        game.Save(1);
        // The second save turns the first into the backup, which is the state expected after the
        // damage.
        game.Save(2);
    }
    Put("generalState", "01 02 03");
    PutText("generalState.version.bak", "1.2.3"); // does not match the backup
    // The broken file is put aside and the backup takes its place, so the number falls from 2 to
    // 1.
    EXPECT_EQ(Game(*this, files).General(), 1);
    EXPECT_EQ(Hex(*files.Read(folder.Path() / "generalState.damaged")), "01 02 03");
    EXPECT_EQ(log.Errors().size(), 1u);
    EXPECT_EQ(Game(*this, files).General(), 1); // the file has valid content now
    // The count is still 1 because the second start finds the repaired file and has nothing to
    // report.
    EXPECT_EQ(log.Errors().size(), 1u);

    // Now the backup is unreadable too, so no general state is left to load.
    Put("generalState", "04");
    Put("generalState.bak", "05");
    Game game(*this, files);
    EXPECT_EQ(game.General(), 0);
    // Both files were moved into a folder, and the game starts anew with number 0.
    EXPECT_FALSE(game.general.Exists());
    EXPECT_EQ(Hex(*files.Read(folder.Path() / "damaged" / "generalState")), "04");
    EXPECT_EQ(Hex(*files.Read(folder.Path() / "damaged" / "generalState.bak")), "05");
    EXPECT_EQ(game.Location(), 0) << "the locations belong to the old game";
}

TEST_F(SaveFilesTest, AFullDiskIsReportedAndTheNextSaveWorks) {
    LogCapture log;
    FailingFiles disk(files, 1000, {"No space left on device", true, true});
    Game game(*this, disk);
    game.Save(1);
    // From here on the disk refuses to write, so both parts of the next save must report failure.
    disk.FailAfter(0);
    EXPECT_EQ(game.Save(2), (std::vector{false, false}));
    // Two failed saves lead to a single message.
    EXPECT_EQ(log.Errors().size(), 1u);
    // Reads through the healthy file system, as a new start would, and finds the state from before
    // the failure.
    EXPECT_EQ(Game(*this, files).General(), 1);
    disk.Heal();
    EXPECT_EQ(game.Save(3), BothSaved);
    EXPECT_EQ(game.General(), 3);
}

TEST_F(SaveFilesTest, OnlyTheLastOfSeveralWaitingStatesIsSaved) {
    Game game(*this, files);
    int told = 0;
    // The three saves are requested without waiting for any of them.
    for (int number : {1, 2, 3})
        game.general.Save(std::make_shared<GeneralState>(GeneralState{.Inventory = {.Capacity = number}}),
                          [&](bool saved) { told += saved; });
    EXPECT_EQ(game.General(), 3);
    // The callers of the replaced states are told of success too, since a newer state has been
    // saved in their place.
    EXPECT_EQ(told, 3);
    // A second write would have turned the first into a backup. Its absence shows that one write
    // was enough.
    EXPECT_FALSE(Names().contains("generalState.bak"));
}

TEST_F(SaveFilesTest, TheGameEndsOnlyAfterItsSavesAreWritten) {
    {
        Game game(*this, files);
        // Nothing waits for this save explicitly. The end of the scope destroys the Game, which
        // must finish the write first.
        game.general.Save(std::make_shared<GeneralState>(GeneralState{.Inventory = {.Capacity = 7}}), {});
    }
    EXPECT_EQ(Game(*this, files).General(), 7);
}

TEST_F(SaveFilesTest, ALocationThatWasNotReadIsNotSaved) {
    Game(*this, files).Save(1);
    // This second Game knows that a location file exists but has not loaded it.
    Game game(*this, files);
    EXPECT_TRUE(game.location.Exists());
    bool told = false;
    // Saving this empty location would overwrite number 1. The callback must still run, or a
    // caller that waits for it would never go on.
    game.location.Save(std::make_shared<LocationState>(), [&](bool) { told = true; });
    EXPECT_TRUE(told);
    EXPECT_EQ(game.Location(), 1);
}

/// The end of a save may start the next one while the location is being read.
TEST_F(SaveFilesTest, ALocationIsNotSavedWhileItIsRead) {
    Game(*this, files).Save(1);
    Game game(*this, files);
    // The callback requests an empty location while the call below is loading the real one.
    game.general.Save(std::make_shared<GeneralState>(),
                      [&](bool) { game.location.Save(std::make_shared<LocationState>(), {}); });
    EXPECT_EQ(game.Location(), 1);
    // The second read shows that the file itself was not replaced by the empty location.
    EXPECT_EQ(game.Location(), 1);
}

TEST_F(SaveFilesTest, AnOlderGameDoesNotLoadNewerSaves) {
    // The files of this test are empty, so the mere version of the running game, older than the
    // newest layout, is what makes the constructor throw.
    version.version = {1, 6, 9};
    EXPECT_THROW(Game(*this, files), std::logic_error);
}

TEST_F(SaveFilesTest, TheHighestUidIsFound) {
    // Without any saves the result is 0.
    EXPECT_EQ(HighestSavedUid(files), 0u);
    // Both the item's own Uid and the Uid of its container are below the expected 50.
    Put("generalState", HexOf(GeneralState{.ContainerItems = {{.Uid = Uid{12}, .InContainer = Uid{40}}}}));
    // The highest valid number is in a backup with an old layout, so the search must read both.
    Put("Home.bak", HexOf(LocationState{.Doors = {{.Uid = Uid{50}}}}, {1, 3, 0}));
    // Too short to be a location. It must not stop the search.
    Put("Station", "01");
    // Impossible numbers are ignored. After them, no number would be left for new entities.
    Put("SheriffShelter", HexOf(LocationState{.Doors = {{.Uid = Uid{4'294'967'290}}, {.Uid = Uid{2'147'483'648}}}}));
    EXPECT_EQ(HighestSavedUid(files), 50u);
}

/// The most important test: whenever the program is killed, the next start finds the complete old or the complete new
/// state.
TEST_F(SaveFilesTest, NothingIsLostIfTheGameIsKilledAtAnyMoment) {
    // Before prepares the folder, and work is the part that gets killed. Old and fresh are the
    // numbers that may be found afterwards.
    struct Case {
        const char* what;
        std::function<void()> before;
        std::function<void(Game&)> work;
        int old, fresh;
    };
    // Uses the undisturbed file system, so these saves are complete.
    auto save = [this](int number) { Game(*this, files).Save(number); };
    const Case cases[] = {
        {"the first save", [] {}, [](Game& game) { game.Save(2); }, 0, 2},
        {"a later save", [&] { save(1); }, [](Game& game) { game.Save(2); }, 1, 2},
        {"the first save of a newer game",
         [&] {
             // This runs again for each step, so the version that the last lines raised must first
             // be set back.
             version.version = Version::FromString(ThisGame::Version);
             save(1);
             version.version = {1, 10, 0};
         },
         [](Game& game) { game.Save(2); }, 1, 2},
        {"reading old files",
         [&] {
             // Loading rewrites this file in the newest layout. The number is 1 before and after,
             // so any other result means that the state was lost on the way.
             Put("generalState", HexOf(GeneralState{.Inventory = {.Capacity = 1}}, {1, 3, 0}));
             Put("Station", HexOf(LocationState{.Location = {Uid{1}}}));
         },
         [](Game& game) { game.General(), game.Location(); }, 1, 1},
        {"reading a damaged file",
         [&] {
             // After two saves the backups hold 1. Both current files are then damaged, so that
             // the two parts must fall back to the same number.
             save(1);
             save(2);
             Put("generalState", "01 02 03");
             Put("Station", "");
         },
         [](Game& game) { game.General(), game.Location(); }, 1, 1},
    };
    for (auto& c : cases) {
        SCOPED_TRACE(c.what);
        int steps = 0;
        // Prepares the folder, runs the work up to the next step and checks the result, again and
        // again until the work gets through.
        KilledFiles::AtEveryStep(
            files,
            [&] {
                // Lists and ".tmp" files of the previous round would otherwise be completed in
                // this one.
                for (auto& name : Names()) std::filesystem::remove(folder.Path() / name);
                c.before();
            },
            [&](IFiles& killed) {
                LogCapture log;
                Game game(*this, killed);
                c.work(game);
            },
            [&](bool finished) {
                SCOPED_TRACE(steps++);
                LogCapture log;
                // The first start may have to complete or repair the files. The second shows that
                // its result lasts.
                for (int start = 0; start < 2; start++) {
                    Game game(*this, files);
                    int general = game.General();
                    // A new general state with an old location would be a mixture of two saves,
                    // even if each file is valid.
                    EXPECT_EQ(game.Location(), general);
                    // The old number is acceptable just as long as the work was cut short.
                    EXPECT_TRUE(general == c.fresh || (general == c.old && !finished)) << general;
                }
                // Leftovers of the killed write must not disturb the next save.
                save(3);
                EXPECT_EQ(Game(*this, files).General(), 3);
            });
        // Makes sure that the work was really interrupted at several points, as the checks above
        // would also pass if it had not been.
        EXPECT_GT(steps, 3);
    }
}

} // namespace
