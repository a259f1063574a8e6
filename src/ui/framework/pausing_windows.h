// Stops the game while certain windows are open.
#pragma once

#include "engine/container/service.h"
#include "engine/signals/signal_bus.h"
#include "model/systems/reward_debts.h"

class Clock;
class Timers;
class IBootstrap;

/// Stops the systems and the clock for as long as any window needs a pause.
class GameStateService final : public Implements<IInitializable, IDisposable> {
public:
    void Initialize() override;
    void Dispose() override;

private:
    void HaltOnceWhole();
    void Halt(bool halts);

    SignalBus& bus_ = Need();
    IBootstrap& bootstrap_ = Need();
    Clock& clock_ = Need();
    Timers& timers_ = Need();
    RewardDebts& debts_ = Need();
    Subscription subscription_, settling_;
    int pausing_ = 0;
    std::optional<float> speed_; // the clock's speed before the pause
};
