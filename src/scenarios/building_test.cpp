// Crafting pieces of a home, and placing them.

#include "model/contexts.h"
#include "model/game.h"
#include "model/records/object_type.h"
#include "scenarios/harness/item_play.h"

#include "crafting/crafting_settings.h"
#include "items/object_settings.h"
#include "model/components/standard.h"
#include "model/container.h"
#include "model/container_item.h"
#include "model/records/blueprint_receipts.h"
#include "ui/building/placement_window.h"
#include "ui/crafting/missing_ingredients.h"
#include "ui/hud/interact_view.h"
#include "ui/items/player_panels.h"
#include "ui/store/purchase_windows.h"

namespace {

// Shared by the placements below. The window stays open after a piece is placed, so the same
// button serves for the next one.
constexpr auto Place = "[PlacementView] Button - Interact";

/// The recipes of stations, for crafting by hand.
class HandReceipts final : public Implements<IBlueprintReceiptsBase> {
public:
    // Turns each station recipe into a blueprint recipe in a list of its own, keeping the order.
    // Only the advertisement count, the income and the outcome are carried over.
    explicit HandReceipts(const IStationReceiptsBase& stations) {
        for (const StationReceipt& receipt : stations.Receipts())
            receipts_.push_back({receipt.watchAdToCountEquivalent, receipt.income, receipt.outcome});
    }
    const std::vector<BlueprintReceipt>& Receipts() const override { return receipts_; }

private:
    std::vector<BlueprintReceipt> receipts_;
};

// LoadWith comes first in every test here, since it sets both the things carried and the recipes.
// Make can then craft from them.
class GameplayBuildFurnitureTest : public ItemPlayTest {
protected:
    void LoadWith(std::vector<ItemVo> items, const std::string& receipts) {
        StartWith(std::move(items));
        auto table =
            Tables::Load<IStationReceiptsBase>(Game().engine.resources, "BaseGameLoop/BuildFurniture/" + receipts);
        // Replaces the hand recipes with those of the named table. This has to happen before the
        // location loads, so that the game starts with them.
        ResourceSubstitute::ReplaceSubstitute<IBlueprintReceiptsBase>(std::make_shared<HandReceipts>(*table));
        Load("TestLocation");
    }
    std::vector<ItemVo> Items(const std::string& name) {
        return Tables::Load<IDefaultItemsBase>(Game().engine.resources, "BaseGameLoop/BuildFurniture/" + name)->Items();
    }
    // Leaves the crafting window open. A second piece therefore needs only SelectRecipe and the
    // start button, as the weapon test does.
    void Make(EObjectType type) {
        OpenCraft();
        SelectRecipe(type);
        Press(Start);
    }
    // Lists the types of the items whose container is the equipment. The order is that of the
    // entity lookup, so it is compared only with lists of one item.
    static std::vector<EObjectType> Worn() {
        std::vector<EObjectType> types;
        auto& world = Contexts::sharedInstance();
        for (ContainerItemEntity* item :
             world.containerItem().GetEntitiesWithInContainer(world.container().equipmentEntity()->uid()))
            types.push_back(item->objectType());
        return types;
    }
};

/// A crafted floor goes to the inventory.
TEST_F(GameplayBuildFurnitureTest, BuildFurniture_Test) {
    LoadWith(Items("DefaultItemsBase"), "ReceiptsBase");
    Make(EObjectType::WoodenFloor);
    OpenEquipmentFromFastMenu();
    InventoryHasItem(0, EObjectType::Plank, 5);
    InventoryHasItem(1, EObjectType::WoodenFloor, 1);
}

/// A helmet that is crafted with a full inventory is put on.
TEST_F(GameplayBuildFurnitureTest, BuildArmor_Test) {
    LoadWith(Items("DefaultItemsBase_InventoryFull"), "ReceiptsBase");
    Make(EObjectType::FootballHelmet);
    OpenEquipmentFromFastMenu();
    EquipmentHasItem(EObjectType::FootballHelmet); // the inventory is full
}

/// The missing items cost 27 coins, or a video.
class LackingThingsTest : public GameplayBuildFurnitureTest {
protected:
    void MakeOfTooLittle() {
        // Two planks and one can of gasoline are too little for the floor, so the start button
        // brings up an offer and the piece is not made yet.
        LoadWith({{EObjectType::Plank, 2}, {EObjectType::Gasoline, 1}}, "LackingItemsReceiptsBase");
        // Fewer than the 27 coins asked. The way through coins therefore has to pass through the
        // purchase of more.
        SetPlayerCoins(10);
        Make(EObjectType::WoodenFloor);
        FrictionlessCraftView& offer = AssertUiViewActive<FrictionlessCraftView>();
        EXPECT_EQ(offer.LackingItems->Count(), 3);
        EXPECT_EQ(offer.TextCoinsCount->Plain(), "27");
    }
    void HasMade(int count) {
        AssertUiViewInactive<FrictionlessCraftView>();
        OpenEquipmentFromFastMenu();
        // The planks and the gasoline lay in the first two cells. Both must be empty, which shows
        // that the player's own material was used as well.
        for (int usedUp : {0, 1}) InventoryHasItem(usedUp, EObjectType::None, 0);
        InventoryHasItem(2, EObjectType::WoodenFloor, count); // behind the cells of the ingredients
    }
};

TEST_F(LackingThingsTest, BuildFurniture_Frictionless_Ad) {
    MakeOfTooLittle();
    Press(ForAd);
    Pause(5);
    // The video replaces the whole price, so the 10 coins stay untouched.
    EXPECT_EQ(Coins(), 10);
    // The video yields four floors, while paying with coins yields one.
    HasMade(4);
}

TEST_F(LackingThingsTest, BuildFurniture_Frictionless_Coins) {
    MakeOfTooLittle();
    Press(ForCoins);
    // The amounts are read from the windows before buying, so the test holds for any size of pack.
    // Packs of 20 and 50 coins, for example, would leave 10 + 70 - 27 = 53.
    int bought = std::stoi(AssertUiViewActive<FrictionlessIapPurchaseView>().RewardAmount->Value());
    InteractWithFrictionlessIapView();
    auto& more = AssertUiViewActive<IapPurchaseView>();
    bought += std::stoi(more.RewardAmount->Value());
    Click(*more.ButtonBuy);
    Pause(3);
    // The craft is paid from the new balance without another press, so the price is already gone
    // here.
    EXPECT_EQ(Coins(), 10 + bought - 27);
    HasMade(1);
}

/// A crafted weapon is equipped if the hands are free.
TEST_F(GameplayBuildFurnitureTest, BuildWeapon_And_Equip) {
    LoadWith({{EObjectType::Plank, 10}}, "ReceiptsBase");
    Make(EObjectType::DesertEagle);
    EXPECT_EQ(Worn(), std::vector{EObjectType::DesertEagle});
    // The crafting window is still open, so the second weapon is started without opening it again.
    SelectRecipe(EObjectType::DesertEagle);
    Press(Start);
    // The hands are taken now, so the second weapon must not replace the first or be worn beside
    // it. It goes to the bag, behind the planks in cell 0.
    EXPECT_EQ(Worn(), std::vector{EObjectType::DesertEagle});
    OpenEquipmentFromFastMenu();
    InventoryHasItem(1, EObjectType::DesertEagle, 1);
}

class GameplayPlacementItemPlayableTest : public ItemPlayTest {
protected:
    void SubstituteResources() override { StartWith({{EObjectType::WoodenFloor, 1}}); }
    // Counts the floors among everything that has been placed. The comparison adds 1 for a floor
    // and 0 for any other piece.
    static size_t Floors() {
        size_t count = 0;
        for (GameEntity* built : GameWorld().GetGroup(GameMatcher::Place()))
            count += built->objectType() == EObjectType::WoodenFloor;
        return count;
    }
};

/// Places pieces from the inventory, one after another.
TEST_F(GameplayPlacementItemPlayableTest, PlacementItem_Test) {
    Load("TestLocation");
    // Built directly, without using up the floor in the inventory. It is the first of the floors
    // counted below, and the occupied place for the later attempt.
    HasBuilt(EObjectType::WoodenFloor, {0, 0, 0});
    SetPlayerCoins(100);
    OpenInventory();
    PressInventoryItem(EObjectType::WoodenFloor);
    Press("[InventoryView] Button - Placement");
    AssertUiViewActive<PlacementView>();
    AssertUiViewInactive<InventoryView>();
    LookAt({0, 0, 2});
    Picture("placement");
    Press(Place);
    EXPECT_EQ(Floors(), 2u);

    AssertUiViewActive<PlacementView>(); // stays open for the next piece
    auto& next = AssertUiViewActive<FastBuildingView>();
    // The only floor carried has just been placed, so the window now shows what the next one
    // costs, in two kinds of material.
    EXPECT_EQ(next.costCollection->Count(), 2);
    Picture("placement_next");
    LookAt({0, 0, 0}); // a floor is already there
    Press(Place);
    // The occupied place must be refused before the offer to buy material appears. Otherwise the
    // player could pay for a floor that cannot stand there.
    AssertUiViewInactive<FrictionlessCraftView>();
    LookAt({2, 0, 0});
    Press(Place);
    Press(ForCoins); // buys the material for another floor
    EXPECT_EQ(Floors(), 3u);
    // Checks only that something was paid, so a change of price does not break the test.
    EXPECT_LT(Coins(), 100);
    Press("[PlacementView] Button - Cancel");
    // After the cancel, the list of pieces must also open from the button on the main screen,
    // without an item chosen in the inventory.
    Click(*AssertUiViewActive<InteractView>().buttonFastBuilding);
    AssertUiViewActive<FastBuildingView>();
    Picture("fast_building");
}

} // namespace
