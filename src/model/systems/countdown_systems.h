// Some processes continue while the game is closed. Each has an end time, `Timestamp`, which is saved, and the seconds
// left, `Countdown`, which other code reads. These systems keep `Countdown` correct, in each context that has both.
#pragma once

#include "engine/ecs/interval_execute_system.h"
#include "engine/ecs/reactive_system.h"
#include "engine/time/date_time.h"

/// Returns whole seconds, or 0 if the time is over.
float CalcCountdownByEndTimestamp(int64_t end, const IDateTimeService& dateTimeService);

/// Subtracts time in which no frames ran, for example while the device slept. Runs before `TimestampToCountdownSystem`,
/// whose new countdowns are already correct.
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
    /// Subtracts the time once more for the save at the end of the match.
    void TearDown() override { Execute(); }

private:
    const Clock& clock_;
    Group<TEntity> group_;
    double counted_ = clock_.MissedTime();
};

/// Sets the countdown when an end time is added or changed.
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

/// Counts down. Removes a countdown one frame after it has reached 0.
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

/// Removes the end time when the countdown has been removed.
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
