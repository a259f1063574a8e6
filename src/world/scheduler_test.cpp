/*
 * Runs timer and interval jobs through five simulated seconds and compares which of them ran in
 * each. Every job appends its letter to one shared string, which is cleared before a second and
 * stored after it.
 */
#include "world/scheduler.h"

#include "model/components/standard.h"
#include "model/system_harness.h"

#include <gtest/gtest.h>

TEST(Scheduler, EachTypeOfJobRunsAtItsTimes) {
    UidGenerator uids;
    SystemHarness world({"scheduler.cpp", "EngineTimeProvider"});
    world.container->Bind<Clock>().FromInstance(world.clock);
    std::string ran;
    auto note = [&](std::string name) { return [&ran, name] { ran += name; }; };
    auto& context = world.contexts.scheduler();
    world.Frames();
    SchedulerExtensions::CreateTimerAction(context, note("t"), 2).AddName("timer");
    auto& endless = SchedulerExtensions::CreateIntervalAction(context, note("i"), 1);
    SchedulerExtensions::CreateIntervalActionWithTimer(context, note("w"), 2, 3);
    auto& paused = SchedulerExtensions::CreateTimerAction(context, note("p"), 1);
    paused.isPaused(true);
    EXPECT_TRUE(SchedulerExtensions::GetEntityByName(context, "timer"));

    std::vector<std::string> bySecond;
    for (int second = 0; second < 5; second++) {
        // The delay of 1 doesn't run down during the pause: "p" is first seen in the fourth
        // second, right after this.
        if (second == 3) paused.isPaused(false);
        if (second == 4) endless.isDestroyed(true);
        ran.clear();
        world.Frames(4, 0.25f);
        // Sorting keeps the order of jobs within a second out of the comparison.
        std::ranges::sort(ran);
        bySecond.push_back(ran);
    }
    EXPECT_EQ(bySecond, (std::vector<std::string>{"i", "itw", "iw", "ip", ""}));
    EXPECT_EQ(context.Count(), 0);
}
