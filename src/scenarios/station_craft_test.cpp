// Crafting at a workbench, which takes time or survival points.

#include "crafting/station_view.h"
#include "model/contexts.h"
#include "model/records/object_type.h"
#include "scenarios/harness/station_play.h"

#include "crafting/craft_services.h"
#include "engine/signals/signal_bus.h"
#include "engine/signals/windows.h"
#include "items/transaction_service.h"
#include "model/attribute.h"
#include "model/components/items.h"
#include "model/components/standard.h"
#include "model/container_item.h"
#include "model/craft_station.h"
#include "model/craft_station_action.h"
#include "model/game.h"
#include "ui/crafting/missing_ingredients.h"
#include "ui/crafting/station_views.h"
#include "ui/items/player_panels.h"
#include "ui/player/points_exchange.h"

#include <gmock/gmock.h>

// Plays crafting from the first ingredient to the finished item, mostly through the station's
// windows. A workbench test hands the ingredients over before the scene loads, starts the runs,
// waits or pays, takes the result and looks for it in the inventory. Ingredients, counts and
// prices are read from the recipe table that the game is given, so the expectations follow that
// table. The garden bed test works differently: it calls the craft services directly and checks
// which parts of the bed are visible.
struct InboxWindow;

namespace {

class CraftStationPlayableTest : public StationPlayTest {
protected:
    // The outcome that Receipt searches for and StartCraft selects. The test table must have a
    // BasicWorkbench recipe for it.
    static constexpr auto Made = EObjectType::Apple;

    void SubstituteResources() override {
        StartWith({});
        receipts_ = UseTable<IStationReceiptsBase>("Station/Test_StationCraft_ReceiptsBase");
    }
    const StationReceipt& Receipt() {
        // Both the station and the outcome are compared, since another kind of station may make
        // the same item.
        for (const StationReceipt& receipt : receipts_->Receipts())
            if (receipt.stationType == EStationType::BasicWorkbench && receipt.outcome.Type == Made) return receipt;
        Fail("There is no such recipe");
    }
    /// Starts with the ingredients for so many runs of the recipe.
    void LoadWithIngredients(int runs, std::vector<ItemVo> more = {}) {
        std::vector<ItemVo> items = Times(Receipt().income, runs);
        items.insert(items.end(), more.begin(), more.end());
        // Done before Load, so the items are already carried when the scene starts.
        CarryAtStart(std::move(items));
        Load("TestLocation");
    }

