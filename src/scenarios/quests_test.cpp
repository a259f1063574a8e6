// Quests about each kind of action, and the missions that they belong to.

#include "crafting/receipts.h"
#include "items/container_actions.h"
#include "items/game_object_factory.h"
#include "items/upkeep_settings.h"
#include "missions/mission_graph.h"
#include "model/attribute.h"
#include "model/components/standard.h"
#include "model/container.h"
#include "model/container_action.h"
#include "model/container_item.h"
#include "model/contexts.h"
#include "model/game.h"
#include "model/mission.h"
#include "model/mission_action.h"
#include "model/mission_completed.h"
#include "model/quest.h"
#include "model/records/mission_id.h"
#include "model/records/object_type.h"
#include "model/records/quest_types.h"
#include "model/restorable.h"
#include "model/tables/tables.h"
#include "scenarios/harness/doubles.h"
#include "scenarios/harness/station_play.h"
#include "ui/crafting/blueprint_window.h"
#include "ui/crafting/restorable_window.h"
#include "ui/crafting/station_views.h"
#include "ui/hud/interact_view.h"
#include "ui/items/item_info.h"
#include "ui/items/player_panels.h"
#include "ui/items/repair_popups.h"

namespace {

// Plays missions as a player would and compares the counts of quests and missions after each step.
// The helpers act through fake touches, windows and action entities, while the counts are read
// from the entity contexts. The mission graph and the starting items are substituted, so the
// expected numbers depend on those tables. The order of steps matters: the station helpers pass an
// open window from one to the next, and so do the two helpers that improve and repair a weapon.
class QuestPlayableTest : public StationPlayTest {
protected:
    // The tests use some of these items without gaining them first: Quest_Actions_Success uses an
    // apple and Tutorial uses bandages. Without them in this list, PressWith would find nothing to
    // select.
    void SubstituteResources() override {
        ResourceSubstitute::AddSubstitute<IMissionGraphBase>(
            Tables::Load<IMissionGraphBase>(Game().engine.resources, "BaseGameLoop/Quest/QuestTest_MissionGraphBase"));
        StartAfresh();
        ResourceSubstitute::AddSubstitute<IDefaultItemsBase>(
            std::make_shared<Mock::DefaultItemBase>(std::vector<ItemVo>{{EObjectType::Axe, 1},
                                                                        {EObjectType::BottleOfWater, 2},
                                                                        {EObjectType::Apple, 4},
                                                                        {EObjectType::Bandages, 2}}));
    }
    static Contexts& World() { return Contexts::sharedInstance(); }

    // --- missions ---

    void CompletedQuests(size_t count) {
        // Quests of a finished mission drop out of this count, so the tests expect 0 again as soon
        // as the last quest has completed its mission.
        AssertEntityMatch<QuestEntity>(
            {.name = Format("Completed quests count should be {0}", count),
             .group = World().quest().GetGroup(QuestMatcher::QuestStatus()),
             .filter = [](auto& quest) { return quest.questStatus() == EQuestStatus::Completed; },
             .count = count});
    }
    void CompletedMissions(size_t count) {
        // Completions are entities of their own, apart from the missions, so this number keeps
        // rising from mission to mission while the count of quests falls back to 0.
        AssertEntityMatch<MissionCompletedEntity>(
            {.name = Format("Completed missions count should be {0}", count),
             .group = World().missionCompleted().GetGroup(MissionCompletedMatcher::MissionId()),
             .count = count});
    }
    void TotalMissionCount(size_t count) {
        // A mission that is marked as destroyed does not count, even while its entity still
        // exists.
        AssertEntityMatch<MissionEntity>(
            {.name = Format("Total missions count should be {0}", count),
             .group = World().mission().GetGroup(
                 MissionMatcher::AllOf(MissionMatcher::MissionId()).NoneOf(MissionMatcher::Destroyed())),
             .count = count});
    }
    void CreateMission(EMissionId mission) {
        // This only files a request as an entity. The pause gives the game time to act on it
        // before a test counts missions.
        World().missionAction().CreateEntity().AddCreateMission(mission);
        Pause(1);
    }
    void DestroyAllMission() {
        for (MissionEntity* mission : World().mission().GetGroup(MissionMatcher::MissionId())) {
            // Quests know their mission by its id, so they are looked up and marked before the
            // mission itself. The marks are only flags, and the pause below leaves time for the
            // removal.
            for (QuestEntity* quest : World().quest().GetEntitiesWithInMission(mission->missionId()))
                quest->isDestroyed(true);
            mission->isDestroyed(true);
        }
        Pause(0.5f);
    }

    // --- what the player does ---

