/*
 * Runs the whole program without a window by stepping the engine frame by frame, and checks what a
 * player would find: loaded scenes, alerts, analytics, logged errors and files in the data folder.
 * `ProgramTest` plays with one program in a fresh folder. `SavedProgramTest` ends and restarts the
 * program on the same folder, and between runs it edits the save or hides game files. The last
 * test needs no running game and checks the bindings of the containers.
 */
#include "startup/program.h"

#include "engine/container/named_services.h"
#include "engine/ecs/context.h"
#include "engine/files/temporary_folder.h"
#include "engine/log/log.h"
#include "engine/windows/windows_controller.h"
#include "model/attribute.h"
#include "model/contexts.h"
#include "model/signal.h"
#include "model/systems/match_mode_service.h"
#include "model/travel.h"
#include "saves/save_records.h"
#include "saves/seal.h"
#include "startup/compositions.h"
#include "startup/start_watch.h"
#include "ui/menu/project_windows.h"
#include "ui/menu/scene_loading_manager.h"
#include "ui/popups/popups.h"
#include "world/tutorial_service.h"

#include <gtest/gtest.h>

namespace {

// The order of the members matters: the log captures from before the program is built, and the
// program is destroyed before its folder is.
struct ProgramTest : testing::Test {
    LogCapture log;
    TemporaryFolder folder;
    Program program{folder.Path()};

