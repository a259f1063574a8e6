// What the player picks up in the world, and what he cuts down.

#include "scenarios/harness/item_play.h"

#include "items/object_settings.h"
#include "model/action.h"
#include "model/components/standard.h"
#include "model/container.h"
#include "model/container_item.h"
#include "places/location_settings.h"
#include "places/world_objects.h"
#include "services/purchases/revenue_targeting.h"
#include "ui/hud/hint.h"
#include "ui/hud/message_panels.h"
#include "ui/store/purchase_windows.h"
#include "world/location_parts.h"

namespace {

// --- things that lie about ---

class LootPlayableTest : public ItemPlayTest {
protected:
    void SubstituteResources() override {
        StartWith({});
        UseInventory(10, 5, 20);
    }
    /// Looks down at an apple.
    void GoToLoot() {
        Load("TestLocation");
        GameEntity& loot = *SceneServices().Resolve<IObjectService>().SpawnLoot(EObjectType::Apple, {0.5f, 1, 1});
        Pause(1); // it falls
        LookAt(loot.transform()->Position());
    }
    void Collect(int cell) {
        Interact();
        Pause(0.2f);
        AssertUiViewActive<DisplayLogView>();
        Pause(1);
        OpenInventory();
        InventoryHasItem(cell, EObjectType::Apple, 1);
        Close();
        Pause(1);
    }
    static size_t Lying() { return GameWorld().GetGroup(GameMatcher::Loot()).Count(); }

