// Items are worn as long as they are in the equipment, and nothing is lost when the player changes them.

#include "model/contexts.h"
#include "model/game.h"
#include "model/records/object_type.h"
#include "scenarios/harness/item_play.h"

#include "building/construction_settings.h"
#include "items/container_actions.h"
#include "items/containers.h"
#include "model/action.h"
#include "model/components/standard.h"
#include "model/container.h"
#include "model/container_item.h"
#include "ui/hud/inbox.h"
#include "ui/items/item_info.h"
#include "ui/items/loot_windows.h"

namespace {

// Drags, taps and puts on items as a player does, then checks in the model where each one ended
// up. Being worn depends on the container: an item counts as equipped exactly when it lies in the
// equipment, and AssertOnlyWornIsEquipped tests this after changes. Backpacks and jackets also add
// cells, so changing them moves other items. The fixtures differ in what the player carries at the
// start, and their tests refer to cells by the order of that list.
class WornThingsTest : public ItemPlayTest {
protected:
    static ContainerItemEntity* Worn(EEquipmentType type) {
        auto& world = Contexts::sharedInstance();
        return EcsEquipmentUtils::FindEquippedItem(world.container(), world.containerItem(), type);
    }
    // Checks both directions for whatever lies in a container: a worn item without the flag fails,
    // and so does a flagged item in the inventory, a backpack or a chest.
    static void AssertOnlyWornIsEquipped() {
        auto& world = Contexts::sharedInstance();
        Uid equipment = world.container().equipmentEntity()->uid();
        for (ContainerItemEntity* item : world.containerItem().GetGroup(ContainerItemMatcher::InContainer()))
            EXPECT_EQ(item->isEquipped(), item->inContainer().Uid == equipment) << ToText(*item);
    }
    void OpenChest() {
        auto chests = GameWorld().GetGroup(GameMatcher::Chest());
        if (chests.Count() == 0) Fail("There is no chest");
        // Stands one unit beside the first chest, on its -z side, to be near enough to open it.
        SetPlayerPosition((*chests.begin())->transform()->Position() + Vector3{0, 0, -1});
        Pause(1);
        FakeTouchDown(600);
        Pause(1);
        InteractWithContainer();
        AssertUiViewActive<ChestPanelView>();
    }
};

// The first backpack is worn from the start, so the others fill the inventory in order: the
// military backpack in cell 0, the apples in 1, the axe in 2 and the wood in 3.
class BackpacksTest : public WornThingsTest {
    void SubstituteResources() override {
        StartWith({{EObjectType::TouristBackpack, 1},
                   {EObjectType::MilitaryBackpack, 1},
                   {EObjectType::Apple, 3},
                   {EObjectType::Axe, 1},
                   {EObjectType::Wood, 5}});
    }
};

/// The equipment window is closed, so the model alone must be right.
TEST_F(BackpacksTest, TheWornBackpackDecidesHowManySlotsThereAre) {
    Load("TestLocation");
    OpenChest();
    AssertOnlyWornIsEquipped();
    DragItem(Cell<InventoryView>(1), Cell<BackpackView>(6)); // a seventh cell, which only the larger backpack has
    // The drop was refused, and the apples are back in their cell.
    InventoryHasItem(1, EObjectType::Apple, 3);
    PressInventoryItem(EObjectType::MilitaryBackpack);
    Pause(1);
    Press("[InventoryView] Button - PutOn");
    EXPECT_EQ(Worn(EEquipmentType::Backpack)->objectType(), EObjectType::MilitaryBackpack);
    AssertUiViewInactive<ClothingItemInfoView>(); // closed, as the item has moved
    AssertOnlyWornIsEquipped();
    // The two backpacks have changed places: the old one lies in the cell that the new one left.
    InventoryHasItem(0, EObjectType::TouristBackpack, 1);
    // The same move as before now succeeds, as the cell exists.
    DragItem(Cell<InventoryView>(1), Cell<BackpackView>(6));
    EXPECT_EQ(ItemsIn(Worn(EEquipmentType::Backpack)->uid()).Count(), 1u);
    Picture("worn_backpack");

    // A tool in hand must not count as worn, and can be swapped with any item.
    for (ContainerItemEntity* item : ItemsIn(Inventory()))
        if (item->isTool()) Contexts::sharedInstance().action().CreateEntity().AddEquipItem(item->uid());
    Pause(1);
    EXPECT_TRUE(Player().hasItemInHands());
    AssertOnlyWornIsEquipped();
    DragItem(Cell<InventoryView>(2), Cell<InventoryView>(3));
    InventoryHasItem(3, EObjectType::Axe, 1);
    InventoryHasItem(2, EObjectType::Wood, 5);
    // Putting the axe into the chest must also take it out of the hands.
    DragItem(Cell<InventoryView>(3), Cell<ChestPanelView>(0));
    EXPECT_FALSE(Player().hasItemInHands());
    Close();
}

TEST_F(BackpacksTest, ALargerBackpackTakesOverTheItems) {
    Load("TestLocation");
    OpenInventory();
    DragItem(Cell<InventoryView>(1), Cell<BackpackView>(0));
    // The item is counted by the uid of the worn backpack. After the change the same call asks
    // another backpack, so a count of 1 there proves that the apples moved along.
    EXPECT_EQ(ItemsIn(Worn(EEquipmentType::Backpack)->uid()).Count(), 1u);
    PressInventoryItem(EObjectType::MilitaryBackpack);
    Pause(1);
    Press("[InventoryView] Button - PutOn");
    Pause(0.5f);
    EXPECT_EQ(Worn(EEquipmentType::Backpack)->objectType(), EObjectType::MilitaryBackpack);
    EXPECT_EQ(ItemsIn(Worn(EEquipmentType::Backpack)->uid()).Count(), 1u);
    Close();
}

/// The larger backpack is inside the worn one. An item that arrives at that moment fits only into the backpack.
TEST_F(BackpacksTest, NoItemIsLostIfItArrivesDuringABackpackChange) {
    // Four cells are just enough for the four items that are not worn, so the inventory starts out
    // full.
    UseInventory(4, 0, 5);
    Load("TestLocation");
    OpenInventory();
    for (int cell : {0, 1}) DragItem(Cell<InventoryView>(cell), Cell<BackpackView>(cell));
    // Two items refill the two cells that have just been emptied. With the inventory full again,
    // the ore below can only go into the backpack.
    for (EObjectType type : {EObjectType::Nail, EObjectType::Plank}) GiveItem(type, 1);
    Tap(&Cell<BackpackView>(0));
    Vector2 putOn = Reach(*InScenes().FindObject("[InventoryView] Button - PutOn"));
    // The tap is split into its two halves so that the ore arrives while the finger is on the
    // button.
    Touch(ETouchPhase::Down, putOn);
    GiveItem(EObjectType::IronOre, 1);
    Touch(ETouchPhase::Up, putOn);
    Pause(0.5f);
    ContainerItemEntity& worn = *Worn(EEquipmentType::Backpack);
    EXPECT_EQ(worn.objectType(), EObjectType::MilitaryBackpack);
    std::set<EObjectType> packed;
    for (ContainerItemEntity* item : ItemsIn(worn.uid())) packed.insert(item->objectType());
    // The old backpack takes the place of the new one among the packed items, next to the apples
    // and the ore.
    EXPECT_EQ(packed, (std::set{EObjectType::TouristBackpack, EObjectType::Apple, EObjectType::IronOre}));
}

/// The buttons are in the other panel.
TEST_F(BackpacksTest, AnItemDescriptionDoesNotCoverTheButtons) {
    CarryAtStart({{EObjectType::TouristBackpack, 1}, {EObjectType::Makarov, 1}, {EObjectType::Makarov, 1}});
    UseInventory(24, 6, 5); // as in the game
    Load("TestLocation");
    OpenInventory();
    Picture("shipped_bag");
    // One pistol is equipped at the start, so the other lies in cell 0 and is the one moved here.
    DragItem(Cell<InventoryView>(0), Cell<BackpackView>(0));
    Tap(&Cell<BackpackView>(0));
    Pause(0.5f);
    Rect card = AssertUiViewActive<WeaponItemInfoView>().MovablePivot->ScreenRect();
    Rect button = AssertUiViewActive<InventoryView>().ButtonPutOn->GetTransform().Rectangle()->ScreenRect();
    // The card must begin beyond the far edge of the button on the y axis, so the two cannot
    // overlap, whatever their x.
    EXPECT_GT(card.y, button.y + button.height);
}

class TwoBatsTest : public WornThingsTest {
    void SubstituteResources() override { StartWith({{EObjectType::BaseballBat, 1}, {EObjectType::BaseballBat, 1}}); }
};

/// Bats are swapped only if the one in the inventory is better.
TEST_F(TwoBatsTest, TheBetterBatIsEquipped) {
    Load("TestLocation");
    ContainerItemEntity *worn = Worn(EEquipmentType::Weapon), *other = *ItemsIn(Inventory()).begin();
    OpenInventory();
    // The order matters. With equal bats the button must change nothing; then the worn one is
    // brought down to 3, and the same press must swap them.
    for (bool isWornDown : {false, true}) {
        if (isWornDown) worn->ReplaceDurability(3);
        PressInventoryItem(EObjectType::BaseballBat);
        Pause(1);
        Press("[InventoryView] Button - PutOn");
        Pause(0.5f);
        EXPECT_EQ(Worn(EEquipmentType::Weapon), isWornDown ? other : worn);
        AssertOnlyWornIsEquipped();
    }
    Close();
    Pause(0.5f);
    // The hands must follow the equipment, and they are checked once the window is closed and the
    // game runs again.
    EXPECT_EQ(Player().itemInHands().ItemUid, other->uid());
}

class PocketsTest : public WornThingsTest {
    void SubstituteResources() override {
        // Ten stacks of wood fill the ten cells of the inventory exactly, while the jacket in
        // front of them is worn.
        std::vector<ItemVo> things(10, {EObjectType::Wood, 50});
        things.insert(things.begin(), {EObjectType::Windbreaker, 1});
        StartWith(things);
        UseInventory(10, 0, 5);
    }
};

TEST_F(PocketsTest, ItemsInRemovedPocketsGoToTheInbox) {
    Load("TestLocation");
    Pause(0.5f);
    GiveItem(EObjectType::Wood, 50); // into a cell that the jacket adds
    Pause(0.5f);
    OpenInventory();
    // The ten cells of the inventory and two from the jacket.
    EXPECT_EQ(Slots<InventoryView>(), 12);
    InventoryHasItem(10, EObjectType::Wood, 50);
    Picture("pockets_full");
    // The target is one of the two cells that the jacket itself provides, so it vanishes with the
    // move.
    DragItem(EquipmentSlot(EObjectType::Windbreaker), Cell<InventoryView>(11));
    Pause(0.5f);
    EXPECT_EQ(Slots<InventoryView>(), 10);
    EXPECT_EQ(ItemsIn(Inventory()).Count(), 10u);
    Uid inbox = Contexts::sharedInstance().container().inboxEntity()->uid();
    // Ten stacks still fill the ten remaining cells, so neither the eleventh stack nor the jacket
    // has room. A multiset is used because it would also show an item that arrived twice.
    std::multiset<EObjectType> waiting;
    for (ContainerItemEntity* item : ItemsIn(inbox)) waiting.insert(item->objectType());
    EXPECT_EQ(waiting, (std::multiset{EObjectType::Wood, EObjectType::Windbreaker}));
    Close();
}

} // namespace
