// Systems that run at fixed intervals of game time.
#pragma once

#include "engine/container/service.h"
#include "engine/ecs/system.h"

#include <stdexcept>

/// The time that systems use, in seconds.
struct ITimeProvider : Interface {
    virtual float Time() const = 0;
    virtual float DeltaTime() const = 0;
    virtual float FixedDeltaTime() const = 0;
    virtual float TimeScale() const = 0;
};

/// Runs every `interval` seconds, several times in a long frame. The rest of the time counts for the next frame.
class IntervalExecuteSystem : public IExecuteSystem {
public:
    void Execute() override {
        accumulator_ += timeProvider_.DeltaTime();
        while (accumulator_ >= interval_) {
            accumulator_ -= interval_;
            UpdateInterval();
        }
    }

protected:
    explicit IntervalExecuteSystem(float interval, ITimeProvider& timeProvider = Need())
        : timeProvider_(timeProvider), interval_(interval) {
        if (!(interval > 0)) throw std::invalid_argument("An interval must be greater than 0");
    }

    virtual void UpdateInterval() = 0;
    float Interval() const { return interval_; }

private:
    ITimeProvider& timeProvider_;
    const float interval_;
    float accumulator_ = 0;
};
