#pragma once

#include "engine/ecs/interval_execute_system.h"
#include "engine/time/clock.h"

/// The time for all systems of the game. This system runs first. Code that runs before it gets the time of the last
/// frame.
class EngineTimeProvider final : public ITimeProvider, public IExecuteSystem, public IFixedSystem {
public:
    using Interfaces = TypeList<ITimeProvider, ISystem>;
    explicit EngineTimeProvider(Clock& clock) : clock_(clock) {}

    float Time() const override { return time_; }
    float DeltaTime() const override { return deltaTime_; }
    float FixedDeltaTime() const override { return fixedDeltaTime_; }
    float TimeScale() const override { return clock_.TimeScale(); }

    void Execute() override {
        time_ = clock_.Time();
        deltaTime_ = clock_.DeltaTime();
    }
    void Fixed() override { fixedDeltaTime_ = clock_.FixedDeltaTime(); }

private:
    const Clock& clock_;
    float time_ = 0, deltaTime_ = 0, fixedDeltaTime_ = 0;
};
