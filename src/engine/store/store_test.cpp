/*
 * Tests the emulated store, notifications, analytics and review dialog by stepping a frame loop by
 * hand, so no test waits in real time. Callbacks append words to one string, and reading it
 * through `Heard` also empties it, so each check covers only what came since the last one. For the
 * store tests the fixture itself is the listener. It gets its controller from `OnInitialized`, so
 * a test has to initialize the store and run a frame before it can buy anything.
 */
#include "engine/files/temporary_folder.h"
#include "engine/store/analytics_sdk.h"
#include "engine/store/local_notifications.h"
#include "engine/store/review_sdk.h"
#include "engine/store/store.h"

#include "engine/data/text.h"
#include "engine/files/preferences_file.h"

#include <gtest/gtest.h>

namespace {

// A value is its digits and the number of decimal places, and trailing zeros are kept. A product
// multiplies the digits and adds the places: 499 times 70 is 34930, with four places 3.4930.
TEST(Decimal, StaysExact) {
    struct {
        Decimal value;
        std::string text;
    } cases[] = {
        {{499, 2}, "4.99"}, {{490, 2}, "4.90"}, {{5, 2}, "0.05"},
        {{-5, 1}, "-0.5"},  {{12, 0}, "12"},    {Decimal{499, 2} * Decimal{70, 2}, "3.4930"},
    };
    for (auto& [value, text] : cases) EXPECT_EQ(Format("{0}", value), text);
    EXPECT_FLOAT_EQ(static_cast<float>((Decimal{499, 2} * Decimal{70, 2}).ToDouble()), 3.493f);
}

// The time scale is zero, so a timer that followed the game's time would never come due. Answers
// that arrive here show that the emulators do not depend on it.
struct StandInTest : testing::Test {
    /// Runs frames for this many seconds, while the game's own time stands still.
    void Wait(float seconds) {
        // The margin absorbs rounding in the sum of the steps, so that 0.1 seconds are exactly one
        // frame and 1.9 seconds are 19.
        for (float passed = 0; passed < seconds - 0.001f; passed += 0.1f) loop.Step(0.1f);
    }
    std::string Heard() { return std::exchange(heard, {}); }

    Clock clock;
    FrameLoop loop{clock};
    Timers timers{loop, clock};
    std::string heard;
    StandInTest() { clock.TimeScale(0); }
};

struct StoreTest : StandInTest, IStoreListener {
    void OnInitialized(IStoreController& c) override { controller = &c, heard += "initialized "; }
    void OnInitializeFailed(EStoreInitializationFailure reason) override {
        heard += NameOf(reason) + " ";
        // Without this reset the retry below would fail again in every following frame.
        store.initializationFailure.reset();
        // Replaces the subscription while the store is still calling this listener, which the
        // store has to survive.
        subscription = store.Initialize(catalogue, *this); // at once, as the game does
    }
    void OnPurchased(const StoreProductPtr& product) override { heard += "bought " + product->id + " "; }
    void OnPurchaseFailed(const StoreProductPtr& product, EStorePurchaseFailure reason) override {
        heard += (product ? product->id : "nothing") + " " + NameOf(reason) + " ";
    }