    /// Steps until a container runs. Fails after a time that is much longer than normal.
    void PlayUntil(const char* context) {
        // Starts anew with each call, so that a test sees the highest progress of its latest
        // loading only.
        mostLoaded = 0;
        // 1000 frames of 1/30 s are about 33 seconds of game time.
        for (int frame = 0; frame < 1000 && !IsUp(context); frame++) {
            program.engine.Step(1 / 30.f);
            // `Project()` dereferences the container it finds, so it must not be called before the
            // first scene has brought one.
            if (!ProgramContainer::Find(program.engine.scenes)) continue;
            auto progress = program.Project().Resolve<ILoadingProgressHolder>().Value();
            if (progress) mostLoaded = std::max(mostLoaded, progress->Progress());
        }
        EXPECT_TRUE(IsUp(context));
    }
    float mostLoaded = 0; // the highest progress in the loading window
    bool IsUp(const char* context) const {
        // A container that is filled is not enough: while the loading window still has a progress,
        // the scene does not count as up. The container is checked first because `Project()` needs
        // a loaded scene.
        auto* container = SceneContainer::Find(program.engine.scenes, context);
        return container && container->GetContainer() && !program.Project().Resolve<ILoadingProgressHolder>().Value();
    }
};

TEST_F(ProgramTest, TheSplashScreenLeadsToTheMenu) {
    program.Start();
    PlayUntil(SceneContexts::MENU_CONTEXT);
    EXPECT_EQ(program.engine.scenes.Loaded().size(), 1u);
    EXPECT_EQ(program.engine.scenes.Active().Name(), "Menu");
    // This is 0.75, the highest value seen after a frame. Progress made within a single frame is
    // not sampled.
    EXPECT_EQ(mostLoaded, 4.5f / 6);
    EXPECT_EQ(program.Project().Resolve<IWindowState>().CurrentWindowName(), "Empty");
    std::string switches;
    // Joins the reported switches in the order of their events, so a missing, repeated or
    // reordered one changes the text.
    for (auto& [name, parameters] : program.platform.analytics.events)
        if (auto* toggle = parameters.Find("toggle"))
            switches += Format("{0} {1}, ", toggle->AsText(), parameters["isOn"].AsBool());
    EXPECT_EQ(switches, "music True, soundFx True, vibration True, ");
    EXPECT_EQ(program.platform.notifications.channels.size(), 1u);
    EXPECT_EQ(log.Errors(), std::vector<std::string>());
}

/// A desktop computer filters the log and sends device IDs to analytics, unlike the editor.
TEST_F(ProgramTest, AMatchStartsOnADesktopComputer) {
    // The device is replaced before `Start`, so that everything created during the start sees the
    // desktop computer.
    program.engine.device = Device({.platform = EPlatform::LinuxPlayer});
    program.engine.device.isOnline = false; // so that the test calls no server
    program.Start("WaveModeLocation");
    PlayUntil(SceneContexts::GAME_CONTEXT);
    EXPECT_TRUE(program.engine.scenes.Find("WaveModeLocation"));
    // The mode follows from the `WaveLocationInstaller` in the scene, as nothing else in this test
    // sets it.
    EXPECT_EQ(program.Project().Resolve<IMatchModeService>().CurrentMode(), EMatchMode::Waves);
    EXPECT_FALSE(program.engine.scenes.FindObject("DebugView"));
    EXPECT_EQ(log.Errors(), std::vector<std::string>());
}

TEST_F(ProgramTest, ThePlayerCanEnterAndLeaveAMatch) {
    program.Start();
    PlayUntil(SceneContexts::MENU_CONTEXT);
    // The menu before the first match is the measure: after each round, the same number of objects
    // must be left.
    size_t objects = program.engine.scenes.ObjectCount();
    std::vector<AContext::Totals> first;
    for (int round = 0; round < 3; round++) {
        program.Project().Resolve<ISceneLoadingManager>().LoadGameFromMenu();
        PlayUntil(SceneContexts::GAME_CONTEXT);
        // The match consists of two scenes, the game and its location.
        EXPECT_EQ(program.engine.scenes.Loaded().size(), 2u);
        EXPECT_EQ(mostLoaded, 6.5f / 7); // all seven steps are counted
        program.Project().Resolve<ISceneLoadingManager>().LoadMenuFromGame();
        PlayUntil(SceneContexts::MENU_CONTEXT);
        EXPECT_EQ(program.engine.scenes.Loaded().size(), 1u);
        EXPECT_EQ(program.engine.scenes.ObjectCount(), objects);
        std::vector<AContext::Totals> left; // includes groups and their subscribers, which the next match uses again
        for (AContext* context : Contexts::sharedInstance().allContexts()) left.push_back(context->CountAll());
        // Rounds 0 and 1 overwrite `first`, so the comparison below is trivially true for them.
        // Only round 2 is really compared, namely with round 1.
        if (round < 2) first = left; // the second match needs more for its story than the first
        EXPECT_TRUE(left == first);
        // Groups may outlive a match, but entities may not, not even after the first round.
        EXPECT_TRUE(std::ranges::all_of(left, [](auto& totals) { return totals.entities == 0; }));
    }
    // The count covers all three rounds, so entering a match again must not report another new
    // game.
    EXPECT_EQ(
        std::ranges::count(program.platform.analytics.events, "game_new", [](auto& event) { return event.first; }), 1)
        << "a new game is reported more than once";
    EXPECT_EQ(log.Errors(), std::vector<std::string>());
}

TEST_F(ProgramTest, AMatchCanStartInAGivenLocation) {
    program.Start("Station");
    PlayUntil(SceneContexts::GAME_CONTEXT);
    EXPECT_TRUE(program.engine.scenes.Find("Station"));
    // The menu is loaded on the way to the location, and it must be gone once the match runs.
    EXPECT_FALSE(program.engine.scenes.Find("Menu"));
    EXPECT_EQ(log.Errors(), std::vector<std::string>());
}

// The exception comes out of `Start` itself, so no frame has to be stepped.
TEST_F(ProgramTest, AnUnknownSceneIsAnError) { EXPECT_THROW(program.Start("Nowhere"), DataError); }

/// Returns a scene that does not exist.
struct NowhereProvider final : ILocationSceneNameProvider {
    std::string SceneName() override { return "Nowhere"; }
};

TEST_F(ProgramTest, AFailedStartOfAMatchLeavesTheMenuUnchanged) {
    // Has to be in place before the program starts, so that the bindings made during the start can
    // take it into account.
    ResourceSubstitute::AddSubstitute<ILocationSceneNameProvider>(std::make_shared<NowhereProvider>());
    // The substitutes are static and would reach later tests. The subscription clears them when
    // the test ends, even if it ends early.
    Subscription restore([] { ResourceSubstitute::Clear(); });
    program.Start();
    PlayUntil(SceneContexts::MENU_CONTEXT);
    auto& scenes = program.Project().Resolve<ISceneLoadingManager>();
    scenes.LoadGameFromMenu();
    // A fixed number of frames, because `PlayUntil` could return at once while the menu is still
    // up.
    for (int frame = 0; frame < 20; frame++) program.engine.Step(1 / 30.f);
    EXPECT_EQ(log.Errors().size(), 1u);
    EXPECT_EQ(program.Project().Resolve<IWindowState>().CurrentWindowName(), "Alert") << "the player is not told why";
    // Neither the game scene nor half of a location may be left beside the menu.
    EXPECT_EQ(program.engine.scenes.Loaded().size(), 1u);

    scenes.LoadMenuFromGame(); // now to a scene that exists
    // The first request is still running, so this one is refused with an error. With the one from
    // the failed match, that makes two.
    scenes.LoadMenuFromGame();
    EXPECT_EQ(log.Errors().size(), 2u) << "two requests at once are accepted";
    PlayUntil(SceneContexts::MENU_CONTEXT);
}

TEST_F(ProgramTest, TheLoadingWindowRoundsHalfPercentsToEvenNumbers) {
    program.Start();
    PlayUntil(SceneContexts::MENU_CONTEXT);
    float progress = 0;
    // The lambda reads `progress` anew each time, so changing the variable is enough to move the
    // bar. `shown` must live as long as the window is needed.
    Subscription shown = program.Project().Resolve<ILoadingProgressHolder>().Show(
        std::make_shared<Progressable>([&] { return progress; }));
    // 62.5 becomes 62 and 63.5 becomes 64, both even. Rounding halves up would show 63% for the
    // first value.
    for (auto [value, text] : {std::pair(0.625f, "62% loaded"), {0.635f, "64% loaded"}, {0.875f, "88% loaded"}}) {
        progress = value;
        program.engine.Step(0.02f);
        EXPECT_EQ(program.Project().Resolve<LoadingView>().TextLoading->Value(), text);
    }
}

/// A player whose data folder was changed by hand.
struct SavedProgramTest : testing::Test {
    LogCapture log;
    TemporaryFolder folder;
    std::unique_ptr<Program> program;
    std::unique_ptr<TemporaryFolder> data; // replaces the shipped data if something must be missing

