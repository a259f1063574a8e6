/*
 * Checks that the first purchase is reported once, also across sessions, and with the right day.
 * Purchases are fired on the bus, and the fixture writes each report to `heard`.
 */
#include "model/signals/progress.h"
#include "services/purchases/first_purchase_event_service.h"
#include "services/services_harness.h"

namespace {

struct FirstPurchaseTest : ServicesFixture {
    FirstPurchaseTest() {
        Declare<SignalInAppPurchase>();
        Declare<SignalFirstPurchase>();
        subscriptions += bus.Subscribe<SignalFirstPurchase>([this](const SignalFirstPurchase& signal) {
            heard +=
                Format("{0} {1} day {2} ads {3}; ", signal.ProductId, signal.Price, signal.DayOfPlay, signal.AdOffers);
        });
    }
    FirstStartService firstStart{prefs, dateTime};
    FirstPurchaseEventService service{prefs, firstStart, dateTime, bus};
    // The price is 499 with two decimal places, reported as 4.99.
    StoreProductPtr product = std::make_shared<StoreProduct>(StoreProduct{.id = "coins", .price = {499, 2}});

    void Buy(StoreProductPtr what, EPurchaseState state = EPurchaseState::Complete) {
        bus.Fire(SignalInAppPurchase::Build(EProductName::Coins_50, std::move(what), state, true));
    }
};

TEST_F(FirstPurchaseTest, IsReportedOnceWithTheDayOfPlay) {
    clock.UtcNow(std::chrono::system_clock::time_point{});
    firstStart.SaveFirstStart({});
    // 45 hours are 1.875 days, which are rounded down to day 1.
    clock.UtcNow(std::chrono::system_clock::time_point{} + std::chrono::hours(45));
    service.Initialize();
    // Neither an unfinished purchase nor one without a product is reported, and neither uses up
    // the single report.
    Buy(product, EPurchaseState::InProcess);
    Buy(nullptr);
    EXPECT_EQ(Heard(), "");
    Buy(product);
    Buy(product);
    EXPECT_EQ(Heard(), "Coins_50 4.99 day 1 ads 0; ");
    // A second service with the same preferences plays the next session. It finds the stored flag
    // and does not subscribe.
    FirstPurchaseEventService next(prefs, firstStart, dateTime, bus);
    next.Initialize();
    Buy(product);
    EXPECT_EQ(Heard(), "");
}

TEST_F(FirstPurchaseTest, TheDayIsZeroIfTheFirstStartIsUnknown) {
    service.Initialize();
    Buy(product);
    EXPECT_EQ(Heard(), "Coins_50 4.99 day 0 ads 0; ");
}

} // namespace
