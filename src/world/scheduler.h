// Delayed calls, such as burning, wear and healing. Their time stops while `BodiesRest` is true. A job ends when its
// timer is up or when its owner flags it as destroyed. No time passes for a paused job. Jobs are never saved.
#pragma once

#include "model/scheduler.h"
#include "model/systems/uid_generator.h"

namespace SchedulerExtensions {

/// Runs once, after whole seconds.
inline SchedulerEntity& CreateTimerAction(SchedulerContext& context, std::function<void()> action, int timerSec,
                                          std::optional<Uid> uid = {}) {
    auto& job = context.CreateEntity();
    job.AddUid(uid ? *uid : UidGenerator::Next());
    job.AddAccumulator(0);
    job.AddScheduledAction(std::move(action));
    job.AddTimerSec(timerSec);
    job.AddElapsedSec(timerSec);
    return job;
}

/// Runs again and again.
inline SchedulerEntity& CreateIntervalAction(SchedulerContext& context, std::function<void()> action, int intervalSec,
                                             std::optional<Uid> uid = {}) {
    auto& job = context.CreateEntity();
    job.AddUid(uid ? *uid : UidGenerator::Next());
    job.AddIntervalAccumulator(0);
    job.AddScheduledAction(std::move(action));
    job.AddIntervalSec(intervalSec);
    return job;
}

/// Runs again and again, and for the last time when the timer is up.
inline SchedulerEntity& CreateIntervalActionWithTimer(SchedulerContext& context, std::function<void()> action,
                                                      int intervalSec, int timerSec, std::optional<Uid> uid = {}) {
    auto& job = CreateIntervalAction(context, std::move(action), intervalSec, uid);
    job.AddAccumulator(0);
    job.AddTimerSec(timerSec);
    return job;
}

/// Runs again and again. `elapsedSec` is only stored, for other code to read.
inline SchedulerEntity& CreateIntervalActionWithElapsed(SchedulerContext& context, std::function<void()> action,
                                                        int intervalSec, int elapsedSec, std::optional<Uid> uid = {}) {
    auto& job = CreateIntervalAction(context, std::move(action), intervalSec, uid);
    job.AddElapsedSec(elapsedSec);
    return job;
}

/// Returns the first job of that name that has not ended, or null.
inline SchedulerEntity* GetEntityByName(SchedulerContext& context, const std::string& name) {
    for (SchedulerEntity* job :
         context.GetGroup(SchedulerMatcher::AllOf(SchedulerMatcher::Name()).NoneOf(SchedulerMatcher::Destroyed())))
        if (job->name() == name) return job;
    return nullptr;
}

} // namespace SchedulerExtensions
