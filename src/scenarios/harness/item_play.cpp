/*
 * Prepares and plays scenes about the player's own items. StartWith, CarryAtStart and UseInventory
 * replace tables, so they have to run before a location loads and reads them. The other methods
 * need a loaded location: some work on its entities, the rest find an active window and click in
 * it as a player would. Where something is missing they call Fail, and several rely on it not to
 * return.
 */
#include "scenarios/harness/item_play.h"

#include "building/constructions_service.h"
#include "items/container_actions.h"
#include "items/container_settings.h"
#include "model/components/standard.h"
#include "model/container.h"
#include "model/container_action.h"
#include "model/container_item.h"
#include "model/contexts.h"
#include "model/game.h"
#include "scenarios/harness/doubles.h"
#include "ui/crafting/blueprint_window.h"
#include "ui/hud/interact_view.h"
#include "ui/items/player_panels.h"

// The order matters: StartAfresh prepares a new player first, and the items given here then
// replace whatever it set.
void ItemPlayTest::StartWith(std::vector<ItemVo> items) {
    StartAfresh();
    CarryAtStart(std::move(items));
}
void ItemPlayTest::CarryAtStart(std::vector<ItemVo> items) {
    // Replaces instead of adding, so the last call before the location loads decides.
    ResourceSubstitute::ReplaceSubstitute<IDefaultItemsBase>(std::make_shared<Mock::DefaultItemBase>(std::move(items)));
}

void ItemPlayTest::UseInventory(int startCapacity, int maxExpandSlots, int priceForExpandOneSlot) {
    // The table reads the three numbers by position. {10, 5, 20} means 10 cells, up to 15 after
    // adding, at 20 coins for each added cell.
    ResourceSubstitute::ReplaceSubstitute(Tables::FromJson<IInventorySettingsBase>(
        Json::Object({{"containerSettings", Json::List{startCapacity, maxExpandSlots, priceForExpandOneSlot}}})));
}

void ItemPlayTest::HasBuilt(EObjectType type, const ConstructionPlace& place) {
    auto grounds =
        GameWorld().GetGroup(GameMatcher::AllOf(GameMatcher::ConstructionContainer(), GameMatcher::OnGround()));
    // The first ground found is the one built on, so there must be exactly one. With none, there
    // would be nothing to dereference below.
    if (grounds.Count() != 1) Fail("There is no ground to build on");
    SceneServices().Resolve<IFurnitureFactory>().Create(**grounds.begin(), type, place, {});
    Pause(0.2f);
}

// Files a request with the game's container actions instead of changing the bag directly. There is
// no pause here, so a test should let the game run before it looks for the item.
void ItemPlayTest::GiveItem(EObjectType type, int count) {
    ContainerActionExtensions::CreateAddItemInContainer(
        Contexts::sharedInstance().containerAction(),
        {.ObjectType = type, .Count = count, .ContainerUid = Inventory()});
}
Uid ItemPlayTest::Inventory() { return Contexts::sharedInstance().container().inventoryEntity()->uid(); }
Entities<ContainerItemEntity> ItemPlayTest::ItemsIn(Uid container) {
    return Contexts::sharedInstance().containerItem().GetEntitiesWithInContainer(container);
}

void ItemPlayTest::OpenCraft() {
    Step step(*this, "OpenCraft");
    Click(*AssertUiViewActive<InteractView>().ButtonCraft);
}
void ItemPlayTest::SelectRecipe(EObjectType type) {
    Step step(*this, Format("SelectRecipe({0})", type));
    for (auto* recipe : *AssertUiViewActive<BlueprintCraftContainerView>().SlotsCollection) {
        if (recipe->ObjectType != type) continue;
        Press(*recipe->BackgroundImage);
        // The window needs a moment to show the chosen recipe before the next step reads it.
        return Pause(0.5f);
    }
    Fail("There is no such recipe");
}
void ItemPlayTest::OpenEquipmentFromFastMenu() { Click(*AssertUiViewActive<FastMenuView>().toggleEquipment->button); }
void ItemPlayTest::OpenBlueprintsFromFastMenu() { Click(*AssertUiViewActive<FastMenuView>().toggleBlueprints->button); }

void ItemPlayTest::ShowInventoryItemInfo(EObjectType type) {
    Step step(*this, Format("ShowInventoryItemInfo({0})", type));
    Tap(AssertUiViewActive<InventoryView>().GetSlotOfType(type));
}
void ItemPlayTest::ShowEquipmentItemInfo(EObjectType type) {
    Step step(*this, Format("ShowEquipmentItemInfo({0})", type));
    Tap(&EquipmentSlot(type));
}
// Gives the first slot that holds an item of this type. The slot belongs to the window, so the
// reference should not be kept after the window closes.
ContainerItemLinkableItemSlot& ItemPlayTest::EquipmentSlot(EObjectType type) {
    for (auto& slot : *AssertUiViewActive<EquipmentView>().linkableContainerItems)
        if (slot->ObjectType() == type) return *slot;
    Fail("The item is not worn");
}
void ItemPlayTest::DragItem(ContainerItemLinkableItemSlot& from, ContainerItemLinkableItemSlot& to) {
    Step step(*this, "DragItem");
    DragTo(*from.BackgroundImage, *to.BackgroundImage);
    Pause(1);
}
// Accepts null so that the result of a search can be passed straight in, and a missing cell ends
// as a readable failure.
void ItemPlayTest::Tap(const ContainerItemLinkableItemSlot* slot) {
    if (!slot) Fail("The cell is missing");
    Click(*slot->BackgroundImage);
}
