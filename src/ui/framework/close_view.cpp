#include "ui/framework/close_view.h"

#include "engine/container/named_services.h"
#include "engine/signals/windows.h"
#include "model/signals/prompts.h"

REGISTER_COMPONENT(CloseView)
REGISTER_SERVICE(CloseViewController)

void LeaveWindow(SignalBus& signalBus) {
    signalBus.FireIfDeclared(SignalCloseItemInfo());
    BackWindow(signalBus, EWindowLayer::Local);
}

void CloseViewController::Initialize() {
    pressed_ = View().ButtonClose->onClick.Add([this] {
        LeaveWindow(signalBus_);
        interstitial_.TryDisplayAdAfterClosed();
    });
}