    void CompleteCameraRotation() {
        // The two drags are equal and opposite, so the view should end about where it began.
        // Quest_Actions_Success relies on that, because its next step picks up the plank in front
        // of the player.
        FakeTouchRight(800);
        Pause(1);
        FakeTouchLeft(800);
        Pause(1);
    }
    void PressStealth() { Click(AssertUiViewActive<InteractView>().ButtonStealth->GetButton()); }
    // The button toggles, so two presses leave stealth as it was before.
    void EnableThenDisableStealth() {
        PressStealth();
        PressStealth();
    }
    void CompleteMovement() {
        FakeMoveForward();
        Pause(0.5f);
        FakeMoveBackward();
        Pause(0.5f);
        // The fake movement goes on until it is stopped, and would otherwise carry the player away
        // during the next steps.
        FakeMoveStop();
    }
    void AddItemToPlayer(EObjectType type, int count, ItemToContainerSource source) {
        // The source travels with the item because quests can depend on it: wood from a harvest
        // completes a quest, a plank from crafting does not. The call does not wait, so callers
        // pause where they need the result.
        ContainerActionExtensions::CreateAddItemInContainer(
            World().containerAction(),
            {.ObjectType = type, .Count = count, .ContainerUid = Inventory(), .Source = source});
    }
    void Gain(const std::vector<ItemVo>& items) {
        for (const ItemVo& item : items) AddItemToPlayer(item.Type, item.Count, ItemToContainerSource::Default);
        Pause(1);
    }
    ContainerItemEntity& Carried(EObjectType type) {
        // Takes the first item of the type that is not marked as destroyed, in whatever container
        // it lies. Fail has to end the test here, as there is no item to return.
        for (ContainerItemEntity* item : World().containerItem().GetGroup(ContainerItemMatcher::ObjectType()))
            if (!item->isDestroyed() && item->objectType() == type) return *item;
        Fail(Format("The player has no {0}", type));
    }
    void PlaceInFrontOfPlayer(EObjectType type) {
        GameEntity& thing = SceneServices().Resolve<IGameObjectFactory>().Create(type);
        // The position is in the world and not relative to the player, so this has to be called
        // while the player still stands and looks as at the start. The flags turn the object into
        // loot that can be picked up, instead of a resource to harvest.
        thing.ReplacePosition({0.5f, 1.5f, 1}); // in the middle of the screen
        thing.isLoot(true);
        thing.isResource(false);
        thing.isInstantiate(true);
        Pause(1);
    }
    /// Selects the item in the inventory and presses one of its buttons.
    void PressWith(EObjectType type, const std::string& button) {
        OpenInventory();
        // The buttons belong to the selected item, so the selection comes first and gets a second
        // to show them.
        PressInventoryItem(type);
        Pause(1);
        Press("[InventoryView] Button - " + button);
        Close();
    }

    // --- at a station ---

