// Windows that stop the game.
#pragma once

#include "engine/container/service.h"
#include "engine/signals/signal_bus.h"

class IBootstrap;

/// The whole game halts and goes on as `SignalPause` says.
class GameStateService final : public Implements<IInitializable> {
public:
    GameStateService(SignalBus& bus, IBootstrap& bootstrap) : bus_(bus), bootstrap_(bootstrap) {}
    void Initialize() override;

private:
    SignalBus& bus_;
    IBootstrap& bootstrap_;
    Subscription subscription_;
};
