// Chests at home, and the backpack that the player wears.

#include "model/contexts.h"
#include "model/game.h"
#include "model/records/object_type.h"
#include "scenarios/harness/item_play.h"

#include "items/container_actions.h"
#include "items/container_settings.h"
#include "items/object_settings.h"
#include "model/components/standard.h"
#include "model/container.h"
#include "model/container_item.h"
#include "scenarios/harness/doubles.h"
#include "ui/building/placement_window.h"
#include "ui/items/item_info.h"
#include "ui/items/loot_windows.h"
#include "ui/popups/pay_for_action.h"

namespace {

// --- the chest: ten cells, and five more for 2 coins each ---

class ChestPlayableTest : public ItemPlayTest {
protected:
    void SubstituteResources() override {
        StartAfresh();
        ResourceSubstitute::AddSubstitute(
            Tables::FromJson<IChestsBase>(Json::Parse(R"({ "chests": [["Chest", [10, 5, 2]]] })")));
    }
    // Walks to the first chest in the world, opens it by hand and returns its container. The chest
    // in the world and its container are two entities with the same uid, which is how one is found
    // from the other.
    ContainerEntity& OpenChest() {
        Step step(*this, "OpenChest");
        auto chests = GameWorld().GetGroup(GameMatcher::Chest());
        // An empty group is dealt with first, because the next line dereferences its beginning.
        if (chests.Count() == 0) Fail("There is no chest");
        GameEntity& chest = **chests.begin();
        ContainerEntity* container = Contexts::sharedInstance().container().GetEntityWithUid(chest.uid());
        if (!container || !container->isChest()) Fail("The chest has no container");
        SetPlayerPosition(chest.transform()->Position() + Vector3{0, 0, -1});
        Pause(1);
        FakeTouchDown(600);
        Pause(1);
        InteractWithContainer();
        AssertUiViewActive<ChestPanelView>();
        return *container;
    }
    // Takes the button as a pointer to a member, so that the video and the coins go through the
    // same steps and checks. The caller has to provide the coins.
    void Expand(Ref<Button> VideoAdOrCoinsView::*way) {
        ContainerEntity& chest = OpenChest();
        EXPECT_EQ(chest.capacity(), 10);
        // The panel shows the ten usable cells and the five that can still be bought.
        EXPECT_EQ(AssertUiViewActive<ChestPanelView>().linkableContainerItems->Count(), 15);
        ExpandContainer<ChestPanelView>();
        Click(*(AssertUiViewActive<VideoAdOrCoinsView>().*way));
        Pause(3);
        // One purchase adds one cell, whichever way it was paid.
        EXPECT_EQ(chest.capacity(), 11);
    }
};

TEST_F(ChestPlayableTest, Open_Chest) {
    Load("TestLocation");
    OpenChest();
    EXPECT_GT(AssertUiViewActive<ChestPanelView>().linkableContainerItems->Count(), 0);
    Picture("chest_open");
}

TEST_F(ChestPlayableTest, Chest_Expand_Ads) {
    Load("TestLocation");
    Expand(&VideoAdOrCoinsView::VideoAdButton);
}

TEST_F(ChestPlayableTest, Chest_Expand_Coins) {
    Load("TestLocation");
    SetPlayerCoins(100);
    Expand(&VideoAdOrCoinsView::CoinsButton);
    // One cell at 2 coins was taken from the 100.
    EXPECT_EQ(Coins(), 98);
}

/// The chest of the shipped game, with all the cells that it can have.
class ShippedChestScenario : public ChestPlayableTest {
protected:
    // Leaves out the small chest table of the parent class, so the game's own table applies.
    void SubstituteResources() override { StartAfresh(); }
    template <class TView>
    void ExpectTitleAboveSlots() {
        auto& view = AssertUiViewActive<TView>();
        // Both rectangles are measured on the screen, so the title and the cell can be compared
        // although they have different parents.
        Rect title = view.GetObject().Find("Title")->GetTransform().Rectangle()->ScreenRect(),
             slot = (*view.linkableContainerItems)[0].Rectangle().ScreenRect();
        // The y axis points up, and y is the lower edge. A cell at 300 with a height of 80 ends at
        // 380, so the title may begin at 380 or above.
        EXPECT_LE(slot.y + slot.height, title.y) << view.GetObject().Name();
    }
};

TEST_F(ShippedChestScenario, SlotsDoNotCoverTheTitle) {
    Load("TestLocation");
    OpenChest();
    // Together 22 cells, set directly on the inventory. The two frames that follow let the windows
    // arrange themselves again before they are measured.
    constexpr int bought = 20, pockets = 2;
    Contexts::sharedInstance().container().inventoryEntity()->ReplaceCapacity(bought + pockets);
    Frames(2);
    ExpectTitleAboveSlots<ChestPanelView>();
    ExpectTitleAboveSlots<InventoryView>();
}

// --- a chest that the player has built ---

class GameChestPlayableTest : public ItemPlayTest {
protected:
    /// Plays every location in the same scene, so that the game can continue there after a restart.
    void SubstituteResources() override {
        StartWith({});
        UseInventory(10, 10, 20);
        ResourceSubstitute::AddSubstitute<ILocationSceneBase>(
            std::make_shared<Mock::LocationSceneBase>("TestLocation"));
    }
    /// Finds the new chest. The other one is on the train, far away.
    static GameEntity* FindChest() {
        // Near means less than 10 from the origin. The tests build their chest at {0, 1, 1}, which
        // is about 1.4 away. Chests without a transform are left out, because their position is
        // read.
        for (GameEntity* chest :
             GameWorld().GetGroup(GameMatcher::AllOf(GameMatcher::Chest(), GameMatcher::Transform())))
            if (chest->transform()->Position().Magnitude() < 10) return chest;
        return nullptr;
    }
};

class GameBuildAndPlaceChestPlayableTest : public GameChestPlayableTest {};

TEST_F(GameBuildAndPlaceChestPlayableTest, BuildAndPlaceChest_Test) {
    // Has to come before the location is loaded, since these are the things that the player starts
    // with.
    CarryAtStart({{EObjectType::Plank, 10}, {EObjectType::Nail, 2}, {EObjectType::Rope, 4}});
    Load("TestLocation");
    for (int z : {0, 1, 2}) HasBuilt(EObjectType::WoodenFloor, {0, 0, z});
    OpenCraft();
    SelectRecipe(EObjectType::Chest);
    Press("[BlueprintCraftStartView] - ButtonStart");
    OpenEquipmentFromFastMenu();
    PressInventoryItem(EObjectType::Chest);
    Pause(1);
    Press("[InventoryView] Button - Placement");
    AssertUiViewActive<PlacementView>();
    SetPlayerPosition({0, 0, -2});
    LookAt({0, 0, 0});
    Picture("chest_placement");
    // The preview that is shown during the placement must not count as a chest yet.
    EXPECT_FALSE(FindChest());
    Press("[PlacementView] Button - Interact");
    EXPECT_TRUE(FindChest());
}

class GameChestActionsPlayableTest : public GameChestPlayableTest {
protected:
    // Serves for the first start and for the one after a restart. The chest is built only if none
    // is found nearby, so a stored chest is used again with its capacity and contents.
    ContainerEntity& Start(std::vector<ItemVo> items = {}) {
        LoadAfterLocationBinding();
        if (!FindChest()) {
            // The floor comes first, because the chest is to stand on it.
            HasBuilt(EObjectType::WoodenFloor, {0, 0, 0});
            HasBuilt(EObjectType::Chest, {0, 1, 1});
        }
        GameEntity* chest = FindChest();
        if (!chest) Fail("There is no chest");
        // The items are requested through actions, which the game carries out as it runs. The
        // pause after the loop must therefore come before anyone looks into the chest.
        for (const ItemVo& item : items)
            ContainerActionExtensions::CreateAddItemInContainer(
                Contexts::sharedInstance().containerAction(),
                {.ObjectType = item.Type, .Count = item.Count, .ContainerUid = chest->uid()});
        Pause(1);
        return *Contexts::sharedInstance().container().GetEntityWithUid(chest->uid());
    }
    // Stands in front of the chest and looks slightly above its base before using it. Start must
    // have run, because the result of FindChest is used without a check.
    void OpenChest() {
        Vector3 chest = FindChest()->transform()->Position();
        SetPlayerPosition(chest + Vector3{0, 0, -1.5f});
        LookAt(chest + Vector3{0, 0.3f, 0});
        Interact();
        AssertUiViewActive<ChestPanelView>();
        Pause(1);
    }
    // Changes the table of things carried at the beginning, so it has to be called before Start.
    void LeaveOneCell() { UseTable<IDefaultItemsBase>("DropContainer/DefaultItemsBase_Inventory_One_Slot_Empty"); }
};

TEST_F(GameChestActionsPlayableTest, TheLastSlotOfAChestIsKeptAfterARestart) {
    ContainerEntity& chest = Start();
    const ContainerSettings& settings = chest.containerSettings();
    // Taken from the settings of the chest, so the test holds for any table. It is a plain number
    // and can still be compared after the restart, when the old container must no longer be used.
    int most = settings.startCapacity + settings.maxExpandSlots;
    SetPlayerCoins(100);
    // One cell below the limit, so a single purchase reaches it.
    chest.ReplaceCapacity(most - 1);
    OpenChest();
    EXPECT_EQ(Slots<ChestPanelView>(), most - 1);
    ExpandContainer<ChestPanelView>();
    Click(*AssertUiViewActive<VideoAdOrCoinsView>().CoinsButton);
    EXPECT_EQ(Coins(), 100 - settings.priceForExpandOneSlot);
    EXPECT_EQ(Slots<ChestPanelView>(), most);
    // At the limit the offer to expand must disappear, or the player could pay for a cell that the
    // chest cannot have.
    EXPECT_FALSE(CanExpand<ChestPanelView>());
    Close();
    GameStored();

    Restart();
    Start();
    OpenChest();
    // The bought cell must be there without paying again, and the offer must not come back with
    // the new session.
    EXPECT_EQ(Slots<ChestPanelView>(), most);
    EXPECT_FALSE(CanExpand<ChestPanelView>());
}

TEST_F(GameChestActionsPlayableTest, TakeAllItems_Chest_Success) {
    ContainerEntity& chest = Start({{EObjectType::Plank, 10}, {EObjectType::IronOre, 20}});
    OpenChest();
    Press("[ChestView] Button - TakeAll");
    // Both stacks must have left the chest, not merely been copied to the bag.
    EXPECT_EQ(ItemsIn(chest.uid()).Count(), 0u);
    InventoryHasItem(0, EObjectType::Plank, 10);
    InventoryHasItem(1, EObjectType::IronOre, 20);
    Press("[CloseView] Button - Close");
}

/// An ad adds the missing slots.
TEST_F(GameChestActionsPlayableTest, TakeAllItems_Chest_Frictionless_ExpandInventory) {
    // One free cell for two stacks: the first fits, and the second needs the slot from the video.
    LeaveOneCell();
    ContainerEntity& chest = Start({{EObjectType::Plank, 10}, {EObjectType::Wood, 20}});
    OpenChest();
    Press("[ChestView] Button - TakeAll");
    Click(*AssertUiViewActive<VideoAdOrCoinsView>().VideoAdButton);
    Pause(3);
    // Take all is not pressed again. The transfer that was held up has to finish by itself once
    // the room is there.
    EXPECT_EQ(ItemsIn(chest.uid()).Count(), 0u);
}

/// Items can be moved without a drag: with the button on their card, or with a double tap.
TEST_F(GameChestActionsPlayableTest, TapsMoveAStackBetweenBagAndChest) {
    // The backpack is worn from the start, so only the apples lie in the bag and the next stack
    // goes to cell 1.
    CarryAtStart({{EObjectType::Apple, 3}, {EObjectType::MilitaryBackpack, 1}});
    ContainerEntity& chest = Start({{EObjectType::Plank, 10}, {EObjectType::IronOre, 20}});
    OpenChest();
    Tap(&Cell<ChestPanelView>(0));
    Picture("chest_card");
    Click(*AssertUiViewActive<ResourceItemInfoView>().ButtonPass);
    InventoryHasItem(1, EObjectType::Plank, 10);
    EXPECT_EQ(ItemsIn(chest.uid()).Count(), 1u);
    // The card must close with the move, since its item is no longer where it was opened.
    AssertUiViewInactive<ResourceItemInfoView>();

    // Two presses without a pause count as a double tap. The cell is fetched anew for each one.
    Press(*Cell<InventoryView>(1).BackgroundImage);
    Press(*Cell<InventoryView>(1).BackgroundImage);
    Pause(0.5f);
    EXPECT_EQ(ItemsIn(chest.uid()).Count(), 2u);
    // The planks are back in the chest, and only the apples are left in the bag.
    EXPECT_EQ(ItemsIn(Inventory()).Count(), 1u);
    AssertUiViewInactive<ResourceItemInfoView>();

    Close();
    Pause(0.5f);
    OpenInventory();
    ShowInventoryItemInfo(EObjectType::Apple);
    EXPECT_FALSE(AssertUiViewActive<ConsumableItemInfoView>().ButtonPass->GetObject().ActiveSelf())
        << "there is no container to move it to";
    Press("[ItemInfo] - Close");
    ShowEquipmentItemInfo(EObjectType::MilitaryBackpack);
    // For something that is worn, the same button takes it off into the bag.
    Click(*AssertUiViewActive<ClothingItemInfoView>().ButtonPass);
    InventoryHasItem(1, EObjectType::MilitaryBackpack, 1);
}

TEST_F(GameChestActionsPlayableTest, QPutsAwayMatchingItemsAndEClosesTheChest) {
    CarryAtStart({{EObjectType::Apple, 3}, {EObjectType::Plank, 10}, {EObjectType::IronOre, 5}});
    ContainerEntity& chest = Start({{EObjectType::Plank, 10}, {EObjectType::IronOre, 20}, {EObjectType::Apple, 1}});
    OpenChest();
    Picture("chest_put_away");
    PressKey(EKey::Q);
    Pause(0.5f);
    // The planks and the ore go to the chest. The apples stay, although the chest holds an apple
    // too.
    EXPECT_EQ(ItemsIn(Inventory()).Count(), 1u);
    InventoryHasItem(0, EObjectType::Apple, 3);
    // With only the apples left there is nothing to put away, so the button must be grey.
    EXPECT_FALSE(AssertUiViewActive<ChestPanelView>().PutAwayButton->IsAvailable());
    // Counted before the key is pressed, so that closing with E is shown to move nothing.
    size_t kept = ItemsIn(chest.uid()).Count();
    PressKey(EKey::E);
    AssertUiViewInactive<ChestPanelView>();
    EXPECT_EQ(ItemsIn(chest.uid()).Count(), kept);
}

TEST_F(GameChestActionsPlayableTest, ButtonsAreGreyAfterTheLastStackJoinedAnother) {
    CarryAtStart({{EObjectType::Plank, 3}});
    Start({{EObjectType::Plank, 4}});
    OpenChest();
    auto& chest = AssertUiViewActive<ChestPanelView>();
    EXPECT_TRUE(chest.TakeAllItemsButton->IsAvailable() && chest.PutAwayButton->IsAvailable());
    // The two stacks become one of 3 + 4 = 7. The bag gains no new stack and the chest becomes
    // empty, so both buttons lose their purpose in one move.
    DragItem(Cell<ChestPanelView>(0), Cell<InventoryView>(0));
    InventoryHasItem(0, EObjectType::Plank, 7);
    EXPECT_FALSE(chest.TakeAllItemsButton->IsAvailable());
    EXPECT_FALSE(chest.PutAwayButton->IsAvailable());
}

TEST_F(GameChestActionsPlayableTest, ABackpackCanBePutOnStraightFromTheChest) {
    ContainerEntity& chest = Start({{EObjectType::MilitaryBackpack, 1}});
    OpenChest();
    // The backpack can be dropped anywhere on the panel, even on the hint between the cells.
    Vector2 from = Reach(Cell<ChestPanelView>(0).BackgroundImage->GetObject()),
            to = RectTransform::Of(*InScenes().FindObject("[BackpackView] - WearsNone")).ScreenRect().Center();
    // The finger is moved step by step here, because the target is a hint on the panel and not a
    // cell that DragItem could take.
    Touch(ETouchPhase::Down, from);
    Touch(ETouchPhase::Move, to);
    Touch(ETouchPhase::Up, to);
    Pause(1);
    EXPECT_EQ(ItemsIn(chest.uid()).Count(), 0u);
    EXPECT_EQ(ItemsIn(Contexts::sharedInstance().container().equipmentEntity()->uid()).Count(), 1u);
}

/// The larger backpack is in the bag, or in the open chest.
TEST_F(GameChestActionsPlayableTest, AnOfferOfRoomMentionsALargerBackpack) {
    std::vector<ItemVo> things(9, {EObjectType::Wood, 50});
    // Placed in front of the wood, so that the military backpack lies in the first cell of the
    // bag, where swap takes hold of it.
    things.insert(things.begin(), {{EObjectType::TouristBackpack, 1}, {EObjectType::MilitaryBackpack, 1}});
    CarryAtStart(things);
    Start({{EObjectType::Plank, 10}});
    OpenChest();
    // Opens the offer, keeps a picture, closes it and returns the reason it gave. The bag stays
    // open, so the next question can follow at once.
    auto why = [this](const std::string& picture) {
        ExpandContainer<InventoryView>();
        auto& offer = AssertUiViewActive<VideoAdOrCoinsView>();
        Picture(picture);
        Click(*offer.CloseButton);
        return offer.TextWhy->Value();
    };
    constexpr const char* Gain = "\nThis gives you one more slot.";
    // Exchanges the first cells of the bag and the chest. The bag stays full both times, so the
    // offer still appears; a second call brings the backpack back.
    auto swap = [this] { DragItem(Cell<InventoryView>(0), Cell<ChestPanelView>(0)); };
    EXPECT_EQ(why("room_in_bag"),
              Format("It is full. Put on your military backpack first: it holds 2 more things.{0}", Gain));
    swap();
    EXPECT_EQ(why("room_in_chest"), Format("It is full. Swap something for the military backpack in this chest and put "
                                           "it on: it holds 2 more things.{0}",
                                           Gain));
    swap();
    // Once the military backpack is worn, no larger one is left in the bag or the chest, so the
    // advice becomes a general one.
    PressInventoryItem(EObjectType::MilitaryBackpack);
    Press("[InventoryView] Button - PutOn");
    EXPECT_EQ(why("room_nowhere"),
              Format("It is full. Eat, drink or drop something, or put it in your train's chest.{0}", Gain));
}

// --- the backpack ---

class BackpackPlayableTest : public ItemPlayTest {
protected:
    void SubstituteResources() override {
        // Two backpacks, so that one can be worn while the other waits in the bag. The last test
        // needs this to try an exchange.
        StartWith({{EObjectType::Apple, 3}, {EObjectType::BottleOfWater, 3}, {EObjectType::MilitaryBackpack, 2}});
    }

