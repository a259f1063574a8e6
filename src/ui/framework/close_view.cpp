/*
 * Connects the button of a CloseView: a press closes the window of the Local layer and then gives
 * the ad service the chance to show an interstitial.
 */
#include "ui/framework/close_view.h"

#include "engine/container/named_services.h"
#include "engine/signals/signal_bus.h"
#include "engine/windows/window.h"
#include "services/ads/ads_service.h"

REGISTER_COMPONENT(CloseView)

namespace {

class CloseViewController final : public Extends<UiController<CloseView>, IInitializable> {
public:
    void Initialize() override {
        pressed_ = View().ButtonClose->onClick.Add([this] {
            CloseWindow(bus_, EWindowLayer::Local);
            interstitial_.TryDisplayAdAfterClosed();
        });
    }

private:
    IInterstitialAdUIResolver& interstitial_ = Need();
    SignalBus& bus_ = Need();
    // Kept as a member, because the listener lasts only as long as its subscription.
    Subscription pressed_;
};
REGISTER_UI(CloseViewController)

} // namespace
