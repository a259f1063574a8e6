// The window that asks the player to rate the game.

#include "engine/canvas/controls.h"
#include "engine/container/named_services.h"
#include "engine/signals/signal_bus.h"
#include "engine/signals/windows.h"
#include "engine/windows/window.h"
#include "services/review/app_review.h"

namespace {

// Opens the rating window on request and reports what the player does with it. The controller
// listens for SignalOpenRateUsWindow, keeps the command that comes with it and opens the window.
// Listeners then get the state Impression, followed by Close or Click.
struct RateUsWindow;

class RateUsView final : public UiView {
public:
    Ref<Text> rateUsMessageText, rateUsButtonText;
    Ref<Button> closeButton, rateUsButton;
    DERIVED_FIELDS(RateUsView, UiView, (rateUsMessageText, Part()), (rateUsButtonText, Part()), (closeButton, Part()),
                   (rateUsButton, Part()))
};
REGISTER_COMPONENT(RateUsView)

class RateUsController final : public Extends<UiController<RateUsView>, IInitializable, IDisposable> {
public:
    void Initialize() override {
        subscriptions_ += View().closeButton->onClick.Add([this] { Close(ERateUsState::Close); });
        subscriptions_ += View().rateUsButton->onClick.Add([this] {
            // The request may come without a command. If there is one, it runs before the window
            // closes and before Click is fired.
            if (rateUsCommand_) rateUsCommand_();
            Close(ERateUsState::Click);
        });
        // Subscribed from the start and not in OnShow, because the request arrives while the
        // window is still closed.
        subscriptions_ += bus_.Subscribe<SignalOpenRateUsWindow>([this](const SignalOpenRateUsWindow& signal) {
            rateUsCommand_ = signal.RateUsCommand;
            OpenWindow<RateUsWindow>(bus_, EWindowLayer::Local);
        });
    }
    // The handlers capture this, so they have to end before the controller does.
    void Dispose() override { subscriptions_.Clear(); }

private:
    /// The player is asked only once.
    void OnShow() override {
        // Told on showing, so the request counts as made whichever button follows.
        appReviewService_.ReviewComplete();
        bus_.Fire(SignalRateUsState{ERateUsState::Impression});
    }
    void Close(ERateUsState state) {
        CloseWindow(bus_, EWindowLayer::Local);
        bus_.Fire(SignalRateUsState{state});
    }

    IAppReviewService& appReviewService_ = Need();
    SignalBus& bus_ = Need();
    Subscriptions subscriptions_;
    std::function<void()> rateUsCommand_; // from the latest request
};
REGISTER_UI(RateUsController)

struct RateUsWindow final : WindowBase, IPopUp {
    RateUsWindow() : WindowBase("RateUs", {"RateUsController"}) {}
};
REGISTER_UI(RateUsWindow)

} // namespace
