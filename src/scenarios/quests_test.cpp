// A quest for each kind of thing that a player does, in a match.

#include "crafting/receipts.h"
#include "items/container_actions.h"
#include "items/game_object_factory.h"
#include "items/upkeep.h"
#include "items/upkeep_settings.h"
#include "missions/mission_graph.h"
#include "model/attribute.h"
#include "model/components/craft_request.h"
#include "model/components/standard.h"
#include "model/container.h"
#include "model/container_action.h"
#include "model/container_item.h"
#include "model/craft_station.h"
#include "model/craft_station_action.h"
#include "model/mission.h"
#include "model/mission_action.h"
#include "model/mission_completed.h"
#include "model/quest.h"
#include "model/records/quest_types.h"
#include "model/restorable.h"
#include "model/restorable_action.h"
#include "model/tables/tables.h"
#include "scenarios/harness/doubles.h"
#include "scenarios/harness/play_test.h"
#include "ui/hud/interact_view.h"
#include "ui/items/player_panels.h"

namespace {

class QuestPlayableTest : public PlayTest {
protected:
    void SubstituteResources() override {
        ResourceSubstitute::AddSubstitute<IMissionGraphBase>(
            Tables::Load<IMissionGraphBase>(Game().engine.resources, "BaseGameLoop/Quest/QuestTest_MissionGraphBase"));
        StartAfresh();
    }
    static Contexts& World() { return Contexts::sharedInstance(); }
    static Uid Inventory() { return World().container().inventoryEntity()->uid(); }

    // --- missions ---

    void CompletedQuests(size_t count) {
        auto completed = [] {
            size_t found = 0;
            for (auto* quest : World().quest().GetGroup(QuestMatcher::QuestStatus()))
                found += quest->questStatus() == EQuestStatus::Completed;
            return found;
        };
        WaitUntil([&] { return completed() == count; }, 2,
                  Format("Completed quests count should be {0}, it is {1}", count, completed()));
    }
    void CompletedMissions(size_t count) {
        AssertEntityMatch<MissionCompletedEntity>(
            {.name = Format("Completed missions count should be {0}", count),
             .group = World().missionCompleted().GetGroup(MissionCompletedMatcher::MissionId()),
             .count = count});
    }
    void TotalMissionCount(size_t count) {
        AssertEntityMatch<MissionEntity>(
            {.name = Format("Total missions count should be {0}", count),
             .group = World().mission().GetGroup(
                 MissionMatcher::AllOf(MissionMatcher::MissionId()).NoneOf(MissionMatcher::Destroyed())),
             .count = count});
    }
    void CreateMission(EMissionId mission) {
        World().missionAction().CreateEntity().AddCreateMission(mission);
        Pause(1);
    }
    void DestroyAllMission() {
        for (MissionEntity* mission : World().mission().GetGroup(MissionMatcher::MissionId())) {
            for (QuestEntity* quest : World().quest().GetEntitiesWithInMission(mission->missionId()))
                quest->isDestroyed(true);
            mission->isDestroyed(true);
        }
        Pause(0.5f);
    }

    // --- what the player does ---

    void CompleteCameraRotation() {
        FakeTouchRight(800);
        Pause(1);
        FakeTouchLeft(800);
        Pause(1);
    }
    void PressStealth() {
        PointerEvent touch;
        PointerEvents::Of(AssertUiViewActive<InteractView>().ButtonStealth->GetButton()).down.Notify(touch);
        Pause(1);
    }
    void EnableThenDisableStealth() {
        PressStealth();
        PressStealth();
    }
    void CompleteMovement() {
        FakeMoveForward();
        Pause(0.5f);
        FakeMoveBackward();
        Pause(0.5f);
        FakeMoveStop();
    }
    void AddItemToPlayer(EObjectType type, int count, ItemToContainerSource source) {
        ContainerActionExtensions::CreateAddItemInContainer(
            World().containerAction(),
            {.ObjectType = type, .Count = count, .ContainerUid = Inventory(), .Source = source});
    }
    void Gain(const std::vector<ItemVo>& items) {
        for (const ItemVo& item : items) AddItemToPlayer(item.Type, item.Count, ItemToContainerSource::Default);
        Pause(1);
    }
    ContainerItemEntity& Carried(EObjectType type) {
        for (ContainerItemEntity* item : World().containerItem().GetGroup(ContainerItemMatcher::ObjectType()))
            if (!item->isDestroyed() && item->objectType() == type) return *item;
        Fail(Format("The player has no {0}", type));
    }
    void PlaceInFrontOfPlayer(EObjectType type) {
        GameEntity& thing = SceneServices().Resolve<IGameObjectFactory>().Create(type);
        thing.ReplacePosition({0.5f, 1.5f, 1}); // in the middle of the screen
        thing.isLoot(true);
        thing.isResource(false);
        thing.isInstantiate(true);
        Pause(1);
    }
    /// In the inventory, with one of its buttons.
    void PressWith(EObjectType type, const std::string& button) {
        Press("[InteractView] Button - Inventory");
        auto& slots = *AssertUiViewActive<InventoryView>().linkableContainerItems;
        for (auto& slot : slots)
            if (slot->ObjectType() == type) {
                PointerEvent touch;
                slot->Pointer().down.Notify(touch);
                slot->Pointer().up.Notify(touch);
                Pause(1);
                Press("[InventoryView] Button - " + button);
                Press("[CloseView] Button - Close");
                return;
            }
        Fail(Format("No {0} in the inventory", type));
    }
    void Attack() {
        PointerEvent touch;
        PointerEvents& button =
            PointerEvents::Of(*AssertUiViewActive<InteractView>().attackLinkableButton->ButtonInteract);
        button.down.Notify(touch);
        Pause(0.2f);
        button.up.Notify(touch);
        Pause(1);
    }

