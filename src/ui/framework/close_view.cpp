#include "ui/framework/close_view.h"

#include "engine/container/named_services.h"
#include "model/signals/windows.h"

REGISTER_COMPONENT(CloseView)
REGISTER_SERVICE(CloseViewController)

void CloseViewController::Initialize() {
    pressed_ = View().ButtonClose->onClick.Add([this] {
        BackWindow(signalBus_, EWindowLayer::Local);
        interstitial_.TryDisplayAdAfterClosed();
    });
}
