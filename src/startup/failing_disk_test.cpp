// Runs the whole program on a disk that fails at one step. Afterwards, the old or the new save must load. For trips and
// starts, every seventh step fails in turn. EVERY_STEP=1 tests all steps.
#include "engine/files/failing_files.h"
#include "engine/files/temporary_folder.h"
#include "engine/loading/loading_progress.h"
#include "model/action.h"
#include "model/attribute.h"
#include "model/components/standard.h"
#include "model/contexts.h"
#include "model/environment.h"
#include "model/game.h"
#include "model/match.h"
#include "model/tables/tables.h"
#include "model/travel.h"
#include "places/location_service.h"
#include "places/location_settings.h"
#include "saves/save_folder.h"
#include "saves/save_records.h"
#include "saves/saver.h"
#include "startup/program.h"
#include "train/travel_service.h"
#include "ui/menu/scene_loading_manager.h"
#include "ui/popups/popups.h"
#include "world/tutorial_service.h"

namespace {

using Fault = FailingFiles::Fault;

// Runs a program on a disk whose failures the test controls, and reads back what reached the save
// folder. The number of coins serves as a mark: Save writes a chosen number, and SavedCoins tells
// which save a new start would find.
struct DiskTest : save_folder::SaveFolder {
    // A number of steps that no run reaches, for a disk that works until the test calls FailAfter.
    static constexpr int Never = std::numeric_limits<int>::max();
    // Shared with the program, so that a test can break and heal the disk while the program is
    // running on it.
    std::shared_ptr<FailingFiles> disk;
    std::unique_ptr<Program> program;
    LogCapture log;

