/*
 * Runs purchases from an emulated store through the service to the commands that give the player
 * the goods. The tests decide when the store delivers, when a match starts and when the ledger is
 * saved, because a purchase is granted only in a regular match and confirmed to the store only
 * after it is in both the save and its backup. Signals from the bus are collected as text in
 * `heard`, granted goods are read with `Granted`, and `store.confirmed` shows what the store was
 * told.
 */
#include "model/action.h"
#include "model/contexts.h"
#include "model/tables/tables.h"
#include "services/purchases/purchase_service.h"
#include "services/purchases/store_purchase.h"
#include "services/services_harness.h"

namespace {

struct PurchasesTest : ServicesFixture {
    // The members build on each other in this order: the store, the purchase that uses it, the
    // service, and the initializer that sets the service's action.
    StoreEmulator store{timers};
    StorePurchasingUtil util{store};
    // The row with priority 9 stands before the one with priority 1, so the order of the offers
    // shows whether they were sorted.
    std::shared_ptr<IInAppDatabase> catalogue = Tables::FromJson<IInAppDatabase>(Json::Parse(R"({"products": [
        {"productName": "Coins_750", "productId": "much", "priority": 9, "discountPercent": 30, "rewards": [["Coins", "None", 750]]},
        {"productName": "Coins_50", "productId": "little", "priority": 1, "rewards": [["Coins", "None", 50]]},
        {"productName": "Alembic", "productId": "hidden", "categoryType": "None", "rewards": [["Coins", "None", 1]]}
    ]})"));
    PurchaseLedger ledger;
    PurchaseEmulator purchase{*catalogue, bus, util, timers, ledger};
    PurchaseService service{purchase, *catalogue, device, checker, timers};
    MatchModeService matchMode{prefs};
    Contexts contexts;
    SetPurchaseActionInitializer game{service, purchase, matchMode, contexts.action(), timers};

    PurchasesTest() {
        // This platform has no store, so `service.Initialize` starts the emulator without a
        // network check.
        device = Device(); // the editor's platform
        Declare<SignalInAppPurchase>();
        // Writes the state and the product, then the error code of a failure and the store's
        // reason if there is one, as in "Fail Coins_50 PurchaseFailed UserCancelled; ".
        subscriptions += bus.Subscribe<SignalInAppPurchase>([this](const SignalInAppPurchase& signal) {
            heard += Format("{0} {1}", signal.State, signal.ProductName);
            if (signal.State == EPurchaseState::Fail) heard += Format(" {0}", signal.ErrorCode);
            if (signal.FailureReason) heard += Format(" {0}", signal.FailureReason->reason);
            heard += "; ";
        });
    }
    /// Saves twice, so that the save and its backup both contain the granted goods.
    void Save() {
        for (int saves = 0; saves < 2; saves++) ledger.Saved(ledger.Held(true));
    }
    /// The goods that the player has received since the last call.
    std::string Granted() {
        std::string names;
        for (ActionEntity* command : contexts.action().GetGroup(ActionMatcher::CompletePurchaseProduct()))
            names += NameOf(command->completePurchaseProduct().ProductName) + " ";
        // Without this, the next call would list the same commands again.
        contexts.action().Reset();
        return names;
    }
};

TEST_F(PurchasesTest, PurchasesWaitForAMatchAndArriveInOrder) {
    service.Initialize();
    Frames(1);
    store.Deliver("much"); // bought before the game was closed
    service.PurchaseProduct(EProductName::Coins_50);
    Wait(3);
    EXPECT_EQ(Heard(), "InProcess Coins_50; ");
    // Both purchases have reached the game by now, but neither is granted, so the store must not
    // hear of a confirmation.
    EXPECT_TRUE(store.confirmed.empty());

    game.Initialize();
    // One frame short of the four after which the match releases purchases.
    Frames(3);
    EXPECT_EQ(Granted(), "");
    Frames(1);
    EXPECT_EQ(Heard(), "Complete Coins_750; Complete Coins_50; ");
    // The order is that of delivery, not of priority: Coins_750 has priority 9 but came first.
    EXPECT_EQ(Granted(), "Coins_750 Coins_50 ");
    EXPECT_TRUE(store.confirmed.empty());
    Save();
    EXPECT_EQ(store.confirmed, (std::vector<std::string>{"much", "little"}));
    // The match is still running, so this purchase is granted without any frame passing.
    store.Deliver("little");
    EXPECT_EQ(Granted(), "Coins_50 ") << "a purchase during a match is not granted at once";
    Save();

    game.Dispose();
    store.Deliver("much");
    matchMode.SetMode(EMatchMode::Waves);
    game.Initialize();
    // More than the four frames of a release. In the wave mode `Initialize` returns before it sets
    // an action or a timer, so the purchase goes on waiting.
    Frames(9);
    game.Dispose();
    EXPECT_EQ(Granted(), "") << "a purchase is granted in the wave mode";
    matchMode.SetMode(EMatchMode::Regular);
    game.Initialize();
    Frames(4);
    EXPECT_EQ(Granted(), "Coins_750 ");
}