    std::vector<std::pair<std::string, EStoreProductType>> catalogue = {{"coins", EStoreProductType::Consumable},
                                                                        {"bench", EStoreProductType::NonConsumable},
                                                                        {"gone", EStoreProductType::Consumable}};
    StoreEmulator store{timers};
    IStoreController* controller = nullptr;
    Subscription subscription;
};

TEST_F(StoreTest, APurchaseTakesTwoSecondsAndHasToBeConfirmed) {
    store.missing = {"gone"};
    store.prices["coins"] = {499, 2};
    subscription = store.Initialize(catalogue, *this);
    // Nothing may arrive inside the call itself, as the game would not have its subscription yet.
    EXPECT_EQ(Heard(), "");
    Wait(0.1f);
    EXPECT_EQ(Heard(), "initialized ");
    EXPECT_FALSE(controller->Find("gone"));
    // Each started dollar costs a voucher, so 4.99 becomes 5.
    EXPECT_EQ(controller->Find("coins")->priceText, "5\u00a0vouchers");

    controller->Purchase("coins");
    Wait(1.9f);
    EXPECT_EQ(Heard(), "");
    Wait(0.1f);
    EXPECT_EQ(Heard(), "bought coins ");
    // The purchase was not confirmed, so it is reported again, after the initialization.
    subscription = store.Initialize(catalogue, *this); // at the next start of the game
    Wait(0.1f);
    EXPECT_EQ(Heard(), "initialized bought coins ");
    // The product found here carries the transaction of the last report, by which the open
    // purchase is removed.
    controller->Confirm(*controller->Find("coins"));
    subscription = store.Initialize(catalogue, *this);
    Wait(0.1f);
    EXPECT_EQ(Heard(), "initialized ");
}

TEST_F(StoreTest, FailsWithTheRequestedError) {
    store.initializationFailure = EStoreInitializationFailure::AppNotKnown;
    subscription = store.Initialize(catalogue, *this);
    // Two frames: the first brings the failure, the second the answer to the retry made in the
    // callback.
    Wait(0.2f);
    EXPECT_EQ(Heard(), "AppNotKnown initialized ");
    controller->Purchase("unheard of");
    Wait(2);
    EXPECT_EQ(Heard(), "nothing Unknown ");
    store.purchaseFailure = EStorePurchaseFailure::UserCancelled;
    controller->Purchase("coins");
    Wait(2);
    EXPECT_EQ(Heard(), "coins UserCancelled ");
    controller->Purchase("coins");
    // The purchase is still counted in `asked`, but its answer finds no listener.
    subscription.End();
    Wait(2);
    EXPECT_EQ(Heard(), "");
    EXPECT_EQ(store.asked, (std::vector<std::string>{"unheard of", "coins", "coins"}));
}

TEST_F(StoreTest, PurchasesAreLimitedByTheVouchers) {
    TemporaryFolder folder;
    Files files(folder.Path());
    auto start = [&](StoreEmulator& shop, Preferences& preferences) {
        // Prices are read when the store answers `Initialize`, so they are set first. These two
        // cost 8 vouchers each, and "gone" keeps the default of 0.99, which is 1 voucher.
        for (auto id : {"coins", "bench"}) shop.prices[id] = {799, 2};
        shop.OpenPurse(preferences);
        subscription = shop.Initialize(catalogue, *this);
        Wait(0.1f);
    };
    {
        // This block ends the first preferences before the second ones are opened, so the next run
        // can know only what was stored in the files.
        Preferences preferences(files, loop);
        start(store, preferences);
        EXPECT_EQ(store.Notice(), "You have 12\u00a0vouchers. No more will come.");
        for (auto id : {"coins", "bench", "gone"}) {
            controller->Purchase(id);
            Wait(2);
        }
        // Of 12 vouchers, "coins" leaves 4, which is too few for "bench" at 8 but enough for
        // "gone" at 1. That leaves 3.
        EXPECT_EQ(Heard(), "initialized bought coins bench PaymentDeclined bought gone ");
        // Only this purchase is confirmed, so "coins" remains open for the next run.
        controller->Confirm(*controller->Find("gone"));
    }
    Preferences preferences(files, loop);
    StoreEmulator next{timers}; // in the next run
    start(next, preferences);
    EXPECT_EQ(Heard(), "initialized bought coins ") << "a purchase that was paid for did not arrive";
    EXPECT_EQ(next.Notice(), "You have 3\u00a0vouchers. No more will come.");
    EXPECT_FALSE(next.CanPay(*controller->Find("bench")));
    EXPECT_TRUE(next.CanPay(*controller->Find("gone")));
}

TEST_F(StoreTest, RestoresPermanentPurchases) {
    subscription = store.Initialize(catalogue, *this);
    Wait(0.1f);
    for (auto id : {"coins", "bench"}) {
        store.Deliver(id);
        controller->Confirm(*controller->Find(id));
    }
    Heard();
    // The second round shows that confirming a restored purchase makes it restorable again.
    // "coins" is consumable and never comes back.
    for (int i = 0; i < 2; i++) {
        auto restoring = controller->Restore([this](bool worked) { heard += worked ? "restored" : "refused"; });
        Wait(0.1f);
        EXPECT_EQ(Heard(), "bought bench restored");
        controller->Confirm(*controller->Find("bench"));
    }
}

TEST_F(StandInTest, NotificationsArriveAtTheirTime) {
    clock.UtcNow(std::chrono::system_clock::time_point{});
    NotificationsEmulator notifications(loop, clock);
    auto delivered =
        notifications.OnDelivered([this](const LocalNotification& n) { heard += "delivered " + n.title + " "; });
    auto expired = notifications.OnExpired([this](const LocalNotification& n) { heard += "expired " + n.title + " "; });
    std::vector<int> ids;
    for (auto title : {"now", "dropped", "late", "missed"}) {
        LocalNotification notification;
        notification.title = title;
        // The number of ids so far serves as the delay, so the four are due after 0, 1, 2 and 3
        // seconds.
        notification.deliveryTime = clock.UtcNow() + std::chrono::seconds(ids.size());
        ids.push_back(*notifications.Schedule(notification));
    }
    notifications.Cancel(ids[1]);
    notifications.Expire(ids[3]);
    EXPECT_EQ(Heard(), "expired missed ");
    // After 1.5 seconds the cancelled one would have been due as well. Only "late" is still
    // pending.
    Wait(1.5f);
    EXPECT_EQ(Heard(), "delivered now ");
    EXPECT_EQ(notifications.Pending().size(), 1u);
    Wait(0.6f);
    EXPECT_EQ(Heard(), "delivered late ");
}

TEST_F(StandInTest, EmulatedServicesAnswerInALaterFrame) {
    AnalyticsEmulator analytics(timers);
    ReviewEmulator review(timers);
    review.launchError = 7;
    Subscriptions answers;
    answers += analytics.RequestDeviceId([this](auto& id, auto& error) { heard += id + error + " "; });
    answers += review.Prepare([this](int error) { heard += std::to_string(error) + " "; });
    answers += review.Launch([this](int error) { heard += std::to_string(error) + " "; });
    EXPECT_EQ(Heard(), "");
    Wait(0.1f);
    EXPECT_EQ(Heard(), "emulated-device 0 7 ");
    // Clearing the subscriptions before the next frame cancels this answer.
    answers += review.Prepare([this](int) { heard += "too late"; });
    answers.Clear();
    Wait(0.1f);
    EXPECT_EQ(Heard(), "");
}

} // namespace