    DiskTest() { // small locations, because there are many starts and trips
        // The substitute is set through a static call and so outlives this object unless the
        // destructor removes it. It must be in place before a Program is created. The village then
        // uses the small scene TestLocation, which is also the start location.
        ResourceSubstitute::ReplaceSubstitute<ILocationSceneBase>(Tables::FromJson<ILocationSceneBase>(Json::Parse(R"({
            "table": "LocationSceneBase", "startLocation": "TestLocation",
            "locationScenes": [["FishermanVillage", "TestLocation"], ["SheriffShelter", "SheriffShelter"]] })")));
    }
    ~DiskTest() override { ResourceSubstitute::RemoveSubstitute<ILocationSceneBase>(); }

    /// Starts a match, or returns to the menu if none can start.
    void Start(int steps, const Fault& fault) {
        StartMenu(steps, fault);
        Play();
    }
    void StartMenu(int steps, const Fault& fault) {
        // The old program has to be gone before the next one is created, because both would use
        // the same shared contexts and the same save folder.
        program.reset();
        // A new disk for each start, so the steps are counted from here and include those of the
        // start itself.
        disk = std::make_shared<FailingFiles>(files, steps, fault);
        program = std::make_unique<Program>(disk);
        program->Start();
        PlayUntil([this] { return IsUp(SceneContexts::MENU_CONTEXT); });
        program->Project().Resolve<ITutorialService>().Complete();
    }
    void Play() {
        program->Project().Resolve<ISceneLoadingManager>().LoadGameFromMenu();
        // Either scene ends the wait, since a match that cannot start leads back to the menu. The
        // menu is still up when the wait begins, and the frames that PlayUntil runs unchecked keep
        // it from being taken for the result.
        PlayUntil([this] { return IsUp(SceneContexts::GAME_CONTEXT) || IsUp(SceneContexts::MENU_CONTEXT); });
    }
    void PlayUntil(const std::function<bool()>& done) {
        // At most 3000 steps of 0.1 seconds, which is 300 seconds for the engine.
        for (int frame = 0; frame < 3000; frame++) {
            program->engine.Step(0.1f);
            // The steps 0 to 2 do not ask for the state, because the one from before the request
            // may still hold.
            if (frame > 2 && done()) return;
            // A long wait probably depends on other threads. The steps alone pass too quickly for
            // them, so from here on each one also grants a millisecond of real time.
            if (frame > 100) std::this_thread::sleep_for(std::chrono::milliseconds(1));
        }
        // This marks the test as failed but does not end it, so the caller continues in whatever
        // state there is.
        ADD_FAILURE() << "the expected state is never reached";
    }
    Container* Scene(const char* name) const {
        auto* scene = SceneContainer::Find(program->engine.scenes, name);
        return scene ? scene->GetContainer().get() : nullptr;
    }
    bool IsUp(const char* scene) const {
        // The scene must exist and the loading must be over, because a container can be found
        // before its scene is ready to play.
        return Scene(scene) && !program->Project().Resolve<ILoadingProgressHolder>().Value();
    }
    // Needs the game scene to be up. The pointer is not checked.
    Container& Match() const { return *Scene(SceneContexts::GAME_CONTEXT); }

    void Save(int coins) {
        auto& saver = Match().Resolve<StateSaver>();
        // A save that is already running may have taken the old number of coins, so it has to end
        // before the number changes.
        PlayUntil([&] { return !saver.InProgress(); });
        Contexts::sharedInstance().attribute().playerEntity()->ReplaceCoins(coins);
        // The save is requested through an entity, and a system picks it up in a later step. The
        // wait below runs at least four steps before it asks, so it does not end before the save
        // has begun.
        Contexts::sharedInstance().action().CreateEntity().isSaveGame(true);
        PlayUntil([&] { return !saver.InProgress(); });
    }
    /// Returns the coins that the next start would load. The location must have a save too.
    int SavedCoins() {
        // Loading works on a copy, through plain Files instead of the failing disk. So it neither
        // disturbs the running program nor counts as steps of the disk.
        TemporaryFolder copy;
        // Starts as an error so that the loop runs at least once. It ends with the first copy that
        // succeeds, or after 100 tries.
        std::error_code fault = std::make_error_code(std::errc::no_such_file_or_directory);
        for (int tries = 0; fault && tries < 100; tries++) // another thread may be replacing a file
            std::filesystem::copy(
                folder.Path(), copy.Path(),
                std::filesystem::copy_options::recursive | std::filesystem::copy_options::overwrite_existing, fault);
        EXPECT_FALSE(fault) << fault.message();
        Files there(copy.Path());
        Game game(*this, there);
        auto state = game.general.Load();
        // The result -1 is below any number that the tests save, so a lost save fails their
        // comparisons.
        if (!state) return -1;
        LocationStateDao place(game.store, mode,
                               state->Environment.LocationType.value_or(ELocationType::FishermanVillage));
        EXPECT_TRUE(place.Load()) << "the location has no save";
        return state->PlayerAttributes.Coins.value_or(-1);
    }
};

struct FailingDisk : DiskTest, testing::WithParamInterface<Fault> {
    // It counts that EVERY_STEP is set, not its value, so EVERY_STEP=0 tests all steps too.
    const int stride = std::getenv("EVERY_STEP") ? 1 : 7;
    void Start(int steps) { DiskTest::Start(steps, GetParam()); }
};

TEST_P(FailingDisk, AFailureDuringASaveKeepsTheOldOrTheNewSave) {
    Start(Never);
    Save(1);
    int saved = 1, steps = 0;
    // The disk fails one step later in each round. The loop ends with the first round in which the
    // save needs fewer steps than that, so each step of a save has failed once.
    for (bool hasFailed = true; hasFailed; steps++) {
        SCOPED_TRACE(steps);
        disk->FailAfter(steps);
        // Each round saves a higher number than the one before: round 0 saves 2, round 1 saves 3.
        // A number below the last one found would therefore mean that a save was lost.
        Save(steps + 2);
        hasFailed = disk->HasFailed();
        disk->Heal();
        int found = SavedCoins();
        EXPECT_GE(found, saved);
        // After a failure, either save will do. Without one, it has to be the new save.
        EXPECT_TRUE(hasFailed || found == steps + 2);
        saved = found;
    }
    // If the disk did not fail at all, the loop would end after one round and prove nothing. This
    // makes sure that a save really has many steps.
    EXPECT_GT(steps, 15);
}

TEST_P(FailingDisk, AFailureDuringATripKeepsTheSave) {
    Start(Never);
    auto& locations = Match().Resolve<ILocationService>();
    auto travel = [&](int trip) {
        // Even trips go to the shelter and odd ones to the village. The match starts in the
        // village, so each trip changes the location.
        locations.LoadLocation(trip % 2 ? ELocationType::FishermanVillage : ELocationType::SheriffShelter);
        PlayUntil([&] { return locations.IsLocationLoaded() && IsUp(SceneContexts::GAME_CONTEXT); });
    };
    for (int trip : {0, 1}) travel(trip); // so that both locations have a save
    Save(1);
    int steps = 0, trips = 0;
    for (bool hasFailed = true; hasFailed; steps += stride) {
        SCOPED_TRACE(steps);
        disk->FailAfter(steps);
        travel(trips++);
        hasFailed = disk->HasFailed();
        disk->Heal();
        // No coins are earned or spent on these trips, so the old and the new save both hold 1.
        EXPECT_EQ(SavedCoins(), 1);
    }
    EXPECT_GT(steps, 15);
}

/// The player leaves a location before anybody knows that it could not be saved.
TEST_P(FailingDisk, ChangesOfALocationSurviveAFailedSaveBeforeATrip) {
    Start(Never);
    auto& locations = Match().Resolve<ILocationService>();
    auto travel = [&](ELocationType to) {
        locations.LoadLocation(to);
        PlayUntil([&] { return locations.IsLocationLoaded() && IsUp(SceneContexts::GAME_CONTEXT); });
    };
    // Asks the group anew at each call, because a trip replaces the entities of the location and
    // old pointers would not outlive it.
    auto doors = [] { return Contexts::sharedInstance().game().GetGroup(GameMatcher::Door()).GetEntities(); };
    Save(1);
    for (GameEntity* door : doors()) door->isOpened(true);
    Contexts::sharedInstance().match().ReplacePersistenceTimer(-100); // so that only the trip itself saves
    // The disk fails from the next step on, which hits the save of the village during the
    // departure.
    disk->FailAfter(0);
    travel(ELocationType::SheriffShelter);
    disk->Heal();
    travel(ELocationType::FishermanVillage);
    // Without any doors, the loop below would check nothing.
    EXPECT_FALSE(doors().empty());
    for (GameEntity* door : doors()) EXPECT_TRUE(door->isOpened());
}

TEST_P(FailingDisk, AFailureDuringAStartChangesNoSave) {
    Start(Never);
    Save(7);
    int steps = 0;
    for (bool hasFailed = true; hasFailed; steps += stride) {
        SCOPED_TRACE(steps);
        // The program may end in the match or in the menu, depending on the step that failed. Both
        // are fine as long as the save remains.
        Start(steps);
        hasFailed = disk->HasFailed();
        disk->Heal();
        // The program is closed before the save is read, so that it can no longer write to the
        // folder.
        program.reset();
        EXPECT_EQ(SavedCoins(), 7);
    }
    EXPECT_GT(steps, 3);
}

/// The file of one location cannot be read, for a while or for good.
struct UnreadablePlace : DiskTest {
    static constexpr Fault Village{"Input/output error", true, false, "FishermanVillage"},
        Shelter{"Input/output error", true, false, "SheriffShelter"};