    GameEntity& BrokenStation() {
        std::vector<GameEntity*> broken;
        // Restorable entities and the objects in the world are separate and share a uid. Stations
        // already restored are passed over, so a test has to fetch the broken one before repairing
        // it and keep the reference.
        for (RestorableEntity* restorable : World().restorable().GetGroup(RestorableMatcher::Uid()))
            if (!restorable->isRestored()) broken.push_back(GameWorld().GetEntityWithUid(restorable->uid()));
        if (broken.size() != 1) Fail(Format("{0} stations are broken", broken.size()));
        return *broken[0];
    }
    /// Restores the station, whose window then replaces that of the repair.
    void CompleteRestoration(GameEntity& station) {
        // Exactly the items for one repair are added. Filling has to come before restoring, and
        // skipping the time costs coins, which the player must already have. The station window
        // stays open for CraftStationItem.
        Gain(SceneServices().Resolve<IRestorableBase>().GetNullable(station.objectType())->itemsToRestore);
        InteractWith(station);
        Click(*AssertUiViewActive<RestorableItemsView>().FillButton);
        Click(*AssertUiViewActive<RestorableItemsView>().RestoreButton);
        Click(*AssertUiViewActive<RestorableTimeView>().ButtonSkipRestorationTime);
    }
    void CraftStationItem(EStationType type, EObjectType item) {
        // The income of a receipt is what crafting uses up, so it is handed to the player before
        // the recipe is selected. The station window must already be open.
        Gain(SceneServices().Resolve<IStationReceiptService>().GetReceiptNullable(type, item)->income);
        SelectStationRecipe(item);
        auto& page = AssertUiViewActive<StationCraftStartView>();
        Picture("quest_craft");
        Click(*page.ButtonStart);
        Picture("quest_crafting");
        // Speeding up replaces the wait for the crafting time, and the product is then taken from
        // the same page.
        Click(*page.ButtonSpeedUpAll);
        Click(*page.ButtonTake);
    }
    void UpgradeStation() {
        // Starts from the station window that the crafting has left open, pays with survival
        // points, and closes the window so that the inventory can be opened next.
        Click(*AssertUiViewActive<StationMenuChangeView>().OpenUpgrade);
        Click(*AssertUiViewActive<StationUpgradeView>().ButtonUpgradeSurvivalPoints);
        Close();
    }
    void ImproveItem(EObjectType item) {
        OpenInventory();
        ShowInventoryItemInfo(item);
        Click(*AssertUiViewActive<WeaponItemInfoView>().ButtonImprovement);
        Click(*AssertUiViewActive<ImprovementView>().offerForActionView->buttonMoney);
    }
    /// Continues in the window that `ImproveItem` has left open.
    void RepairItem(EObjectType item) {
        // Low durability gives the repair something to mend. The pause lets the open window take
        // up the new value before the button is pressed.
        Carried(item).ReplaceDurability(1);
        Pause(0.5f);
        Click(*AssertUiViewActive<WeaponItemInfoView>().ButtonRepair);
        Click(*AssertUiViewActive<RepairView>().offerForActionView->buttonMoney);
        // Two windows have to go: first the information about the item, then the inventory beneath
        // it.
        Click(*AssertUiViewActive<WeaponItemInfoView>().ButtonCloseBack);
        Close();
    }
    void CraftWithBlueprint(EObjectType item) {
        Gain(SceneServices().Resolve<IBlueprintReceiptService>().GetReceiptNullable(item)->income);
        OpenCraft();
        SelectRecipe(item);
        Click(*AssertUiViewActive<BlueprintCraftStartView>().ButtonStart);
        Close();
    }
};

/// Each type of action completes its quest.
TEST_F(QuestPlayableTest, Quest_Actions_Success) {
    Load("TestLocation");
    AttributeEntity& player = *World().attribute().playerEntity();
    // Coins pay for the skipped restoration, the improvement and the repair, and survival points
    // for the upgrade.
    player.ReplaceCoins(999);
    player.ReplaceSurvivalPoints(999);
    // Fetched before the repair, because BrokenStation would find no broken station afterwards.
    GameEntity& station = BrokenStation();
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
    CraftStationItem(EStationType::CarpentersWorkbench, EObjectType::Plank);
    CompletedQuests(8);
    UpgradeStation();
    CompletedQuests(9);
    // The bat is not among the starting items. It is gained once and then serves for the
    // improvement, the repair and the attack.
    Gain({{EObjectType::BaseballBat, 1}});
    ImproveItem(EObjectType::BaseballBat);
    CompletedQuests(10);
    RepairItem(EObjectType::BaseballBat);
    CompletedQuests(11);
    PressWith(EObjectType::BaseballBat, "PutOn");
    Attack();
    Pause(1);
    CompletedQuests(12);
    CraftWithBlueprint(EObjectType::Axe);
    // Crafting the axe is the thirteenth step. It completes the mission, so the count of quests
    // goes from 12 to 0 and not to 13.
    CompletedMissions(1);
    CompletedQuests(0);

    CreateMission(EMissionId::NewHome); // a mission can be completed only once
    TotalMissionCount(0);
}

/// Only the right action completes a quest: a crafted plank does not count as a found one.
TEST_F(QuestPlayableTest, Mission_Flow_And_Fails) {
    Load("TestLocation");
    CreateMission(EMissionId::NewHome);
    TotalMissionCount(1);
    DestroyAllMission();
    TotalMissionCount(0);
    // A mission that was destroyed before it was completed can be created again, unlike the
    // completed one in Quest_Actions_Success.
    CreateMission(EMissionId::NewHome);
    TotalMissionCount(1);
    CompletedQuests(0);
    CompleteCameraRotation();
    CompletedQuests(1);
    AddItemToPlayer(EObjectType::Plank, 1,
                    ItemToContainerSource::Craft); // the quest wants a found plank, not a crafted one
    // The count is expected to stay at 1, so the game needs time to handle the plank first.
    // Without the pause, the check could pass merely because nothing had happened yet.
    Pause(1);
    CompletedQuests(1);
    CompletedMissions(0);
}

/// After four quests, the next mission begins by itself.
TEST_F(QuestPlayableTest, Tutorial) {
    Load("TestLocation");
    // The bat is for the second mission, which begins with putting it on.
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
    // The card appears some time after the mission is completed. It is closed before the inventory
    // is opened for the next mission.
    WaitUntil([&] { return InScenes().FindObject("[MissionCompleteView] - ButtonClose"); }, 20,
              "the card of the completed mission");
    Press("[MissionCompleteView] - ButtonClose");
    PressWith(EObjectType::BaseballBat, "PutOn");
    CompletedQuests(1);
    // One press is enough for this mission, so stealth stays on during the movement and the
    // attack.
    PressStealth();
    CompletedQuests(2);
    CompleteMovement();
    CompletedQuests(3);
    Attack();
    Pause(1);
    // The attack is the fourth quest of the second mission, so both missions are now complete and
    // no completed quest is left to count.
    CompletedMissions(2);
    CompletedQuests(0);
}

} // namespace