    // --- at a station ---

    GameEntity& BrokenStation() {
        std::vector<GameEntity*> broken;
        for (RestorableEntity* restorable : World().restorable().GetGroup(RestorableMatcher::Uid()))
            if (!restorable->isRestored()) broken.push_back(GameWorld().GetEntityWithUid(restorable->uid()));
        if (broken.size() != 1) Fail(Format("{0} stations are broken", broken.size()));
        return *broken[0];
    }
    void CompleteRestoration(GameEntity& station) {
        auto& commands = World().restorableAction();
        Uid uid = station.uid();
        Gain(SceneServices().Resolve<IRestorableBase>().GetNullable(station.objectType())->itemsToRestore);
        commands.CreateEntity().AddFillRestorationItems(uid);
        Pause(1);
        commands.CreateEntity().AddStartRestoration(uid);
        Pause(1);
        commands.CreateEntity().AddSkipRestorationTime(uid);
        Pause(1);
    }
    void CraftStationItem(Uid station, EStationType type, EObjectType item) {
        auto& commands = World().craftStationAction();
        Gain(SceneServices().Resolve<IStationReceiptService>().GetReceiptNullable(type, item)->income);
        commands.CreateEntity().AddCraft(CraftRequest::Station(station, item, 1, nullptr));
        Pause(1);
        commands.CreateEntity().AddSpeedUpSingle(station);
        Pause(1);
        commands.CreateEntity().AddTakeCraftedItem(station);
        Pause(1);
    }
    void CraftWithBlueprint(EObjectType item) {
        Gain(SceneServices().Resolve<IBlueprintReceiptService>().GetReceiptNullable(item)->income);
        World().craftStationAction().CreateEntity().AddCraft(CraftRequest::Blueprint({}, item, nullptr));
        Pause(1);
    }
};

TEST_F(QuestPlayableTest, Quest_Actions_Success) {
    Load("TestLocation");
    AttributeEntity& player = *World().attribute().playerEntity();
    player.ReplaceCoins(999);
    player.ReplaceSurvivalPoints(999);
    GameEntity& station = BrokenStation();
    Uid stationUid = station.uid();
    PlaceInFrontOfPlayer(EObjectType::Plank);
    TotalMissionCount(0);
    CreateMission(EMissionId::NewHome);
    TotalMissionCount(1);
    CompletedQuests(0);

    CompleteCameraRotation();
    CompletedQuests(1);
    Interact();
    CompletedQuests(2);
    AddItemToPlayer(EObjectType::Wood, 2, ItemToContainerSource::Harvest);
    CompletedQuests(3);
    EnableThenDisableStealth();
    CompletedQuests(4);
    CompleteMovement();
    CompletedQuests(5);
    PressWith(EObjectType::Apple, "Use");
    CompletedQuests(6);
    CompleteRestoration(station);
    CompletedQuests(7);
    CraftStationItem(stationUid, EStationType::CarpentersWorkbench, EObjectType::Plank);
    CompletedQuests(8);
    World().craftStationAction().CreateEntity().AddUpgradeForSurvivalPoints(stationUid);
    CompletedQuests(9);
    Gain({{EObjectType::BaseballBat, 1}});
    SceneServices().Resolve<IImprovementService>().CoinsImprovement(Carried(EObjectType::BaseballBat).uid());
    CompletedQuests(10);
    Carried(EObjectType::BaseballBat).ReplaceDurability(1);
    SceneServices().Resolve<IRepairService>().RepairByCoins(Carried(EObjectType::BaseballBat).uid());
    CompletedQuests(11);
    PressWith(EObjectType::BaseballBat, "PutOn");
    Attack();
    CompletedQuests(12);
    CraftWithBlueprint(EObjectType::Axe);
    CompletedMissions(1);
    CompletedQuests(0);

    CreateMission(EMissionId::NewHome); // once is enough
    TotalMissionCount(0);
}

TEST_F(QuestPlayableTest, Mission_Flow_And_Fails) {
    Load("TestLocation");
    CreateMission(EMissionId::NewHome);
    TotalMissionCount(1);
    DestroyAllMission();
    TotalMissionCount(0);
    CreateMission(EMissionId::NewHome);
    TotalMissionCount(1);
    CompletedQuests(0);
    CompleteCameraRotation();
    CompletedQuests(1);
    AddItemToPlayer(EObjectType::Plank, 1, ItemToContainerSource::Craft); // the quest wants one that was found
    Pause(1);
    CompletedQuests(1);
    CompletedMissions(0);
}

/// After four quests the next mission begins by itself.
TEST_F(QuestPlayableTest, Tutorial) {
    Load("TestLocation");
    AddItemToPlayer(EObjectType::BaseballBat, 1, ItemToContainerSource::Default);
    CreateMission(EMissionId::FirstSteps);
    TotalMissionCount(1);
    CompletedQuests(0);
    CompleteCameraRotation();
    CompletedQuests(1);
    EnableThenDisableStealth();
    CompletedQuests(2);
    PressWith(EObjectType::Bandages, "Use");
    CompletedQuests(3);
    CompleteMovement();
    CompletedMissions(1);
    CompletedQuests(0);
    PressWith(EObjectType::BaseballBat, "PutOn");
    CompletedQuests(1);
    PressStealth();
    CompletedQuests(2);
    CompleteMovement();
    CompletedQuests(3);
    Attack();
    CompletedMissions(2);
    CompletedQuests(0);
}

} // namespace
