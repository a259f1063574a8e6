/*
 * Runs the rating window in a small container with a fake review service. The state signals and
 * the commands write into one trace, so a single comparison checks both what happened and in which
 * order. The first request is closed, the second is accepted.
 */
#include "engine/canvas/controls.h"
#include "engine/engine.h"
#include "engine/log/log.h"
#include "engine/windows/bind_ui.h"
#include "services/review/app_review.h"
#include "startup/installers/view_rows.h"

#include <gtest/gtest.h>

namespace {

struct Review final : Implements<IAppReviewService> {
    // Counts calls, so that a showing which reports twice or not at all is noticed.
    int complete = 0;
    bool NeedAppReview() const override { return true; }
    Stream<ERequestReviewStatus> RequestReview() override {
        // A stream that never sends anything, as this test does not use the answer.
        return Stream<ERequestReviewStatus>([](auto) { return Subscription(); });
    }
    Stream<ELaunchReviewStatus> LaunchReview() override {
        return Stream<ELaunchReviewStatus>([](auto) { return Subscription(); });
    }
    void ReviewComplete() override { complete++; }
};

TEST(RateUs, ThePlayerIsAskedOnlyOnce) {
    // Created before everything else, so that errors during the set-up are found as well.
    LogCapture log;
    Engine engine;
    Review review;
    auto container = std::make_shared<Container>("test");
    container->Bind<Scenes>().FromInstance(engine.scenes);
    container->Bind<Resources>().FromInstance(engine.resources);
    container->Bind<IAppReviewService>().FromInstance(review);
    container->Bind<SignalBus>().AsSingle();
    BindWindowsController(*container, EWindowLayer::Local);
    BindUiSignals(*container, EWindowLayer::Local);
    DeclareSignals<SignalOpenRateUsWindow, SignalRateUsState>(*container);
    BindView(*container, "RateUsController", "RateUsView", engine.scenes.Create("Canvas"));
    BindServices(*container, {"RateUsWindow"});
    container->Start(engine.clock, engine.loop);
    engine.Step(0.02f);

    std::string trace;
    SignalBus& bus = container->Resolve<SignalBus>();
    // Held in a variable, so that the subscription lasts until the end of the test.
    auto states = bus.Subscribe<SignalRateUsState>(
        [&](const SignalRateUsState& signal) { trace += std::string(NameOf(signal.State)) + " "; });
    auto press = [&](const char* button) { engine.scenes.FindObject(button)->Get<Button>()->onClick.Notify(); };

    bus.Fire(SignalOpenRateUsWindow{[&] { trace += "first "; }});
    press("[RateUsView] - CloseButton");
    // The first command is absent, because closing does not run it. The exchange also empties the
    // trace for the second request.
    EXPECT_EQ(std::exchange(trace, ""), "Impression Close ");
    bus.Fire(SignalOpenRateUsWindow{[&] { trace += "second "; }});
    press("[RateUsView] - RateUsButton");
    // The second command has replaced the first.
    EXPECT_EQ(trace, "Impression second Click ");
    // One call for each of the two showings.
    EXPECT_EQ(review.complete, 2);
    EXPECT_TRUE(container->Resolve<IWindowsController>().Windows().empty());
    EXPECT_EQ(log.Errors(), std::vector<std::string>());
    container->Dispose();
}

} // namespace
