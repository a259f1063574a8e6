// Purchases reach the player: from the store, from offers, and after a crash.

#include "engine/signals/windows.h"
#include "items/container_settings.h"
#include "model/attribute.h"
#include "model/container.h"
#include "model/container_item.h"
#include "model/contexts.h"
#include "model/game.h"
#include "model/records/object_type.h"
#include "model/signal.h"
#include "model/signals/progress.h"
#include "model/signals/prompts.h"
#include "model/tables/tables.h"
#include "scenarios/harness/doubles.h"
#include "scenarios/harness/journey.h"
#include "services/purchases/purchases.h"
#include "ui/hud/inbox.h"
#include "ui/popups/pay_for_action.h"
#include "ui/popups/popups.h"
#include "ui/store/offer_windows.h"
#include "ui/store/purchase_status.h"
#include "ui/store/purchase_windows.h"
#include "ui/store/store_window.h"

namespace {

// Buys products through the windows of the game and compares coins, inbox and messages with what
// the purchase should bring. StoreScenario holds the shared steps, and the fixtures built on it
// differ in their tables: one brings its own short list of products, others keep the shipped ones.
// Tests steer the store through Game().platform.store, which sets a failure or a delay and lists
// the confirmed purchases. Coins are mostly read before a purchase, because the expected amounts
// are differences. The last test kills and restarts the program to see that a repeated delivery
// counts once.
class StoreScenario : public JourneyTest {
protected:
    static Contexts& World() { return Contexts::sharedInstance(); }
    // Fits purchases that the store answers soon and without a question. The indicator must be
    // seen first, or its absence afterwards would prove nothing; the last pause leaves time for
    // the delivery before a test reads coins or inbox.
    void Purchase(EProductName product) {
        PressBuy(product);
        ObjectActive("[IapPurchaseStatusView] IndicatorLoad");
        Pause(2);
        ObjectInactive("[IapPurchaseStatusView] IndicatorLoad");
        Pause(2);
    }
    /// Returns the contents, such as "Apple 10, Wood 10".
    std::string Inbox() {
        std::string all;
        for (auto* row : *AssertUiViewActive<InboxView>().InboxItemCollection) {
            if (!all.empty()) all += ", ";
            all += NameOf(row->ObjectType) + " " + row->TextCount->Value();
        }
        return all;
    }
};

class InAppPurchaseStorePlayableTest : public StoreScenario {
protected:
    // The amounts that the tests expect come from this table and not from the names of the
    // products: Coins_50 gives 100 coins here. The pack has seven rows of 10 each, and the inbox
    // lists them in the same order.
    void SubstituteResources() override {
        StartAfresh();
        ResourceSubstitute::AddSubstitute(
            Tables::FromJson<IInAppDatabase>(Json::Parse(R"({ "table": "GoogleInAppDatabase", "products": [
            ["Coins_50", "Coins_50", "", "Consumable", "Money", 0, 0, false, [["Coins", "None", 100]]],
            ["Weapon_box_simple", "Weapon_box_simple", "", "Consumable", "Money", 0, 0, false, [
                ["Object", "Apple", 10], ["Object", "Wood", 10], ["Object", "BottleOfWater", 10], ["Object", "Berries", 10],
                ["Object", "MechanicalParts", 10], ["Object", "RubberParts", 10], ["Object", "Bolts", 10]]]] })")));
        // Two stacks of water occupy cells from the start, so the free room has to be computed and
        // is not the whole capacity.
        ResourceSubstitute::AddSubstitute<IDefaultItemsBase>(std::make_shared<Mock::DefaultItemBase>(
            std::vector<ItemVo>{{EObjectType::BottleOfWater, 10}, {EObjectType::BottleOfWater, 10}}));
    }
};

TEST_F(InAppPurchaseStorePlayableTest, Purchase_Store_Coins_Success) {
    Load("TestLocation");
    int before = Coins();
    OpenStore();
    Purchase(EProductName::Coins_50);
    EXPECT_EQ(Coins(), before + 100);
    AssertUiViewActive<StoreView>();
}

TEST_F(InAppPurchaseStorePlayableTest, Purchase_Store_Pack_Success) {
    Load("TestLocation");
    OpenStore();
    Purchase(EProductName::Weapon_box_simple);
    Click(*AssertUiViewActive<StoreView>().ButtonInbox);
    EXPECT_EQ(Inbox(), "Apple 10, Wood 10, BottleOfWater 10, Berries 10, MechanicalParts 10, RubberParts 10, Bolts 10");
}

TEST_F(InAppPurchaseStorePlayableTest, Purchase_Store_TakeUntilFull_ExpandInventory) {
    Load("TestLocation");
    OpenStore();
    Purchase(EProductName::Weapon_box_simple);
    // One pack brings seven kinds of items. The test needs more stacks than there are free cells,
    // so that one is still waiting when the bag is full.
    Purchase(EProductName::Weapon_box_simple);
    Click(*AssertUiViewActive<StoreView>().ButtonInbox);

    ContainerEntity& inventory = *World().container().inventoryEntity();
    // Counts stacks, not pieces, since a stack takes one cell whatever its count. That makes the
    // number comparable with the capacity.
    auto carried = [&] {
        return static_cast<int>(World().containerItem().GetEntitiesWithInContainer(inventory.uid()).Count());
    };
    auto& waiting = *AssertUiViewActive<InboxView>().InboxItemCollection;
    int capacity = inventory.capacity();
    // The room is computed once, before the first click. Taken rows leave the collection, so index
    // 0 is the next waiting stack each time.
    for (int room = capacity - carried(); room > 0; room--) Click(*waiting[0].ButtonTake);
    // Has to be read before the slot is bought, because the stack then moves into the bag and its
    // row is gone.
    EObjectType next = waiting[0].ObjectType;
    Click(*waiting[0].ButtonTake);
    EXPECT_EQ(carried(), capacity) << "an item went into a full bag";

    Click(*AssertUiViewActive<VideoAdOrCoinsView>().CoinsButton);
    // The stack that was refused goes in with the new slot, without another click on its button.
    // The variable still holds the old capacity.
    EXPECT_EQ(carried(), capacity + 1);
    Click(*AssertUiViewActive<InboxView>().ButtonClose);
    Click(*AssertUiViewActive<StoreView>().ButtonClose);
    OpenInventory();
    // Cells count from 0, so the old capacity is the index of the added cell: with 10 cells
    // before, the new one is number 10.
    InventoryHasItem(capacity, next, 10);
}

/// Uses the products of the shipped game.
class ShopScenario : public StoreScenario {
protected:
    // Tests that need the real start offers remove the mock again, and do so before they load the
    // scene.
    void SubstituteResources() override {
        KeepStateInMemory();
        ResourceSubstitute::AddSubstitute<IPlayerPrefsManager>(std::make_shared<InMemoryPlayerPrefsManager>());
        ResourceSubstitute::AddSubstitute<IStartOffersService>(std::make_shared<Mock::StartOffersService>());
        DisableAppReview();
        MakeTutorialCompleted();
    }
};

TEST_F(ShopScenario, TheSelectedTabFollowsTheScrollPosition) {
    Load("TestLocation");
    OpenStore();
    Picture("store");
    auto& store = AssertUiViewActive<StoreView>();
    // The selected tab is the one whose label is fully opaque. If there is none, the empty text
    // fails the comparison.
    auto selected = [&] {
        for (auto* tab : *store.categoryCollection)
            if (tab->categoryName->Color().a == 1) return tab->categoryName->Value();
        return std::string();
    };
    EXPECT_EQ(selected(), "BEST");
    Click(*(*store.categoryCollection)[1].categoryButton);
    EXPECT_EQ(selected(), "MONEY");
    Picture("store_money");
    store.storeScrollAdapter->Position(1); // scrolls to the end
    EXPECT_EQ(selected(), "EQUIPMENT");
    Picture("store_equipment");
    store.storeScrollAdapter->Position(0);
    EXPECT_EQ(selected(), "BEST");
}

TEST_F(ShopScenario, FailuresAreShownUnlessThePlayerCancelled) {
    Load("TestLocation");
    OpenStore();
    int before = Coins();
    // The view itself counts as active even when no purchase runs, so whether the player sees the
    // window is read from its Root.
    auto& panel = AssertUiViewActive<IapPurchaseStatusView>();
    struct {
        EStorePurchaseFailure failure;
        bool isTold;
    } cases[] = {{EStorePurchaseFailure::Unknown, true}, {EStorePurchaseFailure::UserCancelled, false}};
    for (auto [failure, isTold] : cases) {
        Game().platform.store.purchaseFailure = failure;
        PressBuy(EProductName::Coins_250);
        // Short enough that the store has not answered yet, so both cases still show the purchase
        // in process.
        Pause(0.5f);
        EXPECT_EQ(panel.IapStatus->Value(), "Status: in process");
        if (isTold) Picture("purchase_under_way");
        Pause(2);
        EXPECT_EQ(panel.Root->ActiveSelf(), isTold);
        if (!isTold) continue;
        EXPECT_EQ(panel.ErrorCode->Value(), "ErrorCode: Unknown");
        Picture("purchase_failed");
        // The window of a failure stays until it is closed. Without this click, the cancelled
        // purchase would start with the window already open.
        Click(*panel.CloseButton);
        EXPECT_FALSE(panel.Root->ActiveSelf());
    }
    EXPECT_EQ(Coins(), before);
}

TEST_F(ShopScenario, ThePlayerHasToConfirmAPurchase) {
    Load("TestLocation");
    Game().LetStoreAsk();
    OpenStore();
    int before = Coins();
    // The refusal comes first. The second question again speaks of 12 vouchers, which shows that
    // refusing costs nothing.
    for (bool buys : {false, true}) {
        PressBuy(EProductName::Coins_375);
        Pause(12); // the player takes 12 s to decide
        auto& question = AssertUiViewActive<ConfirmationView>(true);
        EXPECT_EQ(question.Message->Value(), "Buy 375 coins and 120 fuel for 5\u00a0vouchers?\n\n"
                                             "You have 12\u00a0vouchers. No more will come.");
        Picture("purchase_asked");
        EXPECT_EQ(Coins(), before);
        Press(buys ? "[ConfirmationView] Button - Confirm" : "[ConfirmationView] - CloseButton");
        EXPECT_EQ(Coins(), before + (buys ? 375 : 0));
        EXPECT_FALSE(AssertUiViewActive<IapPurchaseStatusView>().Root->ActiveSelf())
            << "the window of the purchase is still open";
    }
    // The one confirmed purchase took 5 of the 12 vouchers.
    EXPECT_EQ(AssertUiViewActive<StoreView>().TextNotice->Value(), "You have 7\u00a0vouchers. No more will come.");

    PressBuy(EProductName::Coins_750);
    Pause(2.5f);
    // The price of 8 is more than the 7 vouchers left, so the question has an additional line. It
    // can be confirmed all the same, and then ends as a declined payment without coins.
    EXPECT_EQ(
        AssertUiViewActive<ConfirmationView>(true).Message->Value(),
        "Buy 750 coins for 8\u00a0vouchers?\n\nYou have 7\u00a0vouchers. No more will come.\nThat is not enough.");
    Picture("purchase_too_dear");
    Press("[ConfirmationView] Button - Confirm");
    EXPECT_EQ(AssertUiViewActive<IapPurchaseStatusView>().ErrorCode->Value(), "ErrorCode: PaymentDeclined");
    EXPECT_EQ(Coins(), before + 375);
}

/// The menu must not show a question of the match.
TEST_F(ShopScenario, AQuestionOfTheStoreDisappearsWithTheMatch) {
    GoOn();
    Game().LetStoreAsk();
    OpenStore();
    PressBuy(EProductName::Coins_250);
    Pause(2.5f);
    AssertUiViewActive<ConfirmationView>(true);
    std::string ends;
    // Subscribes at the bus of the project and not of the scene, because the signals are expected
    // after the match has been left.
    auto news = Game().Project().Resolve<SignalBus>().Subscribe<SignalInAppPurchase>(
        [&](const SignalInAppPurchase& signal) { ends += NameOf(signal.State) + " "; });
    BackToMenu();
    // The whole text is compared, so a second report of the same failure would be noticed too.
    EXPECT_EQ(ends, "Fail ") << "the failed purchase is not reported";
    AssertUiViewInactive<ConfirmationView>();
    GoOn();
    int before = Coins();
    OpenStore();
    PressBuy(EProductName::Coins_250);
    Pause(2.5f);
    Press("[ConfirmationView] Button - Confirm");
    EXPECT_EQ(Coins(), before + 250) << "the store cannot ask again";

    // Longer than the stay in the match, so that this time the answer comes when the player is
    // already in the menu.
    Game().platform.store.seconds = 20;
    PressBuy(EProductName::Coins_250);
    Pause(11);
    Press("[PurchaseStatus] - GoOn");
    Press("[StoreView] - ButtonClose");
    Press("[InteractView] - ButtonInGameMenu");
    Press("[InGameMenuView] - ButtonToMenu");
    WaitUntil([&] { return InScenes().FindObject("[Menu] - Survival"); }, 5, "the menu");
    // The purchase that succeeded in between was also noted, so the text has to be emptied before
    // the late answer arrives.
    ends.clear();
    // After the pause of 11 s, about 9 of the store's 20 s are left, less the time of the presses.
    WaitUntil([&] { return ends == "Fail "; }, 10, "the store's answer");
    AssertUiViewInactive<ConfirmationView>(); // the store has not asked yet
}

/// The player can go on playing, and a late delivery still arrives.
TEST_F(ShopScenario, ThePlayerCanPlayOnWhileTheStoreIsSlow) {
    Load("TestLocation");
    OpenStore();
    int before = Coins();
    Game().platform.store.seconds = 30;
    PressBuy(EProductName::Coins_250);
    Pause(9);
    // The button is still hidden after 9 s and there after 11 s, so a purchase of normal length
    // never shows it.
    ObjectInactive("[PurchaseStatus] - GoOn");
    Pause(2);
    Picture("purchase_late");
    Press("[PurchaseStatus] - GoOn");
    EXPECT_FALSE(AssertUiViewActive<IapPurchaseStatusView>().Root->ActiveSelf());
    Press("[StoreView] - ButtonClose");
    Press("[InteractView] - ButtonInGameMenu"); // the player can leave the store
    // About 19 of the 30 s are left at this point. The coins must arrive although the window of
    // the purchase and the store are closed.
    WaitUntil([&] { return Coins() > before; }, 30, "coins");
}

TEST_F(ShopScenario, APlayerShortOfCoinsIsOfferedSome) {
    Load("TestLocation");
    int before = Coins(), paid = 0;
    // Asks for 60 coins, but the smallest sufficient product has 250. The callback gets the amount
    // bought, not the amount that was missing.
    World().signal().CreateEntity().AddSignalFrictionPurchase(
        {.rewardType = ERewardType::Coins, .amount = 60}, [&](int amount) { paid += amount; }, EIapSourceType::Travel);
    Pause(0.5f);
    auto& offer = AssertUiViewActive<FrictionlessIapPurchaseView>();
    EXPECT_EQ(offer.RewardAmount->Value(), "250") << "the offer is not the smallest that is enough";
    Picture("coins_for_money");

    Game().platform.store.purchaseFailure = EStorePurchaseFailure::UserCancelled;
    Click(*offer.ButtonBuy);
    Pause(2);
    EXPECT_TRUE(offer.Root->ActiveSelf()) << "the offer is gone after the player has cancelled";
    // Without the reset, the next click would be answered as cancelled again.
    Game().platform.store.purchaseFailure.reset();
    Click(*offer.ButtonBuy);
    Pause(2);
    // The callback adds up, so 250 also shows that the cancelled attempt did not call it.
    EXPECT_EQ(paid, 250);
    EXPECT_EQ(Coins(), before + 250);

    // A successful purchase leads to a second offer in another view, which brings 250 more coins
    // and has no offer after it.
    WaitUntil([&] { return !offer.IsShow(); }, 2, "the next offer in place of the first");
    auto& more = AssertUiViewActive<IapPurchaseView>();
    Click(*more.ButtonBuy);
    Pause(2);
    EXPECT_EQ(Coins(), before + 500);
    EXPECT_FALSE(more.IsShow());
    ObjectActive("[InteractView] - ButtonStore");

    // An offer that was opened twice, with another window in between, must close completely.
    for (const char* next : {"Inbox", ""}) {
        World().signal().CreateEntity().AddSignalFrictionPurchase({.rewardType = ERewardType::Coins, .amount = 60}, {},
                                                                  EIapSourceType::Travel);
        Pause(0.5f);
        if (*next) OpenWindow(SceneServices().Resolve<SignalBus>(), next, EWindowLayer::Local);
        Pause(0.5f);
    }
    Click(*offer.ButtonBuy);
    Pause(2);
    // The number of windows left is not checked, only that the offer is gone after four presses.
    for (int tries = 0; tries < 4; tries++) {
        PressEscape();
        Pause(0.5f);
    }
    EXPECT_FALSE(offer.IsShow());
}

TEST_F(ShopScenario, APlayerWhoDeclinesOffersCanGetItemsForAVideo) {
    AdsEndAs("Loaded");
    // Both changes have to come before Load. The table names one start offer, one special offer
    // and one parcel for a video, so the contents of the inbox are known at the end.
    ResourceSubstitute::RemoveSubstitute<IStartOffersService>();
    ResourceSubstitute::AddSubstitute(Tables::FromJson<IStartOffersBase>(
        Json::Parse(R"({ "startOfferProductIds": ["Weapon_box_simple"], "specialOfferProductId": "Weapon_box_advance",
            "videoOffers": [[[["Object", "CannedFood", 2], ["Object", "BottleOfWater", 2], ["Object", "Bandages", 2]]]] })")));
    Load("TestLocation"); // a later match, as the player did not visit the store in the first match
    Pause(0.5f);
    OpenStore();
    Pause(0.5f);
    AssertUiViewInactive<IapPurchaseResourcesView>(); // not while the player looks at the store
    Press("[StoreView] - ButtonClose");
    auto& parcel = AssertUiViewActive<IapPurchaseResourcesView>();
    Pause(0.5f);
    Picture("parcel_for_money");
    // The start offer and the special offer appear in the same view, so at most two have to be
    // declined before the video is offered. The loop ends early if the view is already gone.
    for (int offer = 0; offer < 2 && parcel.IsShow(); offer++) Click(*parcel.CloseButton);
    auto& offer = AssertUiViewActive<ResourcesForVideoView>();
    Picture("parcel_for_video");
    Click(*offer.ButtonVideo);
    WaitUntil([&] { return !offer.IsShow(); }, 10, "the end of the video");
    Pause(1);
    OpenWindow(SceneServices().Resolve<SignalBus>(), "Inbox", EWindowLayer::Local);
    Pause(0.5f);
    EXPECT_EQ(Inbox(), "CannedFood 2, BottleOfWater 2, Bandages 2");
}

/// The delivery takes time. The next offer must wait until the player is alive again.
TEST_F(ShopScenario, TheNextOfferComesEvenIfThePlayerDiesDuringAPurchase) {
    ResourceSubstitute::RemoveSubstitute<IStartOffersService>();
    Load("TestLocation");
    Game().LetStoreAsk();
    std::string told;
    auto news = SceneServices().Resolve<SignalBus>().Subscribe<SignalStartIapOfferPurchased>(
        [&](const SignalStartIapOfferPurchased& offer) { told += Format("bought {0} ", offer.Number); });
    Pause(0.5f);
    OpenStore();
    Pause(0.5f);
    Press("[StoreView] - ButtonClose");
    auto& parcel = AssertUiViewActive<IapPurchaseResourcesView>();
    Click(*parcel.ButtonBuy);
    Pause(1);
    // The player dies between the click on the button and the question of the store, so the
    // confirmed delivery falls into the time of death.
    World().attribute().playerEntity()->ReplaceHealth(0);
    Pause(1.5f);
    Press("[ConfirmationView] Button - Confirm");
    Pause(0.5f);
    EXPECT_TRUE(Player().isPlayerDead());
    // The view is active even while its note is hidden, so only the alpha tells whether the player
    // can see it.
    EXPECT_EQ(AssertUiViewActive<InboxAddingItemsView>().CanvasGroup->Alpha(), 0);
    WaitWhile([&] { return Player().isPlayerDead(); }, 5, "the player's death");
    WaitUntil([&] { return AssertUiViewActive<InboxAddingItemsView>().CanvasGroup->Alpha() == 1; }, 3,
              "the note about the delivery");
    // The signal of the bought offer is still held back when the note appears. It has to be out by
    // the time the special offer opens.
    EXPECT_EQ(told, "");
    WaitUntil([&] { return parcel.IsShow(); }, 15, "the special offer");
    EXPECT_EQ(told, "bought 1 ");
    Picture("parcel_special");
    Click(*parcel.ButtonBuy);
    Pause(2.5f);
    Press("[ConfirmationView] Button - Confirm");
    EXPECT_FALSE(parcel.IsShow()) << "the offer is open although it was bought";
}

TEST_F(ShopScenario, TheAnswerToTheConsentWindowCountsOnce) {
    Load("TestLocation");
    std::string answers;
    auto& bus = SceneServices().Resolve<SignalBus>();
    // The signal carries the callbacks for both answers and is fired before the window opens.
    bus.Fire(SignalDisplayConsent{[&] { answers += "yes "; }, [&] { answers += "no "; }});
    OpenWindow(bus, "ConsentWindow", EWindowLayer::Local);
    Pause(0.5f);
    Picture("consent");
    // Reading the privacy page is no answer: the text below must hold a single "yes " and nothing
    // from this press.
    Press("[MediationConsentDialogView] - ButtonOpenPrivacy");
    Press("[MediationConsentDialogView] - ButtonAccept");
    ObjectInactive("[MediationConsentDialogView] - ButtonRefuse");
    EXPECT_EQ(answers, "yes ");
}

class InAppPurchasePlayableTest : public ShopScenario {
protected:
    // Fixes the numbers that the test relies on: 10 cells at the start and 20 coins for one more.
    void SubstituteResources() override {
        StartAfresh();
        ResourceSubstitute::ReplaceSubstitute(Tables::FromJson<IInventorySettingsBase>(Json::Parse(
            R"({ "containerSettings": { "startCapacity": 10, "maxExpandSlots": 5, "priceForExpandOneSlot": 20 } })")));
    }
};

/// The player first buys the coins that another slot costs.
TEST_F(InAppPurchasePlayableTest, ExpandInventory_FrictionlessIap_Coins_Success) {
    Load("TestLocation");
    int before = Coins();
    OpenInventory();
    auto slots = [] { return World().container().inventoryEntity()->capacity(); };
    EXPECT_EQ(slots(), 10);
    PressInventoryCell(10); // the cell with the plus
    InteractWithActionView();
    Pause(1);
    auto& first = AssertUiViewActive<FrictionlessIapPurchaseView>();
    // The amount is read while the offer is open, since the purchase replaces it with the second
    // one. Adding up both keeps the test independent of the products offered.
    int bought = std::stoi(first.RewardAmount->Value());
    InteractWithFrictionlessIapView();
    auto& second = AssertUiViewActive<IapPurchaseView>();
    bought += std::stoi(second.RewardAmount->Value());
    Click(*second.ButtonBuy);
    Pause(3);
    AssertUiViewInactive<AActionView>();
    // Both purchases count in full and the slot is paid once. It opens without another press on
    // the cell, so 10 cells become 11.
    EXPECT_EQ(Coins(), before + bought - 20);
    EXPECT_EQ(slots(), 11);
}

/// A purchase that is interrupted by the end of the program.
class InterruptedPurchase : public StoreScenario {};

TEST_F(InterruptedPurchase, AnInterruptedPurchaseIsDeliveredOnce) {
    GoOn();
    int before = Coins();
    // Saves a state without the coins, so that there is something to go back to when a later save
    // is lost.
    Save();
    UntilKilled([&] { // in the menu, the purchase cannot be delivered
        GoOn();
        OpenStore();
        PressBuy(EProductName::Coins_50);
        BackToMenu();
        Pause(3);
        // Nothing was delivered, so nothing may be confirmed. Otherwise the store would have no
        // reason to repeat the delivery.
        EXPECT_EQ(Game().platform.store.confirmed, std::vector<std::string>());
        Kill();
    });
    // Both rounds expect the same sum: a repeated delivery must neither be dropped nor added to
    // coins that were already saved. The shipped product gives 50 coins, unlike the one in the
    // table further up.
    for (bool isLost : {false, true}) { // with the save that has the coins, then with the one before it
        SCOPED_TRACE(isLost);
        if (isLost) remove(DataFolder() / "generalState");
        UntilKilled([&] {
            LoadScene("Menu");
            Pause(1);
            Game().platform.store.Deliver("coins_50"); // a real store repeats deliveries that were not confirmed
            GoOn();
            WaitUntil([&] { return Coins() == before + 50; }, 2, "the coins");
            ObjectActive("[InteractView] - ButtonStore");
            Pause(0.5f);
            // The coins are already there, but the store is not told before they are saved. A
            // crash at this moment would otherwise lose them for good.
            EXPECT_EQ(Game().platform.store.confirmed, std::vector<std::string>());
            // Ends the first round here, so the saves and the confirmation below are reached only
            // in the second.
            if (!isLost) Kill(); // before the game saves by itself
            for (int saves = 0; saves < 2; saves++) Save();
            // The whole list is compared, so a second confirmation of the same purchase would fail
            // as well.
            EXPECT_EQ(Game().platform.store.confirmed, std::vector<std::string>{"coins_50"});
            Kill();
        });
    }
    // This time nothing is delivered again, so the 50 coins have to come from the save.
    Restart();
    GoOn();
    Pause(1);
    EXPECT_EQ(Coins(), before + 50);
}

} // namespace
