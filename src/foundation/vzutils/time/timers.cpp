/*
 * Runs a countdown in ticks of one second, and delayed actions whose timers are held by id until
 * they fire.
 */
#include "foundation/vzutils/time/timers.h"

void IntervalTimeManager::StartTimer(float seconds) {
    remain_ = seconds;
    tick_ = timers_.Every(1, [this] {
        // StartTimer(2) reports 2, 1 and 0, and the third tick ends it.
        if (remain_ <= 0) {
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
    int id = next_++;
    waiting_[id] = timers_.After(delay, [this, id, action = std::move(action)] {
        waiting_.erase(id);
        if (action) action();
    });
}
