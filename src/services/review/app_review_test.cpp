/*
 * Checks when a review may be asked for, and that the store page opens when the store's own dialog
 * cannot. The fixture stands in for the window: it keeps the command from the signal in rate, and
 * a test calls it as the player's consent. Heard returns the collected text and empties it, so
 * each check sees only what is new.
 */
#include "services/review/platform_wrappers.h"
#include "services/services_harness.h"

namespace {

struct AppReviewTest : ServicesFixture {
    AppReviewTest() {
        addresses.GOOGLE_PLAY = "https://store/grimvaller";
        Declare<SignalOpenRateUsWindow>();
        subscriptions += bus.Subscribe<SignalOpenRateUsWindow>([this](const SignalOpenRateUsWindow& signal) {
            heard += "window ";
            rate = signal.RateUsCommand;
        });
    }
    std::function<void()> rate;
};

TEST_F(AppReviewTest, IsRequestedOnceAndOnlyWherePossible) {
    LogCapture log;
    EmptyAppReviewWrapper none;
    EXPECT_FALSE(AppReviewService(prefs, none).NeedAppReview());
    EditorAppReviewWrapper editor(bus);
    AppReviewService service(prefs, editor);
    EXPECT_TRUE(service.NeedAppReview());
    auto launch = service.LaunchReview();
    EXPECT_EQ(Heard(), "") << "it starts without a subscriber";
    subscriptions += launch.Subscribe([this](ELaunchReviewStatus status) { heard += NameOf(status); });
    // The window signal is fired before the status reaches the subscriber.
    EXPECT_EQ(Heard(), "window Success");
    service.ReviewComplete();
    EXPECT_FALSE(service.NeedAppReview());
}

TEST_F(AppReviewTest, TheStorePageOpensIfTheStoreCannotAskForAReview) {
    struct Case {
        const char* name;
        float seconds = 1;
        int prepareError = 0, launchError = 0;
        int launched;
        size_t pages;
    };
    // The command is called twice in each case. A prepared dialog launches once, so a failed
    // launch gives one page; without preparation each call opens a page, hence two. An answer
    // after 9 seconds misses the limit of 8 and counts as not prepared.
    for (auto& c : {Case{.name = "all well", .launched = 1, .pages = 0},
                    Case{.name = "launch fails", .launchError = 4, .launched = 1, .pages = 1},
                    Case{.name = "nothing prepared", .prepareError = 4, .launched = 0, .pages = 2},
                    Case{.name = "too slow", .seconds = 9, .launched = 0, .pages = 2}}) {
        SCOPED_TRACE(c.name);
        LogCapture log;
        device.openedUrls.clear();
        ReviewEmulator sdk(timers);
        sdk.seconds = c.seconds;
        sdk.prepareError = c.prepareError;
        sdk.launchError = c.launchError;
        GoogleAppReviewSDKGEqual21Wrapper wrapper(bus, sdk, device, addresses, timers);
        auto request =
            wrapper.RequestReview().Subscribe([this](ERequestReviewStatus status) { heard += NameOf(status); });
        // Passes the 8 second limit, so a second Success from the timer would show up too.
        Wait(8.1f);
        EXPECT_EQ(Heard(), "Success");
        // Points rate at this round's wrapper; the one from the round before is already destroyed.
        auto launch = wrapper.LaunchReview().Subscribe([](auto) {});
        rate();
        Wait(10);
        rate();
        Wait(10);
        EXPECT_EQ(sdk.launched, c.launched);
        EXPECT_EQ(device.openedUrls, std::vector<std::string>(c.pages, addresses.GOOGLE_PLAY));
        // Drops the "window " that LaunchReview added, so the next case starts empty.
        Heard();
    }
}

} // namespace