    // Looked up again on each call, so each use also checks that the page is open.
    StationCraftStartView& Page() { return AssertUiViewActive<StationCraftStartView>(); }
    static bool IsShown(const Component& part) { return part.GetObject().ActiveInHierarchy(); }
    void ClickShown(Button& button) {
        EXPECT_TRUE(IsShown(button));
        Click(button);
    }
    void StartCraft(int runs = 1) {
        OpenWorkbench();
        SelectStationRecipe(Made);
        // The first pass only checks that the slider stands at 1. Each further pass presses plus
        // once, so three runs take two presses.
        for (int amount = 1; amount <= runs; amount++) {
            if (amount > 1) Click(*Page().ButtonCraftPlus);
            EXPECT_EQ(Page().SliderCraftAmount->Value(), static_cast<float>(amount));
        }
        EXPECT_TRUE(Page().ButtonStart->IsAvailable());
        Picture(Format("station_craft_{0}", runs));
        ClickShown(Page().ButtonStart->GetButton());
    }
    /// Expects these prices, given in coins; the buttons show survival points.
    void AssertSpeedUp(int one, int all) {
        int perCoin = SceneServices().Resolve<ITransactionBase>().SurvivalPointsPerCoins();
        // With a single run both prices are equal, and the button for one item must be hidden,
        // because the one for all would do the same. It appears only when one < all.
        EXPECT_EQ(IsShown(*Page().ButtonSpeedUpOne), one < all);
        EXPECT_TRUE(IsShown(*Page().ButtonSpeedUpAll));
        // The label is compared even when its button is hidden, so its text must be right in that
        // case too.
        EXPECT_EQ(Page().TextSurvivalPointsSpeedUpOne->Plain(), Format("{0}", one * perCoin));
        EXPECT_EQ(Page().TextSurvivalPointsSpeedUpAll->Plain(), Format("{0}", all * perCoin));
    }
    void TakeWhenDone() {
        // Waits at most 30 seconds. After a paid speed-up the station is already completed, so
        // this ends at once.
        WaitUntil([] { return GetStation().isCompleted(); }, 30, "Completed");
        Pause(1);
        Picture("station_done");
        ClickShown(*Page().ButtonTake);
    }

private:
    std::shared_ptr<IStationReceiptsBase> receipts_;
};

TEST_F(CraftStationPlayableTest, StationCraft_Success) {
    LoadWithIngredients(1);
    StartCraft();
    AssertSpeedUp(Receipt().skipTimePrice, Receipt().skipTimePrice);
    EXPECT_FALSE(AssertUiViewActive<StationMenuChangeView>().OpenUpgrade->button->Interactable()); // busy
    // While the station is busy, choosing another recipe must not change the page: it still shows
    // the item in progress.
    SelectStationRecipe(EObjectType::BottleOfWater);
    EXPECT_EQ(Page().Outcome.Type, Made);
    TakeWhenDone();
    InventoryHasItem(0, Made, Receipt().outcome.Count);
    EXPECT_TRUE(Page().CraftAmount->ActiveInHierarchy()); // ready for the next run
}

/// The start button is replaced by one that spends survival points.
TEST_F(CraftStationPlayableTest, ADoubleTapOnStartSpendsNoPoints) {
    LoadWithIngredients(1);
    auto& player = *Contexts::sharedInstance().attribute().playerEntity();
    // Enough points for a stray second tap to be able to pay. Without them, such a tap would spend
    // nothing and the test would pass for the wrong reason.
    player.ReplaceSurvivalPoints(1000);
    OpenWorkbench();
    SelectStationRecipe(Made);
    PressTwice("[StationCraftStartView] - ButtonStart");
    Pause(0.5f);
    EXPECT_TRUE(IsShown(*Page().ButtonSpeedUpAll));
    int before = player.survivalPoints();
    EXPECT_GE(before, 1000);
    // A deliberate press does spend points, which shows that the button was working when the
    // double tap left the balance alone.
    Press(*Page().ButtonSpeedUpAll);
    Pause(0.5f);
    EXPECT_LT(player.survivalPoints(), before);
}

TEST_F(CraftStationPlayableTest, ThePageIsUnchangedAfterAnotherWindowCloses) {
    LoadWithIngredients(1);
    OpenWorkbench();
    SelectStationRecipe(Made);
    SignalBus& bus = SceneServices().Resolve<SignalBus>();
    // The window type is only declared above. It serves as a template argument, so its definition
    // is not needed.
    OpenWindow<InboxWindow>(bus, EWindowLayer::Local);
    AssertUiViewInactive<StationCraftStartView>();
    CloseWindow<InboxWindow>(bus, EWindowLayer::Local);
    // The selection must survive: the page comes back with the same recipe, its first ingredient
    // and the station's title, and can start without selecting again.
    EXPECT_EQ(Page().Outcome.Type, Made);
    EXPECT_EQ((*Page().CraftResourcesCollection->begin())->resourceItemView->ObjectType, Receipt().income[0].Type);
    EXPECT_THAT(AssertUiViewActive<StationMenuChangeView>().TextTitle->Value(), testing::StartsWith("LVL 1"));
    ClickShown(Page().ButtonStart->GetButton());
    TakeWhenDone();
    InventoryHasItem(0, Made, Receipt().outcome.Count);
}

TEST_F(CraftStationPlayableTest, StationCraft_FromBackpack_Success) {
    LoadWithIngredients(1, {{EObjectType::MilitaryBackpack, 1}});
    OpenInventory();
    // The first ingredient now lies in the backpack only, so the craft succeeds only if the
    // workbench also takes items from there.
    MoveToBackpack(Receipt().income[0].Type);
    Close();
    Pause(1);
    StartCraft();
    TakeWhenDone();
    InventoryHasItem(0, Made, Receipt().outcome.Count);
}

TEST_F(CraftStationPlayableTest, StationCraft_ToBackpack_Success) {
    LoadWithIngredients(1, {{EObjectType::MilitaryBackpack, 1}});
    OpenInventory();
    EObjectType ingredient = Receipt().income[0].Type;
    MoveToBackpack(ingredient);
    // Ten stacks of 20, 200 ore in all, fill the inventory so that the product has to go into the
    // backpack. The ingredient was moved out first, so using it up frees no place outside.
    for (int stack = 0; stack < 10; stack++) GiveItem(EObjectType::IronOre, 20);
    Close();
    Pause(1);
    StartCraft();
    TakeWhenDone();
    bool packed = false;
    for (auto* cell : *AssertUiViewActive<BackpackView>().linkableContainerItems) packed |= cell->ObjectType() == Made;
    EXPECT_TRUE(packed);
}

/// The player buys coins, and with them the missing ingredients.
TEST_F(CraftStationPlayableTest, StationCraft_NoIncome_Frictionless) {
    Load("TestLocation");
    SetPlayerCoins(0);
    // Start must be available although no ingredients are carried; pressing it leads to the offer
    // of the missing ones.
    StartCraft();
    Click(*AssertUiViewActive<FrictionlessCraftView>().ButtonAddResourcesForCoins);
    InteractWithFrictionlessIapView();
    CloseIapView();
    TakeWhenDone();
    InventoryHasItem(0, Made, Receipt().outcome.Count);
}

/// The player buys coins, and with them the survival points that finish all items.
TEST_F(CraftStationPlayableTest, StationCraft_SpeedUp_All_ConvertCoinsToSurvivalPoints_BuyCoins) {
    LoadWithIngredients(8);
    SetPlayerCoins(0);
    StartCraft(8);
    CraftStationEntity& station = GetStation();
    EXPECT_TRUE(station.isInProcessing() && station.hasCountdown() && !station.isCompleted());
    // The outcome slot already holds the full amount while the station is still working, here
    // eight times the count of one run.
    EXPECT_EQ(Contexts::sharedInstance().containerItem().GetEntityWithUid(station.outcomeSlot().SlotUid)->count(),
              8 * Receipt().outcome.Count);
    AssertSpeedUp(station.coinsPerOne(), station.coins());
    ClickShown(*Page().ButtonSpeedUpAll);
    Click(*AssertUiViewActive<CoinsToSurvivalPointsConvertView>().buttonConvert);
    InteractWithFrictionlessIapView();
    CloseIapView();
    // Paying ends the processing at once: the countdown is gone and the result is ready to take.
    EXPECT_TRUE(!station.isInProcessing() && !station.hasCountdown() && station.isCompleted());
    TakeWhenDone();
    InventoryHasItem(0, Made, 8 * Receipt().outcome.Count);
}

/// Several items can be crafted in one go.
TEST_F(CraftStationPlayableTest, StationCraft_SliderMany) {
    LoadWithIngredients(3);
    StartCraft(3);
    // The price for one comes from the recipe, while the price for all is read from the station,
    // which holds the sum for the runs still open.
    AssertSpeedUp(Receipt().skipTimePrice, GetStation().coins());
    Picture("station_busy");
    TakeWhenDone();
    InventoryHasItem(0, Made, 3 * Receipt().outcome.Count);
}

TEST_F(CraftStationPlayableTest, StationCraft_SpeedUp_Single_WithSurvivalPoints) {
    LoadWithIngredients(2);
    SetPlayerSurvivalPoints(500);
    StartCraft(2);
    CraftStationEntity& station = GetStation();
    EXPECT_TRUE(station.isInProcessing() && station.hasCountdown() && !station.isCompleted());
    EXPECT_EQ(station.coinsPerOne(), Receipt().skipTimePrice);
    AssertSpeedUp(station.coinsPerOne(), station.coins());

    // Saved before the click, because the station's total falls when one item is finished.
    int price = station.coinsPerOne(), all = station.coins();
    ClickShown(*Page().ButtonSpeedUpOne);
    EXPECT_LT(Contexts::sharedInstance().attribute().playerEntity()->survivalPoints(), 500);
    // One of the two runs is done, so the station goes on working and its total has dropped by
    // exactly the price of one.
    EXPECT_TRUE(station.isInProcessing());
    EXPECT_EQ(station.coins(), all - price);
    AssertSpeedUp(station.coinsPerOne(), station.coins());
    ClickShown(*Page().ButtonSpeedUpAll);
    EXPECT_TRUE(!station.isInProcessing() && !station.hasCountdown() && station.isCompleted());
    TakeWhenDone();
    InventoryHasItem(0, Made, 2 * Receipt().outcome.Count);
}

class GardenBedScenario : public PlayTest {
protected:
    void SubstituteResources() override { StartAfresh(); }
};

TEST_F(GardenBedScenario, AGardenBedShowsWhatGrowsAndWhetherItIsRipe) {
    Load("Home");
    const SceneObject& bed = *InScenes().FindObject("Garden bed", false);
    Uid uid = bed.Get<StationView>()->LinkedEntity()->uid();
    // The point is given in the bed's own coordinates, 1.4 m from its centre, so it stays in front
    // of the bed however the bed is placed or turned.
    SetPlayerPosition(bed.GetTransform().TransformPoint({0, 0.1f, -1.4f}));
    LookAt(bed.GetTransform().Position());
    auto expectShown = [&](bool sprouts, bool crop, EObjectType kind) {
        // The bed's parts follow the station's state with a delay, so each check waits first.
        Pause(0.2f);
        EXPECT_EQ(bed.Find("Sprouts")->ActiveSelf(), sprouts) << NameOf(kind);
        EXPECT_EQ(bed.Find("Crop")->ActiveSelf(), crop) << NameOf(kind);
    };
    // All garden bed recipes use the same bed in turn, each passing through empty, sprouting and
    // ripe. The crop must be taken at the end of a pass, or the next one would not begin with an
    // empty bed.
    for (auto& receipt : SceneServices().Resolve<IStationReceiptsBase>().Receipts()) {
        if (receipt.stationType != EStationType::GardenBed) continue;
        EObjectType kind = receipt.outcome.Type;
        expectShown(false, false, kind);
        SceneServices().Resolve<IStationCraftService>().FrictionlessCraft(uid, kind, {}, 0, 1);
        expectShown(true, false, kind);
        SceneServices().Resolve<IStationCraftSpeedUpService>().SpeedUpAllItems(uid, {});
        expectShown(false, true, kind);
        auto shown = bed.GetAllInChildren<ProductModel>();
        // Exactly one model may be shown, so a crop left over from an earlier recipe is noticed
        // too. The size is compared first, so front() is not called on an empty list.
        EXPECT_TRUE(shown.size() == 1 && shown.front()->of == kind) << NameOf(kind);
        Picture("bed_" + std::string(NameOf(kind)));
        // Taking is only requested here, by a new action entity. The pause in the next
        // expectShown, or the one after the loop, gives the game time to carry it out.
        Contexts::sharedInstance().craftStationAction().CreateEntity().AddTakeCraftedItem(uid);
    }
    Pause(0.2f);
    SceneServices().Resolve<IStationCraftService>().FrictionlessCraft(uid, EObjectType::Lettuce, {}, 0, 2);
    // Opens the bed's window, because the player still stands at the bed and looks at it. Nothing
    // was sped up this time, so the page must say that the plant is growing.
    Interact();
    Pause(0.5f);
    Picture("bed_window");
    EXPECT_EQ(AssertUiViewActive<StationCraftStartView>().Notification->textNotification->Value(), "Growing");
}

} // namespace
