// What the player leaves at home, and what he takes along on his back.

#include "scenarios/harness/item_play.h"

#include "inventory/items/container_settings.h"
#include "model/components/standard.h"
#include "model/container.h"
#include "model/container_item.h"
#include "ui/items/loot_windows.h"
#include "ui/popups/pay_for_action.h"

namespace {

// --- the chest: ten cells, and five more for 2 coins each ---

class ChestPlayableTest : public ItemPlayTest {
protected:
    void SubstituteResources() override {
        StartAfresh();
        ResourceSubstitute::AddSubstitute(Tables::FromJson<IChestsBase>(Json::Parse(R"({ "chests": [["Chest", [10, 5, 2]]] })")));
    }
    ContainerEntity& OpenChest() {
        Step step(*this, "OpenChest");
        auto chests = GameWorld().GetGroup(GameMatcher::Chest());
        if (chests.Count() == 0) Fail("There is no chest");
        GameEntity& chest = **chests.begin();
        ContainerEntity* container = Contexts::sharedInstance().container().GetEntityWithUid(chest.uid().Value);
        if (!container || !container->isChest()) Fail("It has no container");
        SetPlayerPosition(chest.transform().Value->Position() + Vector3{0, 0, -1});
        Pause(1);
        FakeTouchDown(600);
        Pause(1);
        InteractWithContainer();
        AssertUiViewActive<ChestPanelView>();
        return *container;
    }
    void Expand(Ref<Button> VideoAdOrCoinsView::* way) {
        ContainerEntity& chest = OpenChest();
        EXPECT_EQ(chest.capacity().Value, 10);
        EXPECT_EQ(AssertUiViewActive<ChestPanelView>().linkableContainerItems->Count(), 15);
        ExpandContainer<ChestPanelView>();
        Click(*(AssertUiViewActive<VideoAdOrCoinsView>().*way));
        Pause(3);
        EXPECT_EQ(chest.capacity().Value, 11);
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
    EXPECT_EQ(Coins(), 98);
}

// --- the backpack ---

class BackpackPlayableTest : public ItemPlayTest {
protected:
    void SubstituteResources() override { StartWith({{EObjectType::Apple, 3}, {EObjectType::BottleOfWater, 3}, {EObjectType::MilitaryBackpack, 2}}); }

    /// Of the backpack that he wears.
    std::set<Uid> Packed() {
        std::set<Uid> packed;
        for (ContainerItemEntity* worn : ItemsIn(Contexts::sharedInstance().container().equipmentEntity()->uid().Value)) {
            if (!worn->isBackpack()) continue;
            for (ContainerItemEntity* item : ItemsIn(worn->uid().Value)) packed.insert(item->uid().Value);
            return packed;
        }
        Fail("He wears no backpack");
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
    void PackApples() {
        DragItem(Cell<InventoryView>(0), Cell<BackpackView>(0));
        EXPECT_EQ(Cell<InventoryView>(0).EntityUid(), Uid());
        EXPECT_EQ(Packed().size(), 1u);
    }
    void TakeOff() {
        DragItem(EquipmentSlot(EObjectType::MilitaryBackpack), Cell<InventoryView>(5));
    }
};

TEST_F(BackpackPlayableTest, EquipBackpack_MoveItemInside_Test) {
    LoadAndPutOn();
    PackApples();
    Picture("backpack_packed");
}

TEST_F(BackpackPlayableTest, TryUnequip_NonEmptyBackpack_Test) {
    LoadAndPutOn();
    PackApples();
    TakeOff();
    EquipmentHasItem(EObjectType::MilitaryBackpack);

    DragItem(Cell<BackpackView>(0), Cell<InventoryView>(0));
    TakeOff();
    EXPECT_EQ(ItemsIn(Contexts::sharedInstance().container().equipmentEntity()->uid().Value).Count(), 0u);
}

TEST_F(BackpackPlayableTest, TryDrop_Backpack_IntoSelf_Test) {
    LoadAndPutOn();
    DragItem(EquipmentSlot(EObjectType::MilitaryBackpack), Cell<BackpackView>(0));
    EquipmentHasItem(EObjectType::MilitaryBackpack);
    EXPECT_EQ(Packed().size(), 0u);
}

TEST_F(BackpackPlayableTest, TryReplace_NonEmptyBackpack_WithAnother_Test) {
    LoadAndPutOn();
    PackApples();
    auto before = Packed();
    PutOn();
    EXPECT_EQ(Packed(), before);
}

} // namespace
