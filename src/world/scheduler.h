// Calls that come later, in the time of bodies (`BodiesRest`): what burns, wears or heals, and what becomes of the
// dead. A job ends when its timer is up or when its owner flags it as destroyed; while it is paused no time passes for
// it. None of them is saved.
#pragma once

#include "model/scheduler.h"
#include "model/systems/uid_generator.h"

namespace SchedulerExtensions {

/// Once, after whole seconds.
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

/// Again and again.
inline SchedulerEntity& CreateIntervalAction(SchedulerContext& context, std::function<void()> action, int intervalSec,
                                             std::optional<Uid> uid = {}) {
    auto& job = context.CreateEntity();
    job.AddUid(uid ? *uid : UidGenerator::Next());
    job.AddIntervalAccumulator(0);
    job.AddScheduledAction(std::move(action));
    job.AddIntervalSec(intervalSec);
    return job;
}

/// Again and again, and for the last time when the timer is up.
inline SchedulerEntity& CreateIntervalActionWithTimer(SchedulerContext& context, std::function<void()> action,
                                                      int intervalSec, int timerSec, std::optional<Uid> uid = {}) {
    auto& job = CreateIntervalAction(context, std::move(action), intervalSec, uid);
    job.AddAccumulator(0);
    job.AddTimerSec(timerSec);
    return job;
}

/// Again and again; `elapsedSec` is noted for whoever asks.
inline SchedulerEntity& CreateIntervalActionWithElapsed(SchedulerContext& context, std::function<void()> action,
                                                        int intervalSec, int elapsedSec, std::optional<Uid> uid = {}) {
    auto& job = CreateIntervalAction(context, std::move(action), intervalSec, uid);
    job.AddElapsedSec(elapsedSec);
    return job;
}

/// The first one that still goes on; null if there is none.
inline SchedulerEntity* GetEntityByName(SchedulerContext& context, const std::string& name) {
    for (SchedulerEntity* job :
         context.GetGroup(SchedulerMatcher::AllOf(SchedulerMatcher::Name()).NoneOf(SchedulerMatcher::Destroyed())))
        if (job->name() == name) return job;
    return nullptr;
}

} // namespace SchedulerExtensions
