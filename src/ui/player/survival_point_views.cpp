/*
 * Shows the player's survival points and a panel with the limit on earning them. The balance views
 * are linked to the player entity, while the panel is linked to a separate limit entity. A button
 * on the balance asks the limit controller to show the panel, and the plus button there leads on
 * to the exchange of coins. Each view draws the existing values when it starts to listen, and
 * after that it follows the events.
 */
#include "ui/player/survival_point_views.h"

#include "engine/container/named_services.h"
#include "engine/data/text.h"
#include "engine/data/time_texts.h"
#include "engine/windows/ui_initializable.h"
#include "engine/windows/window.h"
#include "items/transaction_service.h"
#include "model/screen/progress_windows.h"

// --- views ---

void SurvivalPointsLimitView::Listen(AttributeEntity& limit) {
    listening_ += limit.Listen(*this);
    if (limit.hasCountdown()) OnCountdown(limit, limit.countdown().CurrentTimeS);
    // The last argument is 0 because the handler ignores it.
    if (limit.hasSurvivalPointsLimit())
        OnSurvivalPointsLimit(limit, limit.survivalPointsLimit().PointsGain, limit.survivalPointsLimit().TotalLimit, 0);
}
void SurvivalPointsLimitView::OnSurvivalPointsLimit(AttributeEntity&, int pointsGain, int totalLimit, int) {
    TextPointsGain->Value(Format("{0}", pointsGain));
    TextLimit->Value(Format("{0}", totalLimit));
}
void SurvivalPointsLimitView::OnCountdown(AttributeEntity&, float currentTimeS) {
    // The cast drops the fraction, so 59.9 seconds are shown as 59.
    TextResetLimitTime->Value(TimeUtils::SecondsToFormattedString(static_cast<int64_t>(currentTimeS)));
}

void ASurvivalPointsView::Listen(AttributeEntity& player) {
    listening_ += player.Listen(*this);
    if (player.hasSurvivalPoints()) OnSurvivalPoints(player, player.survivalPoints());
}
void ASurvivalPointsView::OnSurvivalPoints(AttributeEntity&, int value) { TextCount->Value(Format("{0}", value)); }
// `Listen` in the base class calls this override too, so the number on the panel is already set
// when the player is linked.
void SurvivalPointsView::OnSurvivalPoints(AttributeEntity& player, int value) {
    ASurvivalPointsView::OnSurvivalPoints(player, value);
    // The panel listens to the limit entity and gets no events about the player's points, so its
    // balance is written from here.
    limit_->TextBalance->Value(Format("{0}", value));
}

// --- controllers ---

namespace {

class SurvivalPointsLimitViewController final
    : public Extends<UiController<SurvivalPointsLimitView>, IUiInitializable> {
public:
    void InitializeUi() override {
        Hide();
        View().Link(*attribute_.survivalPointsLimitEntity());
        pressed_ += View().ButtonHideLimit->onClick.Add([this] { Hide(); });
        pressed_ += View().ButtonPlus->onClick.Add([this] {
            Hide();
            // Asks for the smallest amount on sale. The callback runs only after an exchange, so
            // the panel returns then, but stays hidden if the player closes the popup without
            // buying.
            exchange_.Show(prices_.SurvivalPointsExchange(), [this](int) { Show(); });
        });
    }
    /// Does nothing if the window in front does not contain this view. Otherwise the limit would appear in a window
    /// behind it.
    void Show() { View().Root->SetActive(InFocus()); }
    void Hide() { View().Root->SetActive(false); }

protected:
    // Without this, the panel would still be open when its window is shown again.
    void OnHide() override { Hide(); }

private:
    AttributeContext& attribute_ = Need();
    ITransactionBase& prices_ = Need();
    ICoinsToSurvivalPointsConvertViewController& exchange_ = Need();
    Subscriptions pressed_;
};
REGISTER_UI(SurvivalPointsLimitViewController)

template <class TView>
class ASurvivalPointsViewController : public Extends<UiController<TView>, IUiInitializable> {
public:
    void InitializeUi() override {
        this->View().Link(*attribute_.playerEntity());
        // In a window that does not contain the limit panel this press has no effect, because
        // `Show` checks the focus.
        pressed_ = this->View().ButtonShowLimit->onClick.Add([this] { limit_.Show(); });
    }

private:
    AttributeContext& attribute_ = Need();
    SurvivalPointsLimitViewController& limit_ = Need();
    Subscription pressed_;
};
struct SmallSurvivalPointsViewController final : ASurvivalPointsViewController<SmallSurvivalPointsView> {};
REGISTER_UI(SmallSurvivalPointsViewController)

struct SurvivalPointsViewController final : ASurvivalPointsViewController<SurvivalPointsView> {};
REGISTER_UI(SurvivalPointsViewController)

} // namespace

REGISTER_COMPONENT(SurvivalPointsLimitView)
REGISTER_COMPONENT(SmallSurvivalPointsView)
REGISTER_COMPONENT(SurvivalPointsView)