    /// Returns the items in the backpack that the player wears.
    std::set<Uid> Packed() {
        // Collects uids and not types, so that two sets are equal only if they hold the very same
        // stacks. An empty backpack gives an empty set, while wearing none is a failure.
        std::set<Uid> packed;
        for (ContainerItemEntity* worn : ItemsIn(Contexts::sharedInstance().container().equipmentEntity()->uid())) {
            // Other things that are worn have no contents to look at.
            if (!worn->isBackpack()) continue;
            for (ContainerItemEntity* item : ItemsIn(worn->uid())) packed.insert(item->uid());
            return packed;
        }
        Fail("No backpack is worn");
    }
    void PutOn() {
        PressInventoryItem(EObjectType::MilitaryBackpack);
        Pause(1);
        Press("[InventoryView] Button - PutOn");
    }
    void LoadAndPutOn() {
        Load("TestLocation");
        OpenInventory();
        PutOn();
        EXPECT_EQ(Packed().size(), 0u);
    }
    // Moves the first stack into the backpack. An empty cell is recognised by its default uid, so
    // the apples must have left the bag and not been copied.
    void PackApples() {
        DragItem(Cell<InventoryView>(0), Cell<BackpackView>(0));
        EXPECT_EQ(Cell<InventoryView>(0).EntityUid(), Uid());
        EXPECT_EQ(Packed().size(), 1u);
    }
    // Only tries to take the backpack off. The game may refuse, so the caller has to check the
    // outcome.
    void TakeOff() { DragItem(EquipmentSlot(EObjectType::MilitaryBackpack), Cell<InventoryView>(5)); }
};

TEST_F(BackpackPlayableTest, EquipBackpack_MoveItemInside_Test) {
    LoadAndPutOn();
    PackApples();
    Picture("backpack_packed");
}

TEST_F(BackpackPlayableTest, ABackpackDroppedOnItsPanelIsPutOn) {
    Load("TestLocation");
    OpenInventory();
    TakeOff();
    ObjectActive("[BackpackView] - WearsNone");
    // The same cell is used twice. It refuses the apples while no backpack is worn, but a backpack
    // dropped there is put on.
    DragItem(Cell<InventoryView>(0), Cell<BackpackView>(3)); // without a backpack, items cannot go there
    InventoryHasItem(0, EObjectType::Apple, 3);
    DragItem(*AssertUiViewActive<InventoryView>().GetSlotOfType(EObjectType::MilitaryBackpack), Cell<BackpackView>(3));
    EquipmentHasItem(EObjectType::MilitaryBackpack);
    ObjectInactive("[BackpackView] - WearsNone");
}

TEST_F(BackpackPlayableTest, TryUnequip_NonEmptyBackpack_Test) {
    LoadAndPutOn();
    PackApples();
    TakeOff();
    // Still worn, because a backpack with something in it cannot be taken off.
    EquipmentHasItem(EObjectType::MilitaryBackpack);

    // Once the apples are back in the bag, the same movement must succeed, which shows that the
    // contents were the reason for the refusal.
    DragItem(Cell<BackpackView>(0), Cell<InventoryView>(0));
    TakeOff();
    EXPECT_EQ(ItemsIn(Contexts::sharedInstance().container().equipmentEntity()->uid()).Count(), 0u);
}

TEST_F(BackpackPlayableTest, TryDrop_Backpack_IntoSelf_Test) {
    LoadAndPutOn();
    // A backpack inside itself would be a container that holds itself, so the drop must change
    // nothing.
    DragItem(EquipmentSlot(EObjectType::MilitaryBackpack), Cell<BackpackView>(0));
    EquipmentHasItem(EObjectType::MilitaryBackpack);
    EXPECT_EQ(Packed().size(), 0u);
}

TEST_F(BackpackPlayableTest, TryReplace_NonEmptyBackpack_WithAnother_Test) {
    LoadAndPutOn();
    PackApples();
    auto before = Packed();
    PutOn();
    // If the other backpack had been put on, Packed() would read its contents and not find the
    // apples. Equal sets therefore show that the exchange was refused and nothing was lost.
    EXPECT_EQ(Packed(), before);
}

} // namespace
