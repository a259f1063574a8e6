// Processes that go on while the game is closed have an end time, `Timestamp`, which is saved, and the seconds left,
// `Countdown`, which everybody reads. These systems keep the two together, in each context that has them.
#pragma once

#include "engine/ecs/interval_execute_system.h"
#include "engine/ecs/reactive_system.h"
#include "engine/time/date_time.h"

/// Whole seconds; 0 for a time that is over.
float CalcCountdownByEndTimestamp(int64_t end, const IDateTimeService& dateTimeService);

/// Time without frames counts too, as it does while the game is closed. Runs before new end times become seconds: these
/// know of it already.
template <class TContext, class TEntity = EntityOf<TContext>>
class MissedTimeSystem final : public IExecuteSystem, public ITearDownSystem {
public:
    MissedTimeSystem(TContext& context, Clock& clock)
        : clock_(clock), group_(context.GetGroup(
                             TContext::Matcher::AllOf(TContext::Matcher::Countdown(), TContext::Matcher::Timestamp())
                                 .NoneOf(TContext::Matcher::Destroyed()))) {}

    void Execute() override {
        double total = clock_.MissedTime();
        auto missed = static_cast<float>(total - std::exchange(counted_, total));
        if (missed <= 0) return;
        for (TEntity* entity : group_.GetEntities())
            entity->ReplaceCountdown(std::max(entity->countdown().CurrentTimeS - missed, 0.f));
    }
    /// The last save holds it as well.
    void TearDown() override { Execute(); }

private:
    const Clock& clock_;
    Group<TEntity> group_;
    double counted_ = clock_.MissedTime();
};

/// An end time that is set or changed becomes seconds.
template <class TContext, class TEntity = EntityOf<TContext>>
class TimestampToCountdownSystem final : public AEachReactiveSystem<TEntity> {
public:
    TimestampToCountdownSystem(TContext& context, IDateTimeService& dateTimeService)
        : AEachReactiveSystem<TEntity>(context), dateTime_(dateTimeService) {}

protected:
    Trigger<TEntity> GetTrigger() const override { return TContext::Matcher::Timestamp().Added(); }
    void ExecuteOne(TEntity& entity) override {
        entity.ReplaceCountdown(CalcCountdownByEndTimestamp(entity.timestamp(), dateTime_));
    }

private:
    IDateTimeService& dateTime_;
};

/// The seconds run down, and go one step after they were over.
template <class TContext, class TEntity = EntityOf<TContext>>
class CountdownSystem final : public IExecuteSystem {
public:
    CountdownSystem(TContext& context, ITimeProvider& timeProvider)
        : time_(timeProvider),
          group_(context.GetGroup(
              TContext::Matcher::AllOf(TContext::Matcher::Countdown()).NoneOf(TContext::Matcher::Destroyed()))) {}

    void Execute() override {
        float passed = time_.DeltaTime();
        for (TEntity* entity : group_.GetEntities()) {
            float left = entity->countdown().CurrentTimeS;
            entity->ReplaceCountdown(left - passed);
            if (left <= 0) entity->RemoveCountdown();
        }
    }

private:
    ITimeProvider& time_;
    Group<TEntity> group_;
};

/// With the seconds goes the end time.
template <class TContext, class TEntity = EntityOf<TContext>>
class RemoveTimestampWithCountdownSystem final : public AEachReactiveSystem<TEntity> {
public:
    explicit RemoveTimestampWithCountdownSystem(TContext& context) : AEachReactiveSystem<TEntity>(context) {}

protected:
    Trigger<TEntity> GetTrigger() const override {
        return TContext::Matcher::Countdown().Removed().If(TContext::Matcher::Timestamp());
    }
    void ExecuteOne(TEntity& entity) override { entity.RemoveTimestamp(); }
};
