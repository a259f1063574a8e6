/*
 * Drives the splash manager through its start with purchase and device id answers that the tests
 * give by hand, while engine time moves in steps of a tenth of a second. The fakes record the
 * reported events and count the menu loads. The tests compare these after prompt, failed, slow and
 * late answers.
 */
#include "startup/splash.h"

#include "engine/container/container.h"
#include "engine/log/log.h"
#include "engine/store/fake_ads_sdk.h"
#include "services/analytics/vz_analytics_wrapper.h"

#include <gtest/gtest.h>

namespace {

struct SilentSdk final : IAnalyticsSdk {
    std::vector<std::string> events;
    std::function<void(const std::string&, const std::string&)> answer;
    void ReportEvent(std::string name, Json) override { events.push_back(name); }
    void ReportRevenue(Revenue) override {}
    Subscription RequestDeviceId(std::function<void(const std::string&, const std::string&)> done) override {
        answer = std::move(done);
        // Ending the subscription drops the callback, so a late answer can only be given while
        // somebody still keeps the subscription.
        return Subscription([this] { answer = nullptr; });
    }
};

struct SceneCounter final : ISceneLoadingManager {
    int menus = 0;
    void LoadMenuFromSplash() override { menus++; }
    void LoadGameFromMenu() override {}
    void LoadMenuFromGame() override {}
};

struct SplashTest : testing::Test {
    LogCapture log;
    Engine engine;
    Device device{DeviceInfo{.platform = EPlatform::Android}};
    SilentSdk sdk;
    SceneCounter scenes;
    VzAnalyticsWrapper analytics;
    InMemoryPlayerPrefsManager prefs;
    DateTimeService dateTime{engine.clock};
    FirstStartService firstStart{prefs, dateTime};
    FakeAdsSdk ads{engine.timers};
    Http http{engine.mainThread};
    WebAddresses addresses;
    NetworkConnectionChecker checker{http, device, addresses};
    MediationInitializer mediation{ads, checker, engine.timers, device};
    std::shared_ptr<Container> program = std::make_shared<Container>("program");
    // The splash container needs a parent, as the manager keeps its device id request there.
    std::shared_ptr<Container> splash = std::make_shared<Container>("splash", program);

    std::unique_ptr<SplashManager> Start() {
        auto manager = std::make_unique<SplashManager>(firstStart, scenes, sdk, analytics, ads, mediation, purchases,
                                                       device, engine.timers, *splash);
        manager->Initialize();
        return manager;
    }
    void Wait(float seconds) {
        // The waits in the tests go a little past five seconds, which leaves room for rounding in
        // the sum of the steps.
        for (float passed = 0; passed < seconds; passed += 0.1f) engine.Step(0.1f);
    }

    struct Purchases final : IPurchaseRetriever {
        bool isSlow = false;
        std::function<void()> answer;
        void RestorePurchases(std::function<void()> complete) override {
            // A slow retriever stores the callback until the test calls it. Otherwise the answer
            // comes inside Initialize.
            if (isSlow) answer = std::move(complete);
            else complete();
        }
    } purchases;
};

TEST_F(SplashTest, TheFirstStartIsReportedOnce) {
    purchases.isSlow = true;
    auto manager = Start();
    Wait(5.2f);
    EXPECT_EQ(sdk.events, std::vector<std::string>{"FirstAppLaunch"}) << "a slow server prevents the report";
    // The limit has already saved the first start, so this answer must not report it again.
    purchases.answer();
    purchases.isSlow = false;
    // A new manager starts with fresh flags. Here only the first start service, which is shared by
    // both starts, can prevent a second report.
    Start();
    EXPECT_EQ(sdk.events, std::vector<std::string>{"FirstAppLaunch"});
}

TEST_F(SplashTest, TheMenuWaitsForTheDeviceId) {
    auto manager = Start();
    // The purchases were answered at once, so only the device id is still awaited.
    EXPECT_EQ(scenes.menus, 0);
    sdk.answer("", "no network"); // an error does not delay the start either
    // Waiting past the limit shows that it does not load the menu a second time.
    Wait(6);
    EXPECT_EQ(scenes.menus, 1);
    EXPECT_EQ(log.Errors().size(), 1u);
    EXPECT_TRUE(log.Has("SetAdvertisementId, advert id: advertising-id"));
}

TEST_F(SplashTest, TheMenuWaitsFiveSecondsAtMost) {
    auto manager = Start();
    Wait(5.2f);
    EXPECT_EQ(scenes.menus, 1);
    manager.reset(); // the splash screen has closed
    // The program container still holds the request, so the callback exists although the manager
    // is gone. It must reach the analytics without loading the menu again.
    sdk.answer("late-id", "");
    EXPECT_EQ(scenes.menus, 1);
    EXPECT_TRUE(std::ranges::any_of(log.Messages(), [](auto& line) {
        // The manager logs the ID too, so lines that contain "Splash" do not count as proof.
        return line.text.find("late-id") != line.text.npos && line.text.find("Splash") == line.text.npos;
    })) << "the late ID does not reach the analytics";
}

} // namespace
