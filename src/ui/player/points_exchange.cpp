/*
 * Sells survival points or perk points for coins in a popup. `Show` works out an offer, keeps it
 * together with the caller's callback, writes both amounts and opens the window. The convert
 * button starts a coin transaction, and its success callback gives the points, closes the window
 * and tells the caller. The shared template holds this flow, while the two controllers supply the
 * price, the way to give the points and the source of the transaction.
 */
#include "ui/player/points_exchange.h"

#include "engine/container/named_services.h"
#include "engine/data/text.h"
#include "engine/signals/signal_bus.h"
#include "engine/signals/windows.h"
#include "engine/windows/window.h"
#include "items/transaction_service.h"
#include "model/screen/progress_windows.h"

namespace {

struct CoinsToSurvivalPointsConvertWindow final : WindowBase, IPopUp {
    CoinsToSurvivalPointsConvertWindow()
        : WindowBase("CoinsToSurvivalPointsConvert", {"CoinsToSurvivalPointsConvertViewController"}) {}
};
REGISTER_UI(CoinsToSurvivalPointsConvertWindow)

struct CoinsToPerkPointsConvertWindow final : WindowBase, IPopUp {
    CoinsToPerkPointsConvertWindow()
        : WindowBase("CoinsToPerkPointsConvert", {"CoinsToPerkPointsConvertViewController"}) {}
};
REGISTER_UI(CoinsToPerkPointsConvertWindow)

struct Offer {
    // The price and what it buys, already rounded, so that the amounts shown are the amounts
    // exchanged.
    int coins, points;
};

/// `TController` is the interface that shows the window.
template <class TView, class TController, class TWindow>
class APointsConvertViewController : public Extends<UiController<TView>, TController, IInitializable> {
public:
    // The buttons are connected once and read the current offer when they are pressed. Closing the
    // window does not call `onComplete`, so the caller hears only of a completed exchange.
    void Initialize() override {
        TView& view = this->View();
        pressed_ += view.buttonConvert->onClick.Add([this] { Convert(); });
        for (Button* button : {view.buttonClose.Get(), view.closeArea.Get()})
            pressed_ += button->onClick.Add([this] { Close(); });
    }
    void Show(int requiredPoints, std::function<void(int)> onComplete) override {
        offer_ = OfferFor(requiredPoints);
        onComplete_ = std::move(onComplete);
        this->View().textCoinsConverted->Value(Format("{0}", offer_.coins));
        this->View().textPointsGiven->Value(Format("{0}", offer_.points));
        OpenWindow<TWindow>(bus_, EWindowLayer::Local);
    }

protected:
    /// Returns an offer for at least `requiredPoints`, and at least the smallest amount for sale.
    virtual Offer OfferFor(int requiredPoints) const = 0;
    // Called only from the success callback of the coin transaction.
    virtual void Gain(int points) = 0;
    virtual EIapSourceType Source() const = 0;

    ITransactionBase& prices_ = Need();
    ITransactionService& transactions_ = Need();

private:
    void Convert() {
        // The points and the callback are copied, because another `Show` would replace both
        // members while this transaction is still under way.
        auto success = [this, points = offer_.points, onComplete = onComplete_] {
            Gain(points);
            // Comes before the callback, because the caller may want to show something that needs
            // its own window in front, as the panel with the survival points limit does.
            Close();
            if (onComplete) onComplete(points);
            return true;
        };
        transactions_.TransactCoins(offer_.coins, success, Source());
    }
    void Close() { this->CloseWindow(bus_, EWindowLayer::Local); }

    SignalBus& bus_ = Need();
    Subscriptions pressed_;
    Offer offer_{};
    std::function<void(int)> onComplete_;
};

class CoinsToSurvivalPointsConvertViewController final
    : public APointsConvertViewController<CoinsToSurvivalPointsConvertView, ICoinsToSurvivalPointsConvertViewController,
                                          CoinsToSurvivalPointsConvertWindow> {
protected:
    Offer OfferFor(int requiredPoints) const override { // rounded up to whole coins
        int perCoin = prices_.SurvivalPointsPerCoins();
        // If a coin buys 30 points, the smallest amount is 100 and 50 are required, then (100 +
        // 29) / 30 gives 4 coins, and the player gets 120 points. `perCoin` must be above 0.
        int coins = (std::max(prices_.SurvivalPointsExchange(), requiredPoints) + perCoin - 1) / perCoin;
        return {coins, coins * perCoin};
    }
    void Gain(int points) override { transactions_.GainSurvivalPoints(points, true, "CoinsToSurvivalPointsConvert"); }
    EIapSourceType Source() const override { return EIapSourceType::CoinsToSurvivalPointsConvert; }
};
REGISTER_UI(CoinsToSurvivalPointsConvertViewController)

class CoinsToPerkPointsConvertViewController final
    : public APointsConvertViewController<CoinsToPerkPointsConvertView, ICoinsToPerkPointsConvertViewController,
                                          CoinsToPerkPointsConvertWindow> {
protected:
    Offer OfferFor(int requiredPoints) const override {
        // The price is set for each point, so nothing needs rounding. If the smallest amount is 5,
        // 3 are required and a point costs 10 coins, the offer is 5 points for 50 coins.
        int points = std::max(prices_.PerkPointsExchange(), requiredPoints);
        return {points * prices_.CoinsPerPerkPoint(), points};
    }
    void Gain(int points) override { transactions_.GainPerkPoints(points); }
    EIapSourceType Source() const override { return EIapSourceType::CoinsToPerkPointsConvert; }
};
REGISTER_UI(CoinsToPerkPointsConvertViewController)

} // namespace

REGISTER_COMPONENT(CoinsToSurvivalPointsConvertView)
REGISTER_COMPONENT(CoinsToPerkPointsConvertView)
