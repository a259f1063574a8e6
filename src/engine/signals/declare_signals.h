// Declares signals in a container. They end with the container.
#pragma once

#include "engine/container/container.h"
#include "engine/signals/signal_bus.h"

/// `DeclareSignals<SignalStart, SignalPause>(container);`
/// `DeclareSignals<SignalGameStored>(container, {.subscriberNeeded = false});`
template <class... S>
void DeclareSignals(Container& container, const SignalOptions& options = {}) {
    SignalBus& bus = container.Resolve<SignalBus>();
    (..., container.Keep(bus.Declare<S>(options)));
}
