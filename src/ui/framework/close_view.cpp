#include "ui/framework/close_view.h"

#include "engine/container/named_services.h"

REGISTER_COMPONENT(CloseView)
REGISTER_UI(CloseViewController)

void CloseViewController::Initialize() {
    pressed_ = View().ButtonClose->onClick.Add([this] {
        CloseWindow(bus_, EWindowLayer::Local);
        interstitial_.TryDisplayAdAfterClosed();
    });
}
