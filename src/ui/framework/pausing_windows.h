// Windows that stop the game.
#pragma once

#include "engine/container/service.h"
#include "engine/signals/signal_bus.h"

class IBootstrap;

/// The whole game halts and goes on as `SignalPause` says.
class GameStateService final : public Implements<IInitializable> {
public:
    void Initialize() override;

private:
    SignalBus& bus_ = Need();
    IBootstrap& bootstrap_ = Need();
    Subscription subscription_;
};
