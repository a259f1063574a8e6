/*
 * Fires the message as a signal first, then opens the alert window.
 */
#include "model/signals/prompts.h"

#include "engine/signals/windows.h"

struct AlertWindow;

void ShowAlert(SignalBus& bus, std::string message) {
    bus.Fire(SignalAlert{std::move(message)});
    OpenWindow<AlertWindow>(bus, EWindowLayer::Project);
}
