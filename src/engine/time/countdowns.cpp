/*
 * Builds countdowns and delayed actions on `Timers`.
 */
#include "engine/time/countdowns.h"

void IntervalTimeManager::StartTimer(float seconds) {
    remain_ = seconds;
    tick_ = timers_.Every(1, [this] {
        // `StartTimer(3)` sends 3, then 2, 1 and 0 at the ticks; the fourth tick lands here.
        if (remain_ <= 0) {
            // Ended before the event, so a listener can start a new countdown without losing it
            // here.
            tick_.End();
            elapsed_.Next();
        } else {
            remain_ -= 1;
            remainTimeUpdated_.Next(remain_);
        }
    });
    remainTimeUpdated_.Next(remain_);
}

void ScheduledExecutorService::Schedule(std::function<void()> action, float delay) {
    waiting_.Add([&](std::function<void()> arrived) {
        return timers_.After(delay, [arrived = std::move(arrived), action = std::move(action)] {
            arrived();
            if (action) action();
        });
    });
}
