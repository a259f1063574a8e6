// The rules of play raise signals as entities. Near the end of the frame these systems pass them on to the screen.
#pragma once

#include "engine/signals/windows.h"
#include "model/signal.h"
#include "model/systems/command_system.h"

/// Fires what the signal holds, then opens the window that waits for it.
template <auto* Signal, auto Read, class TWindow>
class AForwardSystem : public ACommandSystem<Signal> {
protected:
    void CarryOut(SignalEntity& signal) final {
        bus_.Fire((signal.*Read)());
        OpenWindow<TWindow>(bus_, EWindowLayer::Local);
    }

private:
    SignalBus& bus_ = Need();
};
