/*
 * Turns purchase and restore signals into status panels that show either progress or a result with
 * a text and close buttons. The controllers subscribe in Initialize and keep the handlers of the
 * current state in closed_, which is cleared at each change so that old clicks and timers cannot
 * act on the new state. The purchase controller only shows and hides its panel, while the restore
 * controller also opens and closes a window.
 */
#include "ui/store/purchase_status.h"

#include "engine/container/named_services.h"
#include "engine/log/log.h"
#include "engine/signals/signal_bus.h"
#include "engine/signals/windows.h"
#include "engine/time/timers.h"
#include "engine/windows/window.h"
#include "services/purchases/purchases.h"

// Outside the unnamed namespace, because other files open these windows by their classes.

struct IapPurchaseStatusWindow final : WindowBase, IPopUp {
    IapPurchaseStatusWindow() : WindowBase("IapPurchaseStatus", {"ProjectIapPurchaseStatusViewController"}) {}
};
REGISTER_SERVICE(IapPurchaseStatusWindow)

struct RestorePurchaseStatusWindow final : WindowBase {
    RestorePurchaseStatusWindow() : WindowBase("RestorePurchase", {"RestorePurchaseStatusViewController"}) {}
};
REGISTER_SERVICE(RestorePurchaseStatusWindow)

namespace {

/// "InProcess" becomes "in process".
std::string InWords(const std::string& name) {
    std::string words;
    for (char letter : name) {
        // The cast is required, because std::isupper and std::tolower are undefined for negative
        // char values.
        bool begins = std::isupper(static_cast<unsigned char>(letter));
        // No space goes before the first word. Each capital starts a new word, so a run of
        // capitals is split: "IOError" becomes "i o error".
        if (begins && !words.empty()) words += ' ';
        words += begins ? static_cast<char>(std::tolower(static_cast<unsigned char>(letter))) : letter;
    }
    return words;
}

class AIapPurchaseStatusViewController : public Extends<UiController<IapPurchaseStatusView>, IInitializable> {
public:
    void Initialize() override {
        // The panel starts hidden and appears with the first signal that needs it.
        Close();
        purchases_ = bus_.Subscribe<SignalInAppPurchase>([this](const SignalInAppPurchase& signal) { Open(signal); });
    }

private:
    // A completed purchase or one cancelled by the player hides the panel, since there is nothing
    // to explain. Another failure shows the error with working close buttons, and the remaining
    // states show progress and start the wait.
    void Open(const SignalInAppPurchase& signal) {
        Log::Info("[AIapPurchaseStatusViewController] Open: {0}", signal);
        bool isFailed = signal.State == EPurchaseState::Fail;
        // The failure reason may be absent, so it is tested before it is read. A failure without a
        // reason counts as an error, not as a cancellation.
        bool isCancelled =
            isFailed && signal.FailureReason && signal.FailureReason->reason == EStorePurchaseFailure::UserCancelled;
        if (isCancelled || signal.State == EPurchaseState::Complete) return Close();

        IapPurchaseStatusView& view = View();
        view.Root->SetActive(true);
        view.IapStatus->Value("Status: " + InWords(NameOf(signal.State)));
        view.IapStatus->GetObject().SetActive(!isFailed);
        view.IndicatorLoad->SetActive(!isFailed);
        view.AlertElements->SetActive(isFailed);
        view.Late->SetActive(false);
        // Without this, the timer of an earlier wait could still show Late over an error, and
        // repeated failures would pile up close handlers.
        closed_.Clear();
        // The close buttons are not connected during progress, so the panel stays until another
        // signal arrives, which GoOnButton can also cause.
        if (!isFailed) return Wait(signal.ProductName);
        // Prefers the store's own reason and falls back to the general error code.
        std::string error = signal.FailureReason ? NameOf(signal.FailureReason->reason) : NameOf(signal.ErrorCode);
        view.ErrorCode->Value("ErrorCode: " + error);
        for (Button* button : {view.CloseArea.Get(), view.CloseButton.Get()})
            closed_ += button->onClick.Add([this] { Close(); });
    }
    /// If the store does not answer, the player can give up. The selling window then receives a failure.
    void Wait(EProductName product) {
        // Seconds of unscaled time. An answer after 4 seconds clears closed_ and Late never
        // appears; with an answer after 12 seconds, it is visible for the last two.
        constexpr float LongS = 10;
        closed_ += timers_.After(
            LongS, [this] { View().Late->SetActive(true); }, TimeIn::Unscaled);
        // Fires a signal instead of calling Close, so that other subscribers learn of the failure
        // too. This controller receives the same signal, recognises UserCancelled and hides the
        // panel.
        closed_ += View().GoOnButton->onClick.Add([this, product] {
            bus_.Fire(SignalInAppPurchase::Fail(product, InAppPurchaseErrorCode::PurchaseFailed,
                                                EStorePurchaseFailure::UserCancelled));
        });
    }
    void Close() {
        closed_.Clear();
        View().Root->SetActive(false);
    }

    SignalBus& bus_ = Need();
    Timers& timers_ = Need();
    Subscription purchases_;
    // Belongs to the state now on display: the close clicks of an error, or the timer and
    // GoOnButton click of a wait.
    Subscriptions closed_;
};
// Adds nothing to the base; the separate type lets windows name this controller independently of
// the project one.
struct GameIapPurchaseStatusViewController final : AIapPurchaseStatusViewController {};
REGISTER_SERVICE(GameIapPurchaseStatusViewController)

class ProjectIapPurchaseStatusViewController final : public AIapPurchaseStatusViewController {};
REGISTER_SERVICE(ProjectIapPurchaseStatusViewController)

class RestorePurchaseStatusViewController final
    : public Extends<UiController<RestorePurchaseStatusView>, IInitializable> {
public:
    void Initialize() override {
        restores_ =
            bus_.Subscribe<RestorePurchaseSignal>([this](const RestorePurchaseSignal& signal) { Show(signal.Status); });
    }

private:
    // Only InProgress opens the window. A result changes the panel already on screen, so a restore
    // has to report InProgress first.
    void Show(ERestorePurchaseStatus status) {
        RestorePurchaseStatusView& view = View();
        bool isUnderWay = status == ERestorePurchaseStatus::InProgress;
        view.Root->SetActive(true);
        view.IndicatorLoad->SetActive(isUnderWay);
        view.AlertElements->SetActive(!isUnderWay);
        view.IapStatus->GetObject().SetActive(isUnderWay);
        closed_.Clear();
        if (isUnderWay) {
            view.IapStatus->Value("Status: " + InWords(NameOf(status)));
            return OpenWindow<RestorePurchaseStatusWindow>(bus_, EWindowLayer::Project);
        }
        view.ErrorCode->Value(Format("Restore result: {0}", status));
        // Connected only for a result, so these buttons cannot dismiss the panel while the restore
        // is under way.
        for (Button* button : {view.CloseArea.Get(), view.CloseButton.Get()})
            closed_ += button->onClick.Add([this] { Close(); });
    }
    // Also closes the window, unlike Close of the purchase panel, because Show has opened it.
    void Close() {
        closed_.Clear();
        View().Root->SetActive(false);
        CloseWindow(bus_, EWindowLayer::Project);
    }

    SignalBus& bus_ = Need();
    Subscription restores_;
    Subscriptions closed_;
};
REGISTER_SERVICE(RestorePurchaseStatusViewController)

} // namespace

REGISTER_COMPONENT(IapPurchaseStatusView)
REGISTER_COMPONENT(RestorePurchaseStatusView)
