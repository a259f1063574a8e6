/*
 * Moves scheduler jobs forward: two systems add the frame time to the accumulators, and three
 * reactive systems respond by running the action or ending the job. Replacing an accumulator is
 * what triggers the reactive systems, so a job that is not counted is not woken either. Timers and
 * intervals have separate accumulators, which lets one job use both.
 */
#include "world/scheduler.h"

#include "engine/ecs/interval_execute_system.h"
#include "engine/ecs/reactive_system.h"
#include "model/components/standard.h"
#include "model/game_ecs_systems.h"
#include "world/bodies_rest.h"

namespace {

using M = SchedulerMatcher;

// A paused job leaves the group but keeps its accumulator, so it later goes on from the same time.
static auto Running(SchedulerContext& scheduler, Matcher<SchedulerEntity> accumulator) {
    return scheduler.GetGroup(M::AllOf(M::ScheduledAction(), accumulator)
                                  .AnyOf(M::IntervalSec(), M::TimerSec())
                                  .NoneOf(M::Paused(), M::Destroyed()));
}

// --- counts the time of jobs ---

struct ExecuteScheduledActionSystem final : IExecuteSystem {
    void Execute() override {
        if (BodiesRest(game_)) return;
        // Replaces the component rather than changing it in place, because ATimerSystem waits for
        // that event.
        for (SchedulerEntity* job : jobs_) job->ReplaceAccumulator(job->accumulator() + time_.DeltaTime());
    }

    GameContext& game_ = Need();
    SchedulerContext& scheduler_ = Need();
    // Built from scheduler_, so it must stay declared below it: members are initialized in the
    // order of declaration.
    Group<SchedulerEntity> jobs_ = Running(scheduler_, M::Accumulator());
    ITimeProvider& time_ = Need();
};
REGISTER_GAME_SYSTEM(ExecuteScheduledActionSystem)

struct IntervalAccumulatorSystem final : IExecuteSystem {
    void Execute() override {
        if (BodiesRest(game_)) return;
        for (SchedulerEntity* job : jobs_)
            job->ReplaceIntervalAccumulator(job->intervalAccumulator() + time_.DeltaTime());
    }

    GameContext& game_ = Need();
    SchedulerContext& scheduler_ = Need();
    Group<SchedulerEntity> jobs_ = Running(scheduler_, M::IntervalAccumulator());
    ITimeProvider& time_ = Need();
};
REGISTER_GAME_SYSTEM(IntervalAccumulatorSystem)

// --- runs jobs that are due ---

class ATimerSystem : public AEachReactiveSystem<SchedulerEntity> {
protected:
    using AEachReactiveSystem::AEachReactiveSystem;
    virtual void IsUp(SchedulerEntity& job) = 0;

    Trigger GetTrigger() const final { return M::Accumulator().Added().If(M::TimerSec()).Unless(M::Paused()); }
    void ExecuteOne(SchedulerEntity& job) final {
        if (job.accumulator() >= static_cast<float>(job.timerSec())) IsUp(job);
    }
};
struct TimerSystem final : ATimerSystem {
    // For a job that also has an interval, this is the extra last call. With an interval of 2 and
    // a timer of 5, calls come at about 2, 4 and 5 seconds.
    void IsUp(SchedulerEntity& job) override { job.scheduledAction()(); }
};
REGISTER_GAME_SYSTEM(TimerSystem)

struct ElapsedSystem final : ATimerSystem {
    // Makes a timer run once. If the job stayed alive, its accumulator would keep growing and
    // TimerSystem would call the action again on each change.
    void IsUp(SchedulerEntity& job) override { job.isDestroyed(true); }
};
REGISTER_GAME_SYSTEM(ElapsedSystem)

struct IntervalSystem final : AEachReactiveSystem<SchedulerEntity> {
    Trigger GetTrigger() const override {
        return M::IntervalAccumulator().Added().If(M::IntervalSec()).Unless(M::Paused());
    }
    /// Runs at most once a frame. After a long frame, the missing calls follow in the next ones.
    void ExecuteOne(SchedulerEntity& job) override {
        auto interval = static_cast<float>(job.intervalSec());
        if (job.intervalAccumulator() < interval) return;
        // Subtracts the interval and does not reset to zero, so no time is lost. With an interval
        // of 1, a count of 2.5 gives a call and leaves 1.5, which is enough for another call in
        // the next frame.
        Silently(job.intervalAccumulator()) -= interval;
        job.scheduledAction()();
    }
};
REGISTER_GAME_SYSTEM(IntervalSystem)

} // namespace