TEST_F(PurchasesTest, AnUnknownPurchaseDoesNotBlockOthers) {
    LogCapture log;
    // Starts the store without the service, so the products need not come from the catalogue: it
    // has no row for "retired".
    purchase.Initialize({{.productId = "retired"}, {.productId = "little"}});
    Frames(1);
    store.Deliver("retired");
    store.Deliver("little");
    game.Initialize();
    auto granted =
        purchase.PurchaseResult().Subscribe([this](const PurchaseResult& result) { heard += result.ProductId + "; "; });
    Frames(4);
    // The result arrives before the signal `Complete`, and the unknown purchase ahead of it in the
    // queue causes neither.
    EXPECT_EQ(Heard(), "little; Complete Coins_50; ");
    Save();
    EXPECT_EQ(store.confirmed, std::vector<std::string>{"little"});
    EXPECT_EQ(log.Errors(), std::vector<std::string>{"[GoogleInAppDatabase] Cannot find product retired"});
}

TEST_F(PurchasesTest, PurchasesAreDeliveredAtOnceAndConfirmedAfterASave) {
    LogCapture log;
    // A subscriber that throws must not keep the goods from the player or stop the confirmation.
    subscriptions += bus.Subscribe<SignalInAppPurchase>([] { throw std::runtime_error("a broken window"); });
    service.Initialize();
    game.Initialize();
    Frames(4);
    // The state before the purchase, used below as a save that lacks the goods.
    auto before = ledger.Held(true);
    store.Deliver("much");
    EXPECT_EQ(Granted(), "Coins_750 ");
    ledger.Saved(ledger.Held(false)); // saved before the goods arrived
    EXPECT_TRUE(store.confirmed.empty());

    // Ends the match, starts the ledger from the given save as a new run would, and plays the four
    // frames until waiting purchases are released.
    auto nextMatch = [&](std::vector<std::string> saved) {
        game.Dispose();
        ledger.Begin(std::move(saved));
        game.Initialize();
        Frames(4);
    };
    nextMatch(before); // the program was killed, or the disk was full
    EXPECT_EQ(Granted(), "Coins_750 ") << "lost goods are not granted again";
    EXPECT_TRUE(store.confirmed.empty());
    // The first save with the goods. The backup is still the older one, so losing this save would
    // lose the coins.
    ledger.Saved(ledger.Held(true));
    EXPECT_TRUE(store.confirmed.empty()) << "it is confirmed although the backup has no coins";
    // The loaded save contains the goods, so they are not granted twice. One more save then brings
    // them into the backup as well, and the store gets its confirmation.
    nextMatch(ledger.Held(true)); // the purchase was not confirmed to the store
    EXPECT_EQ(Granted(), "");
    EXPECT_TRUE(store.confirmed.empty());
    ledger.Saved(ledger.Held(true));
    EXPECT_EQ(store.confirmed, std::vector<std::string>{"much"});
}