    /// Uses the shipped data without these files.
    void Lose(std::initializer_list<const char*> files) {
        data = std::make_unique<TemporaryFolder>();
        auto shipped = Resources::ShippedData();
        // A directory is visited before its contents, so the parent of each link already exists.
        for (auto& entry : std::filesystem::recursive_directory_iterator(shipped)) {
            auto path = data->Path() / std::filesystem::relative(entry.path(), shipped);
            if (entry.is_directory()) std::filesystem::create_directory(path);
            else std::filesystem::create_symlink(entry.path(), path);
        }
        // `remove` returns false if there was nothing to remove, so a misspelled name fails the
        // test instead of testing complete data.
        for (auto* file : files) EXPECT_TRUE(std::filesystem::remove(data->Path() / file)) << file;
    }
    void Start() {
        // The old program must end before the new one opens the same folder. The assignment alone
        // would build the new one first.
        program.reset();
        program = std::make_unique<Program>(folder.Path());
        // The resources are replaced after the constructor has run, so only what is loaded from
        // `Start` on can be missing.
        if (data) program->engine.resources = Resources(data->Path());
        program->Start();
        StepUntil([this] { return IsUp(SceneContexts::MENU_CONTEXT); });
    }
    void Play() {
        program->Project().Resolve<ISceneLoadingManager>().LoadGameFromMenu();
        // Being back in the menu also ends the wait, since that is where a failed match leads.
        // Callers must check which of the two is up.
        StepUntil([this] { return IsUp(SceneContexts::GAME_CONTEXT) || IsUp(SceneContexts::MENU_CONTEXT); });
    }
    void StepUntil(const std::function<bool()>& done) {
        // The first three frames are stepped without asking, because right after `Play` has
        // requested a match, the menu still counts as up and the wait would end too early.
        for (int frame = 0; frame < 2000 && (frame < 3 || !done()); frame++) program->engine.Step(1 / 30.f);
        EXPECT_TRUE(done());
    }
    bool IsUp(const char* context) const {
        auto* container = SceneContainer::Find(program->engine.scenes, context);
        return container && container->GetContainer() && !program->Project().Resolve<ILoadingProgressHolder>().Value();
    }
    /// The message in the menu.
    std::string Alert() const {
        auto* view = program->engine.scenes.FindFirst<AlertView>();
        // An empty text stands both for no alert and for an empty message.
        return view ? view->Message->Value() : "";
    }
    /// Plays until there are a save and a backup.
    void Save() {
        // An older backup would end the wait at once. With it removed, the file can only come from
        // a save made after this call.
        std::filesystem::remove(folder.Path() / "generalState.bak");
        StepUntil([this] {
            // The frames pass much faster than the time they simulate. The pause adds at least two
            // real seconds over the full 2000 frames, so that work outside the frames can finish.
            std::this_thread::sleep_for(std::chrono::milliseconds(1));
            return std::filesystem::exists(folder.Path() / "generalState.bak");
        });
    }
    // Opens the sealed save, changes its state and seals it again, so that the game can read it as
    // its own. The save must exist, and the program must have ended, or it could overwrite the
    // change.
    void Change(const std::function<void(GeneralState&)>& change) {
        auto file = folder.Path() / "generalState";
        Files files(folder.Path());
        auto content = *files.Read(file);
        auto state = ByteReader(Unseal(content)->record).Read<GeneralState>();
        change(state);
        ByteWriter writer;
        writer.Write(state);
        files.Write(file, Sealed(writer.ToArray(), {}));
    }
};

TEST_F(SavedProgramTest, APlayerWithASavedGameSkipsTheLessons) {
    Start();
    program->Project().Resolve<ITutorialService>().Complete();
    Play();
    Save();
    program.reset();
    // Whatever the preferences recorded about the tutorial is lost with them, so the save alone
    // has to prove that the player knows the game.
    std::filesystem::remove(folder.Path() / "preferences.json");
    Change([](GeneralState& state) { // neither the location nor the destination has a scene
        state.Environment.LocationType = ELocationType{77};
        state.Traveler.Timestamp = 5'000'000'000;
        state.Traveler.TravelTo = ELocationType{78};
    });
    Start();
    Play();
    EXPECT_TRUE(program->engine.scenes.Find("FishermanVillage"));
    // No signal for a new game means that the save was continued and not replaced by a fresh
    // start.
    EXPECT_FALSE(Contexts::sharedInstance().signal().GetGroup(SignalMatcher::SignalNewGame()).Count());
    EXPECT_FALSE(Contexts::sharedInstance().travel().travelerEntity()->isTraveling());
    // The folder is checked after the program has ended, so files that it writes at its end count
    // too.
    program.reset();
    EXPECT_FALSE(std::filesystem::exists(folder.Path() / "generalState.damaged"));
}

TEST_F(SavedProgramTest, AMatchStartsWhateverItsSaveContains) {
    Start();
    program->Project().Resolve<ITutorialService>().Complete();
    Play();
    Save();
    program.reset();
    Change([](GeneralState& state) { state.AttributePoint = {}; }); // the player has no `Uid`
    Start();
    Play();
    EXPECT_TRUE(IsUp(SceneContexts::GAME_CONTEXT));
    EXPECT_FALSE(std::filesystem::exists(folder.Path() / "generalState.damaged"));

    program.reset();
    // Directories in place of the save and its backup can be neither read nor overwritten like
    // files. The match must start nevertheless.
    for (auto name : {"generalState", "generalState.bak"}) {
        std::filesystem::remove(folder.Path() / name);
        std::filesystem::create_directory(folder.Path() / name);
    }
    Start();
    Play();
    EXPECT_TRUE(IsUp(SceneContexts::GAME_CONTEXT));
    // Shows that saving works again, which needs the names that the directories had blocked.
    Save();
    EXPECT_TRUE(std::filesystem::exists(folder.Path() / "damaged" / "generalState"));
}

/// Files can be missing after an interrupted update.
TEST_F(SavedProgramTest, TheSaveIsKeptIfGameFilesAreMissing) {
    Start();
    program->Project().Resolve<ITutorialService>().Complete();
    Play();
    Save();
    program.reset();
    // Comparing the names before and after reveals a save that was renamed, deleted or set aside.
    auto names = [this] {
        std::set<std::string> names;
        for (auto& entry : std::filesystem::directory_iterator(folder.Path())) names.insert(entry.path().filename());
        return names;
    };
    auto saved = names();
    for (auto [file, missing] : {std::pair("tables/MapGraph.json", "MapGraph.json is missing"),
                                 {"scenes/FishermanVillage.json", "FishermanVillage"},
                                 {"templates/world/door.json", "there is no template \"world/door\""}}) {
        SCOPED_TRACE(file);
        Lose({file});
        // The second start would behave differently if the first had changed the save or
        // remembered the failure.
        for (int start = 0; start < 2; start++) {
            Start();
            Play();
            EXPECT_TRUE(IsUp(SceneContexts::MENU_CONTEXT));
            EXPECT_TRUE(Alert().starts_with("The game cannot start: ")) << Alert();
            EXPECT_NE(Alert().find(missing), std::string::npos) << Alert();
        }
        program.reset();
        EXPECT_EQ(names(), saved);
    }
    // With the complete data back, the old save must continue as if nothing had happened.
    data.reset();
    Start();
    Play();
    EXPECT_TRUE(IsUp(SceneContexts::GAME_CONTEXT));
    EXPECT_FALSE(Contexts::sharedInstance().signal().GetGroup(SignalMatcher::SignalNewGame()).Count());
}

/// Missing data may be noticed at any moment of the start, even while the container is being filled.
TEST_F(SavedProgramTest, MissingGameFilesAreReportedInTheMenu) {
    for (auto* file : {"scenes/Game.json", "tables/ObjectBase.json", "templates/ui/GameCanvas.json"}) {
        SCOPED_TRACE(file);
        // Links all files, so that the menu starts with complete data. The file is removed only
        // before `Play`, which puts the failure into the start of the match.
        Lose({});
        Start();
        program->Project().Resolve<ITutorialService>().Complete();
        std::filesystem::remove(data->Path() / file);
        Play();
        EXPECT_TRUE(IsUp(SceneContexts::MENU_CONTEXT));
        EXPECT_TRUE(Alert().starts_with("The game cannot start: ")) << Alert();
    }
}

/// Without a menu, the game itself cannot show a message.
TEST_F(SavedProgramTest, AStartEndsWithAMessageIfTheMenuCannotAppear) {
    // Returns the message with which the start fails, or an empty text if the menu appears.
    // `Start()` cannot be used, as it expects the menu.
    auto start = [this](const char* lost) -> std::string {
        program.reset();
        Lose({lost});
        program = std::make_unique<Program>(folder.Path());
        program->engine.resources = Resources(data->Path());
        program->Start();
        StartWatch watch(*program);
        try {
            // Ten seconds of game time. An error from the step or from the watch ends the start
            // early.
            for (int frame = 0; frame < 300; frame++) {
                program->engine.Step(1 / 30.f);
                watch.Check();
            }
        } catch (const std::runtime_error& error) {
            return error.what();
        }
        EXPECT_TRUE(IsUp(SceneContexts::MENU_CONTEXT));
        return "";
    };
    for (auto [file, told] : {std::pair("tables/BuildSetting.json", "BuildSetting.json"),
                              {"ai/notice.xml", "ai/notice.xml"},
                              {"templates/ui/LoadView.json", "LoadView.json"},
                              {"templates/tunnel/scrub.json", "tunnel/scrub"},
                              {"scenes/Menu.json", "Menu"}}) {
        std::string message = start(file);
        EXPECT_TRUE(message.starts_with("The game cannot start: ")) << file << ": " << message;
        EXPECT_NE(message.find(told), std::string::npos) << message;
    }
    // The counterexample: a missing file is no reason to stop as long as the menu can do without
    // it.
    EXPECT_EQ(start("tables/WeaponBase.json"), "") << "the menu does not need this file";
}

/// The game ended during a trip to a location whose data is missing for good.
TEST_F(SavedProgramTest, AnImpossibleTripReturnsThePlayerAndTheFuel) {
    Start();
    program->Project().Resolve<ITutorialService>().Complete();
    Play();
    struct Case {
        const char* missing;
        bool isToldFirst;
    };
    // A missing scene is noticed early enough to begin at the origin right away. A missing
    // template shows up only while the location is being built, so the player is told first and
    // begins at the origin with the next start.
    for (auto& [missing, isToldFirst] :
         {Case{"scenes/Station.json", false}, Case{"templates/places/bufferStop.json", true}}) {
        SCOPED_TRACE(missing);
        // Needs a running match: in the first round the one from above, in the second the one that
        // ended the first round.
        Save();
        program.reset();
        data.reset();
        Change([](GeneralState& state) {
            state.Environment.LocationType = ELocationType::Station; // saves of a trip name the destination early
            state.Traveler.TravelFrom = ELocationType::FishermanVillage;
            state.Traveler.TravelTo = ELocationType::Station;
            // With no fuel in the save, any fuel found later must have been returned.
            state.PlayerAttributes.TrainFuel = 0;
        });
        Lose({missing});
        Start();
        Play();
        EXPECT_EQ(IsUp(SceneContexts::MENU_CONTEXT), isToldFirst);
        if (isToldFirst) {
            EXPECT_TRUE(Alert().ends_with("Next time you will begin where you set out.")) << Alert();
            Start(); // the player may close the game first
            Play();
        }
        // Stops the test here if there is no match, because the lines below dereference its
        // player.
        ASSERT_TRUE(IsUp(SceneContexts::GAME_CONTEXT));
        EXPECT_TRUE(program->engine.scenes.Find("FishermanVillage"));
        EXPECT_GT(Contexts::sharedInstance().attribute().playerEntity()->trainFuel(), 0)
            << "the fuel of the trip is not returned";
    }
}

/// Lets the matches with these numbers fail. The first match is 0.
class Trouble final : public Component, public IInstaller {
public:
    // Static, because each match gets its own component while the numbers run on across matches.
    static inline std::set<int> matches;
    static inline int count = 0;
    void InstallBindings(Container&) override {
        // The count rises even if this match fails, so each attempt has its own number. With `{0,
        // 2}`, the first and third attempts throw and the second passes.
        if (matches.contains(count++)) throw std::runtime_error("Trouble");
    }
};
REGISTER_COMPONENT(Trouble)

/// After a failure (match 0), the game tries a match without the save (1) and then the saved match again (2).
TEST_F(SavedProgramTest, ASaveIsSetAsideOnlyIfItFailsTwice) {
    Start();
    program->Project().Resolve<ITutorialService>().Complete();
    Play();
    Save();
    struct Case {
        std::set<int> failing;
        const char *context, *told;
        bool isKeptAside;
    };
    for (auto& [failing, context, told, isKeptAside] :
         {Case{{0}, SceneContexts::GAME_CONTEXT, "", false}, // such as a brief disk error
          Case{{0}, SceneContexts::GAME_CONTEXT, "", false},
          Case{{0, 1}, SceneContexts::MENU_CONTEXT, "The game cannot start: Trouble", false},
          Case{{0, 2}, SceneContexts::MENU_CONTEXT, "the previous one took its place", true}}) {
        SCOPED_TRACE(testing::PrintToString(failing));
        Start();
        // Adds the component before the scene is linked, so that it takes part when the container
        // is filled. The subscription has to last until `Play` is over.
        auto installing = program->engine.scenes.BeforeLinked([](Scene& scene) {
            for (SceneObject* root : scene.Roots())
                if (root->Name() == SceneContexts::GAME_CONTEXT) root->Add<Trouble>();
        });
        Trouble::matches = failing;
        // The count is static and must restart for each case, or the numbers in `failing` would no
        // longer fit.
        Trouble::count = 0;
        Play();
        EXPECT_TRUE(IsUp(context));
        // An empty `told` is found in any text, so the first two cases do not check the alert.
        EXPECT_NE(Alert().find(told), std::string::npos) << Alert();
        // Even when the save is set aside, the player goes on from the previous one and not from a
        // new game.
        EXPECT_FALSE(Contexts::sharedInstance().signal().GetGroup(SignalMatcher::SignalNewGame()).Count());
        program.reset();
        EXPECT_EQ(std::filesystem::exists(folder.Path() / "generalState.damaged"), isKeptAside);
    }
}

TEST(Composition, EveryBoundServiceCanBeCreated) {
    LogCapture log;
    std::vector<std::string> faults;
    // Gathers the faults of all compositions before comparing, so that one run names them all with
    // their container.
    EachContainer([&](Container& container, const Composition& composition) {
        for (auto& fault : container.Faults())
            faults.push_back(Format("{0} ({1}): {2}", container.Name(), composition, fault));
    });
    EXPECT_EQ(faults, std::vector<std::string>());
    EXPECT_EQ(log.Errors(), std::vector<std::string>());
    EXPECT_EQ(NamedServices::Unused(), std::vector<std::string>()) << "no installer binds them";
}

} // namespace
