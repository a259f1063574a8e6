/*
 * Connects signals to the project-level popups for alerts, confirmations and loading. The alert
 * and confirmation controllers subscribe in Initialize; a signal fills the view but does not open
 * the window. The confirmation controller also keeps the pending question until a button, a closed
 * window or a newer question answers it. The load controller opens and closes its window directly,
 * and asks for a pause while it is shown.
 */
#include "ui/popups/popups.h"

#include "engine/container/named_services.h"
#include "model/signals/progress.h"
#include "model/signals/prompts.h"

REGISTER_COMPONENT(AlertView)
REGISTER_COMPONENT(ConfirmationView)
REGISTER_COMPONENT(LoadView)
REGISTER_SERVICE(AlertController)
REGISTER_SERVICE(AlertWindow)
REGISTER_SERVICE(ConfirmationViewController)
REGISTER_SERVICE(ConfirmationWindow)
REGISTER_SERVICE(LoadWindow)

void AlertController::Initialize() {
    subscriptions_ +=
        bus_.Subscribe<SignalAlert>([this](const SignalAlert& signal) { View().Message->Value(signal.Message); });
    for (auto& button : {View().CloseButton, View().CloseArea})
        subscriptions_ += button->onClick.Add([this] { CloseWindow(bus_, EWindowLayer::Project); });
}

void ConfirmationViewController::Initialize() {
    // Captured by copy in the handlers below, because they outlive this call.
    auto cancel = [this] { Answer(&SignalConfirmation::CancelAction); };
    subscriptions_ += bus_.Subscribe<SignalConfirmation>([this, cancel](const SignalConfirmation& signal) {
        // Has to come before question_ is overwritten, or the new question would be cancelled and
        // the old one never answered.
        cancel(); // answers the previous question
        View().Message->Value(signal.Message);
        question_ = signal;
        bool green = signal.ButtonColor == SignalConfirmation::Color::Green;
        View().ImageGreenButton->GetObject().SetActive(green);
        View().ImageRedButton->GetObject().SetActive(!green);
    });
    for (auto& button : {View().CloseButton, View().CloseArea}) subscriptions_ += button->onClick.Add(cancel);
    subscriptions_ += View().ConfirmButton->onClick.Add([this] { Answer(&SignalConfirmation::ExecuteAction); });
    subscriptions_ += bus_.Subscribe<SignalCloseWindow>(
        [cancel](const SignalCloseWindow& closed) {
            if (dynamic_cast<ConfirmationWindow*>(closed.Window)) cancel(); // other code has closed the window
        },
        EWindowLayer::Project);
}

// The pointer to member lets one body serve both CancelAction and ExecuteAction. The window is
// closed before the action runs; in the opposite order, a window opened by the action would be
// closed at once. An empty action is skipped.
void ConfirmationViewController::Answer(std::function<void()> SignalConfirmation::*answer) {
    auto question = std::exchange(question_, {}); // emptied first, because the answer may open the next question
    CloseWindow(bus_, EWindowLayer::Project);
    if (question.*answer) (question.*answer)();
}

namespace {

class LoadController final : public Extends<UiController<LoadView>, ILoadController> {
public:
    bool IsActive() const override { return AUiController::IsActive(); }
    void Show() override { OpenWindow<LoadWindow>(bus_, EWindowLayer::Project); }
    void Close() override { CloseWindow(bus_, EWindowLayer::Project); }
    void ShowAdAlert() override { ShowAlert(bus_, "Add loading failed. \n Check your internet connection."); }

protected:
    // Only a match can be paused.
    void OnShow() override { isPausing_ = bus_.FireIfDeclared(SignalPause{true}); }
    void OnHide() override {
        // The flag holds the result of the pause signal from OnShow, so the game is resumed only
        // after a pause that was delivered. The exchange clears it, so a second hide sends
        // nothing.
        if (std::exchange(isPausing_, false)) bus_.FireIfDeclared(SignalPause{false});
    }

private:
    SignalBus& bus_ = Need();
    bool isPausing_ = false;
};
REGISTER_SERVICE(LoadController)

} // namespace
