/*
 * Tests countdowns and delayed actions on an `Engine` that is stepped by hand, so no real time has
 * to pass.
 */
#include "engine/engine.h"
#include "engine/time/countdowns.h"

#include <gmock/gmock.h>
#include <gtest/gtest.h>

namespace {

using testing::ElementsAre;

TEST(IntervalTimeManagerTest, ATimerReachesZeroAndEndsASecondLater) {
    Engine engine;
    IntervalTimeManager manager(engine.timers);
    std::vector<float> left;
    int elapsed = 0;
    auto updates = manager.RemainTimeUpdated().Subscribe([&](float seconds) { left.push_back(seconds); });
    auto end = manager.Elapsed().Subscribe([&] { elapsed++; });
    manager.StartTimer(9);
    engine.Step(0.25f);
    // Drops the 9 of the first countdown. A tick that survived the restart would show up among the
    // values below.
    left.clear();
    manager.StartTimer(3);
    auto run = [&](float seconds) {
        for (float t = 0; t < seconds; t += 0.25f) engine.Step(0.25f);
    };
    // 15 frames reach the ticks at 1, 2 and 3 s, but not the one at 4 s that sends the event.
    run(3.75f);
    EXPECT_THAT(left, ElementsAre(3, 2, 1, 0));
    EXPECT_EQ(elapsed, 0);
    run(5);
    EXPECT_EQ(elapsed, 1);
}

TEST(ScheduledExecutorTest, DropsWaitingActionsWhenItEnds) {
    Engine engine;
    std::string trace;
    {
        ScheduledExecutorService executor(engine.timers);
        executor.Schedule([&] { trace += 'a'; }, 0.1f);
        executor.Schedule([&] { trace += 'b'; }, 5);
        engine.Step(0.2f);
    }
    // Another 6 s, well past the delay of 5 s, with the executor already gone.
    for (int i = 0; i < 30; i++) engine.Step(0.2f);
    EXPECT_EQ(trace, "a");
}

} // namespace
