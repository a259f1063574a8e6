// Countdowns in whole seconds, and actions that run later.
#pragma once

#include "engine/container/service.h"
#include "engine/streams/pending.h"
#include "engine/streams/stream.h"
#include "engine/time/timers.h"

/// A countdown. Each class that uses one has its own instance.
struct IIntervalTimeManager : Interface {
    /// Sends an event one second after the countdown has reached 0.
    virtual const Stream<>& Elapsed() const = 0;
    /// Sends the seconds that are left: at once within `StartTimer`, then each second.
    virtual const Stream<float>& RemainTimeUpdated() const = 0;
    /// Replaces a countdown that is running.
    virtual void StartTimer(float seconds) = 0;
};

class IntervalTimeManager final : public Implements<IIntervalTimeManager> {
public:
    explicit IntervalTimeManager(Timers& timers) : timers_(timers) {}
    const Stream<>& Elapsed() const override { return elapsed_; }
    const Stream<float>& RemainTimeUpdated() const override { return remainTimeUpdated_; }
    void StartTimer(float seconds) override;

private:
    Timers& timers_;
    Subject<> elapsed_;
    Subject<float> remainTimeUpdated_;
    float remain_ = 0;
    Subscription tick_;
};

struct IScheduledExecutorService : Interface {
    virtual void Schedule(std::function<void()> action, float delay) = 0;
};

/// Runs each action once, after its delay. The destructor drops actions that have not run.
class ScheduledExecutorService final : public Implements<IScheduledExecutorService> {
public:
    explicit ScheduledExecutorService(Timers& timers) : timers_(timers) {}
    void Schedule(std::function<void()> action, float delay) override;

private:
    Timers& timers_;
    Pending waiting_;
};

/// Runs each action immediately, without its delay.
class ScheduledExecutorServiceEmpty final : public Implements<IScheduledExecutorService> {
public:
    void Schedule(std::function<void()> action, float) override {
        if (action) action();
    }
};