TEST_F(PurchasesTest, EachFailureIsReported) {
    store.missing = {"much"};
    store.unavailable = {"hidden"};
    LogCapture log;
    // Sets the store's failure on each call, so a call without one clears that of the call before.
    // The wait gives the store time to answer.
    auto buy = [this](EProductName product, std::optional<EStorePurchaseFailure> failure = {}) {
        store.purchaseFailure = failure;
        service.PurchaseProduct(product);
        Wait(2.1f);
        return Heard();
    };
    EXPECT_EQ(buy(EProductName::Coins_50), "Fail Coins_50 NotInitialized; ");
    service.Initialize();
    game.Initialize();
    Frames(4);
    // Without "InProcess" before it, as in the next case: the purchase is refused before it is
    // sent to the store.
    EXPECT_EQ(buy(EProductName::Coins_750), "Fail Coins_750 ProductNotFound; ");
    EXPECT_EQ(buy(EProductName::Alembic), "Fail Alembic ProductNotAvailable; ");
    EXPECT_EQ(buy(EProductName::Coins_50, EStorePurchaseFailure::UserCancelled),
              "InProcess Coins_50; Fail Coins_50 PurchaseFailed UserCancelled; ");
    EXPECT_TRUE(store.confirmed.empty());
    // Unlike a cancelled purchase, a duplicate one is confirmed to the store, although it fails
    // and grants nothing.
    EXPECT_EQ(buy(EProductName::Coins_50, EStorePurchaseFailure::DuplicateTransaction),
              "InProcess Coins_50; Fail Coins_50 PurchaseFailed DuplicateTransaction; ");
    EXPECT_EQ(store.confirmed, std::vector<std::string>{"little"});
    EXPECT_EQ(Granted(), "");
}

TEST_F(PurchasesTest, OnlyProductsOfTheStoreAreOffered) {
    LogCapture log;
    store.missing = {"much"};
    service.Initialize();
    Frames(1);
    // Only Coins_50 is left: the store lacks "much", and Alembic has the category `None`.
    ASSERT_EQ(service.AvailableProducts().size(), 1u);
    EXPECT_TRUE(log.Has("[PurchaseService] No real product matches name Coins_750"));
    store.missing.clear();
    // The service is still subscribed, so this second start makes it rebuild its list. Two rows,
    // not three, show that the old ones were cleared.
    purchase.Initialize(catalogue->GetProducts());
    Frames(1);
    ASSERT_EQ(service.AvailableProducts().size(), 2u) << "a product of the category None is listed";
    EXPECT_EQ(service.AvailableProducts()[0].productName, EProductName::Coins_50);
}

TEST_F(PurchasesTest, TheStoreStartsOnceTheInternetAnswers) {
    device = Device({.platform = EPlatform::Android});
    LogCapture log;
    service.Initialize();
    AnswerOnline(false);
    EXPECT_EQ(http.requests.size(), 1u);
    // One request at the start and two more in four seconds, at one every two seconds, make three.
    Wait(4);
    EXPECT_EQ(http.requests.size(), 3u) << "the service does not check every two seconds";
    AnswerOnline();
    // A late answer to an earlier request must not start the store a second time. The count of log
    // messages below proves it.
    http.requests[1]->done({200, "late"});
    Wait(5);
    EXPECT_EQ(http.requests.size(), 3u);
    EXPECT_TRUE(purchase.IsInitialized());
    EXPECT_EQ(std::ranges::count(log.Messages(), "[PurchaseEmulator] Initialized", &LogMessage::text), 1);
}

TEST_F(PurchasesTest, TheStoreIsStartedAgainAfterAFailure) {
    LogCapture log;
    store.initializationFailure = EStoreInitializationFailure::AppNotKnown;
    service.Initialize();
    Wait(5);
    EXPECT_EQ(log.Errors(), std::vector<std::string>{"[PurchaseEmulator] Initialize failed: AppNotKnown"});
    store.initializationFailure.reset();
    // Nobody calls `Initialize` again: the purchase repeats the start by itself and succeeds once
    // the cause is gone.
    Wait(2.2f);
    EXPECT_TRUE(purchase.IsInitialized());
}

TEST_F(PurchasesTest, DiscountsAreExact) {
    DiscountService discounts(*catalogue);
    EXPECT_EQ(discounts.GetDiscount({.id = "much", .price = {499, 2}}), (Discount{true, 30, 3.493f}));
    // The row for "little" has no discount, so the result equals an empty `Discount`.
    EXPECT_EQ(discounts.GetDiscount({.id = "little", .price = {499, 2}}), Discount());

    // The text has a comma where the known price has a point. The number must still be found, and
    // the euro sign must survive.
    StoreProduct much{.id = "much", .price = {499, 2}, .priceText = "4,99 \u20ac"};
    EXPECT_EQ(discounts.GetDiscount(much).PriceText(much), "3.49 \u20ac");
}

} // namespace