    /// Offers one more cell instead.
    HintView& CollectWithoutRoom(ERevenueTargetingType player) {
        UseTable<IDefaultItemsBase>("Loot/LootTest_DefaultItemsBase_InventoryFull");
        GoToLoot();
        SceneServices().Resolve<IRevenueTargetingHolder>().SetPlayerType(player);
        size_t lying = Lying();
        Interact();
        Pause(1);
        EXPECT_EQ(Lying(), lying);
        auto& hint = AssertUiViewActive<HintView>();
        EXPECT_EQ(hint.Canvas->Alpha(), 1);
        bool pays = player == ERevenueTargetingType::Paying;
        EXPECT_EQ(hint.ImageCoins->GetObject().ActiveSelf(), pays);
        EXPECT_EQ(hint.ImageVideo->GetObject().ActiveSelf(), !pays);
        return hint;
    }
    void AcceptHint() {
        Press("[HintView] Button - Accept");
        EXPECT_EQ(AssertUiViewActive<HintView>().Canvas->Alpha(), 0);
    }
    static int Capacity() { return Contexts::sharedInstance().container().inventoryEntity()->capacity(); }
};

TEST_F(LootPlayableTest, Collect_Loot) {
    GoToLoot();
    Picture("loot");
    Collect(0);
}

TEST_F(LootPlayableTest, Collect_Loot_ExpandInventory_Via_Hint_PayingUser) {
    HintView& hint = CollectWithoutRoom(ERevenueTargetingType::Paying);
    Picture("loot_hint");
    SetPlayerCoins(100);
    int price = std::stoi(hint.TextCoinPrice->Value());
    AcceptHint();
    EXPECT_EQ(Capacity(), 11);
    EXPECT_EQ(Coins(), 100 - price);
    Collect(10);
}

TEST_F(LootPlayableTest, Collect_Loot_ExpandInventory_Via_Hint_PayingUser_Not_Enough_Coins) {
    HintView& hint = CollectWithoutRoom(ERevenueTargetingType::Paying);
    int price = std::stoi(hint.TextCoinPrice->Value()), coins = Coins();
    AcceptHint();
    int bought = std::stoi(AssertUiViewActive<FrictionlessIapPurchaseView>().RewardAmount->Value());
    InteractWithFrictionlessIapView();
    Pause(3);
    EXPECT_EQ(Capacity(), 11);
    EXPECT_EQ(Coins(), coins + bought - price);
}

TEST_F(LootPlayableTest, Collect_Loot_ExpandInventory_Via_Hint_NonPayingUser) {
    CollectWithoutRoom(ERevenueTargetingType::NonPaying);
    AcceptHint();
    Pause(4);
    EXPECT_EQ(Capacity(), 11);
    Collect(10);
}

TEST_F(LootPlayableTest, Collect_Loot_Do_Not_Use_Hint) {
    HintView& hint = CollectWithoutRoom(ERevenueTargetingType::NonPaying);
    WaitUntil([&] { return hint.Canvas->Alpha() == 0; }, 6, "the hint goes");
    EXPECT_EQ(Capacity(), 10);
}

// --- trees: one blow gives one plank, and they are back a second later ---

class HarvestResourcePlayableTest : public ItemPlayTest {
protected:
    void SubstituteResources() override {
        StartWith({{EObjectType::Axe, 1}});
        ResourceSubstitute::AddSubstitute(Tables::FromJson<ILocationSettingsBase>(Json::Parse(R"({ "values": [
            { "title": "Trial", "locationType": "FishermanVillage", "freeLootCount": 0, "temperature": 16, "difficulty": 1, "locationResources": [["Tree", 1, 1, 1, [["Plank", 1]]]] }] })")));
    }
    void GoToTree() {
        Load("TestLocation");
        Vector3 place{0.3f, 0, 1.5f};
        GameEntity& tree = *SceneServices().Resolve<IObjectService>().SpawnLoot(EObjectType::Tree, place);
        tree.AddInitialPosition(place);
        tree.AddRespawnTime(1);
        tree.AddOwner(GameWorld().locationEntity()->uid());
        Contexts::sharedInstance().action().CreateEntity().AddRespawnResource(tree.uid());
        Pause(1);
    }
    void Harvest() {
        FakeTouchLeft(50);
        Interact();
        Pause(2.5f);
    }
    static int Count(EObjectType type) {
        int count = 0;
        for (ContainerItemEntity* item : ItemsIn(Inventory())) count += item->objectType() == type ? item->count() : 0;
        return count;
    }
};

TEST_F(HarvestResourcePlayableTest, Harvest_Test) {
    GoToTree();
    Picture("tree");
    Harvest();
    EXPECT_EQ(Count(EObjectType::Plank), 1);
    EXPECT_EQ(Count(EObjectType::Axe), 1);
}

TEST_F(HarvestResourcePlayableTest, Harvest_Tool_Break_Test) {
    GoToTree();
    for (ContainerItemEntity* item : ItemsIn(Inventory())) item->ReplaceDurability(1);
    Harvest();
    EXPECT_EQ(Count(EObjectType::Plank), 1);
    EXPECT_EQ(Count(EObjectType::Axe), 0);
}

TEST_F(HarvestResourcePlayableTest, Harvest_Get_Tool_For_Ad_Test) {
    CarryAtStart({});
    GoToTree();
    Harvest();
    EXPECT_EQ(ItemsIn(Inventory()).Count(), 0u);
    EXPECT_EQ(AssertUiViewActive<HintView>().Canvas->Alpha(), 1);
    Picture("tree_no_tool");
    Press("[HintView] Button - Accept");
    Pause(4);
    EXPECT_EQ(Count(EObjectType::Axe), 1);
    Harvest();
    EXPECT_EQ(Count(EObjectType::Plank), 1);
}

/// Nothing grows before the player's eyes.
TEST_F(HarvestResourcePlayableTest, Harvest_After_Respawn_Test) {
    GoToTree();
    Harvest();
    auto standing = GameWorld().GetGroup(GameMatcher::AllOf(GameMatcher::Resource()).NoneOf(GameMatcher::Invisible()));
    Pause(21); // it falls, lies, and is gone
    EXPECT_EQ(standing.Count(), 0u);
    SetPlayerPosition({0, 0, 7.5f}); // the tree is behind him
    Pause(3);
    EXPECT_EQ(standing.Count(), 1u);
    SetPlayerPosition({0, 0, 0});
    Pause(1);
    Harvest();
    EXPECT_EQ(Count(EObjectType::Plank), 2);
}

} // namespace
