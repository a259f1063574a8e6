// Systems raise signals as entities. These systems forward them to the screen near the end of the frame.
#pragma once

#include "engine/signals/windows.h"
#include "model/signal.h"
#include "model/systems/command_system.h"

/// Fires the signal, then opens the window that shows it.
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