    // Makes the disk fail at once and heals it after the given time. The timer belongs to the
    // engine of the current program, so it advances with the steps and ends with that program.
    // Unscaled time keeps it running while the game is paused. Three seconds are about 30 steps of
    // PlayUntil.
    void Refuse(float seconds) {
        disk->FailAfter(0);
        healing = program->engine.timers.After(
            seconds, [this] { disk->Heal(); }, TimeIn::Unscaled);
    }
    AttributeEntity& Purse() { return *Contexts::sharedInstance().attribute().playerEntity(); }
    ELocationType Here() { return Contexts::sharedInstance().environment().locationType(); }
    std::string Alert() {
        auto* view = program->engine.scenes.FindFirst<AlertView>();
        return view ? view->Message->Value() : "";
    }
    // Travels as a player does, with the cost of the trip, whereas LoadLocation in the tests above
    // just changes the location. The wait also ends if the trip fails and the player is back, so
    // the caller has to check Here().
    void Travel(ELocationType to) {
        auto trip = Match().Resolve<ITravelNodeService>().GetTravelInfo(Here(), to);
        Match().Resolve<ITravelService>().FastTravel(*trip);
        auto& locations = Match().Resolve<ILocationService>();
        PlayUntil([&] { return locations.IsLocationLoaded() && IsUp(SceneContexts::GAME_CONTEXT); });
    }
    Subscription healing;
};

TEST_F(UnreadablePlace, AnUnreadableLocationStopsAMatchFromStarting) {
    Start(Never, Village);
    Save(1);
    program.reset();
    // The names of the files are compared later, to show that a refused start neither adds nor
    // removes one.
    auto names = Names();
    StartMenu(Never, Village);
    // The error outlasts the tries of the program, so the start is given up.
    Refuse(60);
    Play();
    ASSERT_TRUE(IsUp(SceneContexts::MENU_CONTEXT));
    EXPECT_NE(Alert().find("cannot be read: Input/output error"), std::string::npos) << Alert();
    EXPECT_EQ(Names(), names);
    // This error passes while the program is still trying, so the match starts without another
    // request.
    Refuse(3);
    Play();
    EXPECT_TRUE(IsUp(SceneContexts::GAME_CONTEXT));
    Save(2);
    EXPECT_EQ(SavedCoins(), 2);
}

TEST_F(UnreadablePlace, AFailedTripReturnsThePlayerAndTheCost) {
    Start(Never, Shelter);
    // Both locations are visited first, so that the shelter has a save which can then be
    // unreadable.
    Travel(ELocationType::SheriffShelter);
    Travel(ELocationType::FishermanVillage);
    Purse().ReplaceTrainFuel(100);
    Purse().ReplaceCoins(100);
    // A location that is created again would get another uid, so an equal one proves that the
    // player returned to the same village.
    Uid place = Contexts::sharedInstance().game().locationEntity()->uid();
    Refuse(60);
    Travel(ELocationType::SheriffShelter);
    EXPECT_EQ(Here(), ELocationType::FishermanVillage);
    EXPECT_EQ(Contexts::sharedInstance().game().locationEntity()->uid(), place) << "the location was created again";
    EXPECT_NE(Alert().find("cannot be read: Input/output error"), std::string::npos) << Alert();
    // The cost may be paid back some frames after the return, so the test waits for it.
    PlayUntil([&] { return Purse().trainFuel() == 100 && Purse().coins() == 100; });
    EXPECT_FALSE(Contexts::sharedInstance().travel().travelerEntity()->hasTravelTo());
    EXPECT_EQ(program->engine.clock.TimeScale(), 1);

    Refuse(3);
    Travel(ELocationType::SheriffShelter);
    EXPECT_EQ(Here(), ELocationType::SheriffShelter);
    // A trip that succeeds does cost fuel, which shows that the 100 above were a repayment.
    EXPECT_LT(Purse().trainFuel(), 100);

    Travel(ELocationType::FishermanVillage);
    disk->FailAfter(1); // right after the location's file has been read
    Travel(ELocationType::SheriffShelter);
    EXPECT_EQ(Here(), ELocationType::SheriffShelter);
    disk->Heal();
    // The file is removed so that its presence after the save proves that it was written again.
    std::filesystem::remove(folder.Path() / "SheriffShelter");
    Save(5);
    EXPECT_TRUE(std::filesystem::exists(folder.Path() / "SheriffShelter"))
        << "the location is not saved after the disk error";
    EXPECT_EQ(SavedCoins(), 5);
}

/// The file has a bad sector, and the rest of the disk works.
TEST_F(UnreadablePlace, TheFileOfALocationIsSetAsideIfItStaysUnreadable) {
    constexpr Fault BadSector{"Input/output error", true, false, "FishermanVillage", true};
    auto doors = [] { return Contexts::sharedInstance().game().GetGroup(GameMatcher::Door()).GetEntities(); };
    for (bool hasBackup : {true, false}) {
        SCOPED_TRACE(hasBackup);
        Start(Never, BadSector);
        for (GameEntity* door : doors()) door->isOpened(true);
        // The doors are open in both saves, so the backup has open doors as well.
        for (int coins : {1, 2}) Save(coins);
        program.reset();
        if (!hasBackup) std::filesystem::remove(folder.Path() / "FishermanVillage.bak");
        auto names = Names();
        StartMenu(Never, BadSector);
        // The first try only announces that the save will be set aside, and the files stay as they
        // are. The second Play carries it out.
        disk->FailAfter(0);
        Play();
        ASSERT_TRUE(IsUp(SceneContexts::MENU_CONTEXT)) << "the save is set aside although the error may pass";
        EXPECT_TRUE(Alert().ends_with("the save of this place will be set aside.")) << Alert();
        EXPECT_EQ(Names(), names);
        if (!hasBackup) { // the player closes the game before the next try
            StartMenu(Never, BadSector);
            disk->FailAfter(0);
        }
        Play();
        ASSERT_TRUE(IsUp(SceneContexts::GAME_CONTEXT));
        ASSERT_FALSE(doors().empty());
        // Open doors mean that the backup was loaded. Without a backup the location begins anew,
        // with its doors closed.
        for (GameEntity* door : doors()) EXPECT_EQ(door->isOpened(), hasBackup);
        Save(3);
        EXPECT_EQ(SavedCoins(), 3);
        // The folder from the first round still exists, so the second round gets one with a
        // number.
        auto kept = folder.Path() / (hasBackup ? "damaged" : "damaged2");
        for (auto name : {"FishermanVillage", "FishermanVillage.version"})
            EXPECT_TRUE(std::filesystem::exists(kept / name));
    }
}

/// Lets a location fail as late as possible, after its save was loaded.
class Downfall final : public Component, public IInstaller {
public:
    void InstallBindings(Container& container) override {
        // The save is loaded before the exception, so the failure comes when the state of the
        // location is already in memory.
        container.Resolve<ILocationStateDaoHolder>().Value()->Load();
        throw std::runtime_error("Downfall");
    }
};
REGISTER_COMPONENT(Downfall)

TEST_F(UnreadablePlace, ThePlayerIsBackAndRepaidIfALocationDoesNotStart) {
    Start(Never, Shelter);
    Travel(ELocationType::SheriffShelter);
    Travel(ELocationType::FishermanVillage);
    std::string saved = Record("SheriffShelter");
    for (bool isEmpty : {true, false}) {
        SCOPED_TRACE(isEmpty);
        // Spoils the shelter in one of two ways before its objects are linked: the scene loses all
        // its roots, or its container gets an installer that throws. The subscription lasts for
        // one round, and other scenes pass unchanged.
        auto trouble = program->engine.scenes.BeforeLinked([&](::Scene& scene) {
            if (scene.Name() != "SheriffShelter") return;
            // Iterates over a copy, because destroying a root changes the list of the scene.
            for (SceneObject* root : std::vector(scene.Roots())) {
                if (isEmpty) root->Destroy();
                else if (root->Get<LocationContainer>()) root->Add<Downfall>();
            }
        });
        Purse().ReplaceTrainFuel(100);
        Purse().ReplaceCoins(100);
        auto trip = Match().Resolve<ITravelNodeService>().GetTravelInfo(Here(), ELocationType::SheriffShelter);
        Match().Resolve<ITravelService>().FastTravel(*trip);
        // Unlike an unreadable file, this failure ends in the menu. The player is back in the
        // village, with the cost repaid, after the next start.
        PlayUntil([&] { return IsUp(SceneContexts::MENU_CONTEXT); });
        EXPECT_TRUE(Alert().starts_with("You did not arrive")) << Alert();
        Play();
        ASSERT_TRUE(IsUp(SceneContexts::GAME_CONTEXT));
        EXPECT_EQ(Here(), ELocationType::FishermanVillage);
        EXPECT_EQ(Purse().trainFuel(), 100);
        EXPECT_EQ(Purse().coins(), 100);
        EXPECT_TRUE(Record("SheriffShelter") == saved) << "a location that did not start was saved";
    }
}

/// The next start continues the trip. The train goes back if the location still cannot be read, or was saved by a newer
/// game.
TEST_F(UnreadablePlace, TheNextStartContinuesAnInterruptedTrip) {
    enum class EPlace { Refused, Newer, Well };
    for (EPlace place : {EPlace::Refused, EPlace::Newer, EPlace::Well}) {
        bool isWell = place == EPlace::Well;
        SCOPED_TRACE(static_cast<int>(place));
        Start(Never, Shelter);
        ASSERT_EQ(Here(), ELocationType::FishermanVillage);
        Refuse(60);
        Purse().ReplaceTrainFuel(100);
        Purse().ReplaceCoins(100);
        auto trip = Match().Resolve<ITravelNodeService>().GetTravelInfo(Here(), ELocationType::SheriffShelter);
        Match().Resolve<ITravelService>().FastTravel(*trip);
        // Two seconds of steps, far fewer than the 60 of the error, so the program is closed below
        // in the middle of the trip.
        for (int frame = 0; frame < 20; frame++) program->engine.Step(0.1f);
        EXPECT_TRUE(program->Project().Resolve<ILoadingProgressHolder>().Value());
        program.reset();
        if (place == EPlace::Newer) {
            // The version beside the file is what makes this save look like that of a newer game.
            Put("SheriffShelter", "00");
            PutText("SheriffShelter.version", "99.0.0");
        }
        StartMenu(Never, Shelter);
        // StartMenu has created a new disk that works, so the error has to be set again for this
        // case.
        if (place == EPlace::Refused) Refuse(60);
        Play();
        ASSERT_TRUE(IsUp(SceneContexts::GAME_CONTEXT)) << Alert();
        EXPECT_EQ(Here(), isWell ? ELocationType::SheriffShelter : ELocationType::FishermanVillage);
        // Fuel is missing only if the train has arrived. A train that went back has its 100 again.
        EXPECT_EQ(Purse().trainFuel() == 100, !isWell);
        // The next round needs a shelter without a save. Removing a file that does not exist is no
        // error.
        for (auto name : {"SheriffShelter", "SheriffShelter.version"}) std::filesystem::remove(folder.Path() / name);
    }
}

// The reason of the fault becomes part of the test's name, where GoogleTest allows letters, digits
// and underscores. A text such as "Input/output error" could not be used here.
INSTANTIATE_TEST_SUITE_P(Disks, FailingDisk,
                         testing::Values(Fault{"EIO", false, false}, Fault{"ENOSPC", true, true},
                                         Fault{"EACCES", true, false}),
                         [](auto& info) { return std::string(info.param.reason); });

} // namespace
