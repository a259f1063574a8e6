/*
 * Steps a `FrameLoop` with its own `Clock` and checks which hooks run, how often and in which
 * order. Hooks write to a shared trace or count their calls. Frame lengths are passed in, so a
 * stall of 1000 s costs no real time.
 */
#include "engine/time/frame_loop.h"

#include "engine/log/log.h"

#include <gtest/gtest.h>

namespace {

struct FrameLoopTest : testing::Test {
    Clock clock;
    FrameLoop loop{clock};
    // Declared after the loop, so the hooks end while the loop still exists.
    Subscriptions subscriptions;
    std::string trace;
};

TEST_F(FrameLoopTest, PhasesRunInOrder) {
    for (EPhase phase : AllOf<EPhase>())
        subscriptions += loop.On(phase, [this, phase] { trace += NameOf(phase) + " "; });
    // Two fixed steps are due, at 0.02 and 0.04 s, so the four fixed phases come twice.
    loop.Step(0.041f);
    std::string fixed = "Fixed Physics Contacts LateFixed ";
    EXPECT_EQ(trace, fixed + fixed +
                         "Initialize Posted Loading Timers Streams Tweens Input Frame Animation Navigation AfterFrame "
                         "Layout Draw EndOfFrame Destroy ");
}

TEST_F(FrameLoopTest, FixedStepsKeepPaceWithTime) {
    int steps = 0;
    subscriptions += loop.On(EPhase::Fixed, [&] { steps++; });
    for (int i = 0; i < 300; i++) loop.Step(1 / 30.f);
    // 300 frames of 1/30 s are 10 s, or 500 steps of 0.02 s. Rounding may shift the last one.
    EXPECT_NEAR(steps, 500, 1);
    loop.Step(1000); // a stall
    // The stall counts as only 1/3 s, which adds about 17 steps instead of 50,000.
    EXPECT_LT(steps, 520);
    clock.TimeScale(0);
    int before = steps;
    loop.Step(0.1f);
    EXPECT_EQ(steps, before);
}

TEST_F(FrameLoopTest, TheRestOfAVeryLongFrameCountsAsMissedTime) {
    using std::chrono::sys_seconds, std::chrono::seconds;
    clock.UtcNow(sys_seconds());
    loop.Step(0.25f);
    EXPECT_EQ(clock.MissedTime(), 0);
    loop.Step(1000); // a stall
    clock.Miss(60);
    loop.Step(-5);
    EXPECT_NEAR(clock.UnscaledTime(), 0.25f + Clock::LongestFrame, 1e-4f);
    // The stall misses 1000 s less `LongestFrame`, and `Miss` adds 60. The frame of -5 s changes
    // neither time, because negative lengths become 0.
    EXPECT_NEAR(clock.MissedTime(), 1060 - Clock::LongestFrame, 1e-4);
    // Unscaled and missed time add up to 0.25 + 1000 + 60 = 1060.25 s, rounded down.
    EXPECT_EQ(std::chrono::floor<seconds>(clock.UtcNow()), sys_seconds(seconds(1060)));
}

TEST_F(FrameLoopTest, SubscribersAddedDuringATickRunInTheNext) {
    subscriptions += loop.On(EPhase::Frame, [this] {
        // The trace is empty only in the first call, so the second hook is added once.
        if (trace.empty()) subscriptions += loop.On(EPhase::Frame, [this] { trace += "late "; });
        trace += "first ";
    });
    loop.Step(0.01f);
    EXPECT_EQ(trace, "first ");
    loop.Step(0.01f);
    EXPECT_EQ(trace, "first first late ");
}

TEST_F(FrameLoopTest, AHookMayRemoveItselfAndOthers) {
    Subscription second;
    Subscription first = loop.On(EPhase::Frame, [&] {
        trace += "first ";
        first.End();
        second.End();
    });
    second = loop.On(EPhase::Frame, [&] { trace += "second "; });
    subscriptions += loop.On(EPhase::Frame, [&] { trace += "third "; });
    loop.Step(0.01f);
    loop.Step(0.01f);
    EXPECT_EQ(trace, "first third third ");
}

TEST_F(FrameLoopTest, AThrowingHookDoesNotStopOthers) {
    LogCapture log;
    subscriptions += loop.On(EPhase::Frame, [] { throw std::runtime_error("[Bad] broke"); });
    subscriptions += loop.On(EPhase::Frame, [this] { trace += "next"; });
    loop.Step(0.01f);
    EXPECT_EQ(trace, "next");
    EXPECT_EQ(log.Errors(), std::vector<std::string>{"[Bad] broke"});
}

} // namespace
