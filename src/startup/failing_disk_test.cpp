// The whole program on a disk that refuses: whatever step fails, the old game is there afterwards, or the new one. Of
// the steps of a trip and of a start every seventh fails in its turn; with EVERY_STEP=1, all of them.
#include "engine/files/failing_files.h"
#include "engine/loading/loading_progress.h"
#include "model/action.h"
#include "model/attribute.h"
#include "model/components/standard.h"
#include "model/contexts.h"
#include "model/game.h"
#include "model/match.h"
#include "model/tables/tables.h"
#include "places/location_service.h"
#include "places/location_settings.h"
#include "saves/save_folder.h"
#include "saves/save_records.h"
#include "saves/saver.h"
#include "startup/program.h"
#include "ui/menu/scene_loading_manager.h"
#include "world/tutorial_service.h"

namespace {

using Fault = FailingFiles::Fault;

struct FailingDisk : save_folder::SaveFolder, testing::WithParamInterface<Fault> {
    static constexpr int Never = std::numeric_limits<int>::max();
    const int stride = std::getenv("EVERY_STEP") ? 1 : 7;
    std::shared_ptr<FailingFiles> disk;
    std::unique_ptr<Program> program;
    LogCapture log;

    FailingDisk() { // small places, because there are many starts and trips
        ResourceSubstitute::ReplaceSubstitute<ILocationSceneBase>(Tables::FromJson<ILocationSceneBase>(Json::Parse(R"({
            "table": "LocationSceneBase", "startLocation": "TestLocation",
            "locationScenes": [["FishermanVillage", "TestLocation"], ["SheriffShelter", "SheriffShelter"]] })")));
    }
    ~FailingDisk() override { ResourceSubstitute::RemoveSubstitute<ILocationSceneBase>(); }

    /// Into a match, or back to the menu if there is none to be had.
    void Start(int steps) {
        program.reset();
        disk = std::make_shared<FailingFiles>(files, steps, GetParam());
        program = std::make_unique<Program>(disk);
        program->Start();
        PlayUntil([this] { return IsUp(SceneContexts::MENU_CONTEXT); });
        program->Project().Resolve<ITutorialService>().Complete();
        program->Project().Resolve<ISceneLoadingManager>().LoadGameFromMenu();
        PlayUntil([this] { return IsUp(SceneContexts::GAME_CONTEXT) || IsUp(SceneContexts::MENU_CONTEXT); });
    }
    void PlayUntil(const std::function<bool()>& done) {
        for (int frame = 0; frame < 3000; frame++) {
            program->engine.Step(0.1f);
            if (frame > 2 && done()) return;
            if (frame > 100) std::this_thread::sleep_for(std::chrono::milliseconds(1));
        }
        ADD_FAILURE() << "it never comes";
    }
    Container* Scene(const char* name) const {
        auto* scene = SceneContainer::Find(program->engine.scenes, name);
        return scene ? scene->GetContainer().get() : nullptr;
    }
    bool IsUp(const char* scene) const {
        return Scene(scene) && !program->Project().Resolve<ILoadingProgressHolder>().Value();
    }
    Container& Match() const { return *Scene(SceneContexts::GAME_CONTEXT); }

    void Save(int coins) {
        auto& saver = Match().Resolve<StateSaver>();
        PlayUntil([&] { return !saver.InProgress(); });
        Contexts::sharedInstance().attribute().playerEntity()->ReplaceCoins(coins);
        Contexts::sharedInstance().action().CreateEntity().isSaveGame(true);
        PlayUntil([&] { return !saver.InProgress(); });
    }
    /// What the next start would find; the place is there too.
    int SavedCoins() {
        TemporaryFolder copy;
        std::error_code fault = std::make_error_code(std::errc::no_such_file_or_directory);
        for (int tries = 0; fault && tries < 100; tries++) // another thread may just put a new file in its place
            std::filesystem::copy(
                folder.Path(), copy.Path(),
                std::filesystem::copy_options::recursive | std::filesystem::copy_options::overwrite_existing, fault);
        EXPECT_FALSE(fault) << fault.message();
        Files there(copy.Path());
        Game game(*this, there);
        auto state = game.general.Load();
        if (!state) return -1;
        LocationStateDao place(game.store, mode,
                               state->Environment.LocationType.value_or(ELocationType::FishermanVillage));
        EXPECT_TRUE(place.Load()) << "the place is gone";
        return state->PlayerAttributes.Coins.value_or(-1);
    }
};

TEST_P(FailingDisk, AnyStepOfASaveMayFail) {
    Start(Never);
    Save(1);
    int saved = 1, steps = 0;
    for (bool hasFailed = true; hasFailed; steps++) {
        SCOPED_TRACE(steps);
        disk->FailAfter(steps);
        Save(steps + 2);
        hasFailed = disk->HasFailed();
        disk->Heal();
        int found = SavedCoins();
        EXPECT_GE(found, saved);
        EXPECT_TRUE(hasFailed || found == steps + 2);
        saved = found;
    }
    EXPECT_GT(steps, 15);
}

TEST_P(FailingDisk, AnyStepOfATripMayFail) {
    Start(Never);
    auto& locations = Match().Resolve<ILocationService>();
    auto travel = [&](int trip) {
        locations.LoadLocation(trip % 2 ? ELocationType::FishermanVillage : ELocationType::SheriffShelter);
        PlayUntil([&] { return locations.IsLocationLoaded() && IsUp(SceneContexts::GAME_CONTEXT); });
    };
    for (int trip : {0, 1}) travel(trip); // both places are known
    Save(1);
    int steps = 0, trips = 0;
    for (bool hasFailed = true; hasFailed; steps += stride) {
        SCOPED_TRACE(steps);
        disk->FailAfter(steps);
        travel(trips++);
        hasFailed = disk->HasFailed();
        disk->Heal();
        EXPECT_EQ(SavedCoins(), 1);
    }
    EXPECT_GT(steps, 15);
}

/// The place is left before anybody knows that it could not be saved.
TEST_P(FailingDisk, WhatIsDoneInAPlaceOutlastsTheTripOutOfIt) {
    Start(Never);
    auto& locations = Match().Resolve<ILocationService>();
    auto travel = [&](ELocationType to) {
        locations.LoadLocation(to);
        PlayUntil([&] { return locations.IsLocationLoaded() && IsUp(SceneContexts::GAME_CONTEXT); });
    };
    auto doors = [] { return Contexts::sharedInstance().game().GetGroup(GameMatcher::Door()).GetEntities(); };
    Save(1);
    for (GameEntity* door : doors()) door->isOpened(true);
    Contexts::sharedInstance().match().ReplacePersistenceTimer(-100); // only the trip itself saves
    disk->FailAfter(0);
    travel(ELocationType::SheriffShelter);
    disk->Heal();
    travel(ELocationType::FishermanVillage);
    EXPECT_FALSE(doors().empty());
    for (GameEntity* door : doors()) EXPECT_TRUE(door->isOpened());
}

TEST_P(FailingDisk, AnyStepOfAStartMayFail) {
    Start(Never);
    Save(7);
    int steps = 0;
    for (bool hasFailed = true; hasFailed; steps += stride) {
        SCOPED_TRACE(steps);
        Start(steps);
        hasFailed = disk->HasFailed();
        disk->Heal();
        program.reset();
        EXPECT_EQ(SavedCoins(), 7);
    }
    EXPECT_GT(steps, 3);
}

INSTANTIATE_TEST_SUITE_P(Disks, FailingDisk,
                         testing::Values(Fault{"EIO", false, false}, Fault{"ENOSPC", true, true},
                                         Fault{"EACCES", true, false}),
                         [](auto& info) { return std::string(info.param.reason); });

} // namespace
