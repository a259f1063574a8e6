// Windows that stop the game.
#pragma once

#include "engine/container/service.h"
#include "engine/signals/signal_bus.h"

class IBootstrap;

/// The whole game halts as long as anybody wants it to.
class GameStateService final : public Implements<IInitializable> {
public:
    void Initialize() override;

private:
    SignalBus& bus_ = Need();
    IBootstrap& bootstrap_ = Need();
    Subscription subscription_;
    int pausing_ = 0;
};
