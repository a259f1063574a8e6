// Asks whether the player agrees to personalised ads.

#include "engine/canvas/controls.h"
#include "engine/container/named_services.h"
#include "engine/device/device.h"
#include "engine/signals/windows.h"
#include "engine/windows/window.h"
#include "model/signals/prompts.h"
#include "services/analytics/analyticable.h"

// Shows a consent dialog and passes the player's choice back through callbacks.
// SignalDisplayConsent carries these callbacks, and the controller stores the signal until the
// accept or refuse button runs the matching one. The controller closes the window but does not
// open it.
struct ConsentWindow final : WindowBase, IPopUp {
    ConsentWindow() : WindowBase("ConsentWindow", {"MediationConsentDialogController"}) {}
};
REGISTER_UI(ConsentWindow)

namespace {

class MediationConsentDialogView final : public Extends<UiView, IAnalyticable> {
public:
    Ref<Button> ButtonAccept, ButtonRefuse, ButtonOpenPrivacy;
    std::string privacyPage; // of the ad network
    std::vector<AnalyticControl> AnalyticControls() override {
        return {{ButtonAccept.Get(), "accept"}, {ButtonRefuse.Get(), "refuse"}, {ButtonOpenPrivacy.Get(), "privacy"}};
    }
    DERIVED_FIELDS(MediationConsentDialogView, UiView, (ButtonAccept, Part()), (ButtonRefuse, Part()),
                   (ButtonOpenPrivacy, Part()), (privacyPage, Required()))
};
REGISTER_COMPONENT(MediationConsentDialogView)

/// Only the latest question is answered, and only once.
class MediationConsentDialogController final
    : public Extends<UiController<MediationConsentDialogView>, IInitializable> {
public:
    void Initialize() override {
        // An earlier question that is still open is dropped silently: neither of its callbacks
        // runs.
        subscriptions_ += bus_.Subscribe<SignalDisplayConsent>(
            [this](const SignalDisplayConsent& question) { question_ = question; });
        subscriptions_ += View().ButtonAccept->onClick.Add([this] { Answer(&SignalDisplayConsent::Accept); });
        subscriptions_ += View().ButtonRefuse->onClick.Add([this] { Answer(&SignalDisplayConsent::Refuse); });
        // Leaves question_ and the window as they are, so the player can still accept or refuse
        // after opening the page.
        subscriptions_ += View().ButtonOpenPrivacy->onClick.Add([this] { device_.OpenUrl(View().privacyPage); });
    }

private:
    // Closing comes first, so a window opened by the callback is not closed again. The question is
    // moved out before the call, so a second click finds no callback, and a new question fired by
    // the callback is not erased. An empty callback is skipped.
    void Answer(std::function<void()> SignalDisplayConsent::*answer) {
        CloseWindow(bus_, EWindowLayer::Local);
        auto question = std::exchange(question_, {});
        if (question.*answer) (question.*answer)();
    }

    SignalBus& bus_ = Need();
    IDevice& device_ = Need();
    SignalDisplayConsent question_;
    Subscriptions subscriptions_;
};
REGISTER_UI(MediationConsentDialogController)

} // namespace
