/*
 * Runs the quest banner's controller in a small world built from fakes, with no quest running and
 * one mission on offer, and checks that the banner is still on screen after a quest was shown and
 * hidden at once. The test first fills the container with fakes and tables, then adds the services
 * and the view with its controller, and activates the controller last. Between the steps it lets
 * the world run a number of frames, so that work the controller puts off can happen before a
 * check.
 */
#include "ui/missions/quest_hud.h"

#include "crafting/crafting_settings.h"
#include "engine/loading/loading_progress.h"
#include "engine/windows/bind_ui.h"
#include "items/fake_containers.h"
#include "items/fake_titles.h"
#include "missions/mission_service.h"
#include "missions/steps/quest_harness.h"
#include "model/records/blueprint_receipts.h"
#include "model/records/mission_id.h"
#include "model/records/quest_types.h"
#include "model/tables/tables.h"
#include "places/location_settings.h"
#include "vitals/vital_settings.h"
#include "world/fake_tutorial.h"
#include "world/locomotive.h"

#include <gtest/gtest.h>

namespace {

// The controller needs a locomotive service, so the container must hold one. This one has no
// train: both entities are null and the size is 0.
struct NoTrain final : ILocomotiveService {
    GameEntity* LocomotiveEntity() override { return nullptr; }
    GameEntity* LocomotiveThrottleHandle() override { return nullptr; }
    int GetLocomotiveSize() override { return 0; }
    bool IsInLocationBorder() override { return true; }
    bool IsPlayerStayOverLocomotive() override { return false; }
    void StopMove() override {}
    void UpdateTrainViewFromHolder() override {}
};

/// A single mission waits in the diary.
struct WaitingMission final : IMissionService {
    std::vector<EMissionId> SortedMissionIds(EMissionType) const override { return {EMissionId::FirstSteps}; }
    // Agrees with the answers around it: the same mission is available, not running and not
    // completed, so the controller has one to point to while no quest runs.
    std::optional<EMissionId> MissionToDo() const override { return EMissionId::FirstSteps; }
    std::optional<EMissionId> NextOfStory() const override { return {}; }
    bool IsMissionRunning(EMissionId) const override { return false; }
    bool IsMissionAvailable(EMissionId) const override { return true; }
    bool IsMissionUndiscovered(EMissionId) const override { return false; }
    bool IsMissionCompleted(EMissionId) const override { return false; }
};

} // namespace

TEST(QuestHud, TheBannerNamesAMissionAgainAfterItWasSetAside) {
    QuestWorld world;
    LoadingProgressHolder loading;
    FakeTutorial tutorial;
    FakeContainers containers;
    FakeTitles titles;
    NoTrain train;
    WaitingMission missions;
    Container& container = *world.container;
    container.Bind<ILoadingProgressHolder>().FromInstance(loading);
    container.Bind<ITutorialService>().FromInstance(tutorial);
    container.Bind<IContainerService>().FromInstance(containers);
    container.Bind<IObjectLocalizer>().FromInstance(titles);
    container.Bind<ILocomotiveService>().FromInstance(train);
    container.Bind<IMissionService>().FromInstance(missions);
    Tables::Bind<IPlayerAttributesBase>(container);
    Tables::Bind<IObjectsSettingBase>(container);
    Tables::Bind<ILocationSettingsBase>(container);
    Tables::Bind<IStationReceiptsBase>(container);
    Tables::Bind<IBlueprintReceiptsBase>(container);
    BindServices(container, {"News", "QuestNodeResolver", "ItemInfoHelper", "MissingThings"});
    SceneObject& canvas = world.engine.scenes.Create("Canvas");
    canvas.Add<Canvas>();
    BindUiView<QuestViewController, QuestView>(container, "ui/QuestView", &canvas);
    world.Frames();
    auto& controller = container.Resolve<QuestViewController>();
    auto& banner = container.Resolve<QuestView>();
    controller.SetState({.IsActive = true});
    controller.ProcessState();
    constexpr int CalmFrames = 300;
    world.Frames(CalmFrames);
    // Without this check, a failure at the end could also mean that the banner had never appeared.
    ASSERT_TRUE(banner.root->ActiveSelf());

    QuestEntity& quest = world.contexts.quest().CreateEntity();
    quest.AddUid(UidGenerator::Next());
    quest.AddQuestStatus(EQuestStatus::Stopped);
    // No frame runs between the two calls, so whatever `Show` puts off to a later frame is still
    // waiting when `Hide` arrives.
    controller.Show(quest); // begun and set aside in the diary, behind which no title appears
    controller.Hide(quest);
    // The same number of frames as before the first check, so the banner gets as much time to
    // return as it had to appear.
    world.Frames(CalmFrames);
    EXPECT_TRUE(banner.root->ActiveSelf());
}
