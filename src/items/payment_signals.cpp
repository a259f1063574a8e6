// Offers to pay, purchases, and the exchange of coins for points.
#include "model/components/execute_action.h"
#include "model/components/progress.h"
#include "model/components/reward_vo.h"
#include "model/components/standard.h"
#include "model/game_ecs_systems.h"
#include "model/screen/news.h"
#include "model/screen/progress_windows.h"
#include "model/systems/forward_system.h"
#include "services/purchases/catalogue.h"

// Names are enough here: the windows serve as template arguments, and nothing below uses their
// members or size.
struct ActionForAdWindow;
class ActionForCoinsWindow;
struct ActionForSurvivalPointsWindow;
struct FrictionlessIapPurchaseWindow;
struct IapPurchaseWindow;
struct VideoAdOrCoinsWindow;
struct VideoAdOrKeysWindow;

namespace {

using M = SignalMatcher;
using S = SignalEntity;

// --- offers to pay for an action ---

struct SignalExecuteActionForAdSystem final
    : AForwardSystem<M::SignalExecuteActionForAd, &S::signalExecuteActionForAd, ActionForAdWindow> {};
// The template arguments make up the whole system: the matcher that selects the signal, the member
// that reads its data, and the window it is meant for. The matcher and the member must name the
// same signal.
REGISTER_GAME_SYSTEM(SignalExecuteActionForAdSystem)

struct SignalExecuteActionForCoinsSystem final
    : AForwardSystem<M::SignalExecuteActionForCoins, &S::signalExecuteActionForCoins, ActionForCoinsWindow> {};
REGISTER_GAME_SYSTEM(SignalExecuteActionForCoinsSystem)

struct SignalExecuteActionForAdsOrCoinsSystem final
    : AForwardSystem<M::SignalExecuteActionForAdsOrCoins, &S::signalExecuteActionForAdsOrCoins, VideoAdOrCoinsWindow> {
};
REGISTER_GAME_SYSTEM(SignalExecuteActionForAdsOrCoinsSystem)

struct SignalExecuteActionForKeysSystem final
    : AForwardSystem<M::SignalExecuteActionForAdOrKeys, &S::signalExecuteActionForAdOrKeys, VideoAdOrKeysWindow> {};
// Handles the signal that offers an ad or keys, although the system's name mentions only keys.
REGISTER_GAME_SYSTEM(SignalExecuteActionForKeysSystem)

struct SignalExecuteActionForSurvivalPointsSystem final
    : AForwardSystem<M::SignalExecuteActionForSurvivalPoints, &S::signalExecuteActionForSurvivalPoints,
                     ActionForSurvivalPointsWindow> {};
REGISTER_GAME_SYSTEM(SignalExecuteActionForSurvivalPointsSystem)

// --- the store ---

struct SignalOpenIapSystem final : AForwardSystem<M::SignalOpenIap, &S::signalOpenIap, IapPurchaseWindow> {};
REGISTER_GAME_SYSTEM(SignalOpenIapSystem)

/// Offers what the player is short of. Right after the purchase, offers a pack of coins too, unless that would
/// interrupt the player.
struct SignalFrictionPurchaseSystem final : ACommandSystem<M::SignalFrictionPurchase> {
    void CarryOut(SignalEntity& signal) override {
        auto& [reward, successAction, source] = signal.signalFrictionPurchase();
        // The window is opened through the bus, and its content is then passed to the controller
        // in the last step.
        OpenWindow<FrictionlessIapPurchaseWindow>(bus_, EWindowLayer::Local);
        // This callback may run after the signal is gone, so it copies successAction and source,
        // which are only references into the signal. The services are captured by reference and
        // must outlive the window.
        auto bought = [&signals = signal_, &products = catalogue_, &news = news_, successAction = successAction,
                       source = source](int amount) {
            // The purchase is completed first, so the player has what was missing before any
            // further offer appears.
            if (successAction) successAction(amount);
            // Asked at the moment of purchase, not when the window opens, because the player's
            // situation may have changed in between.
            if (!news.MayInterrupt()) return;
            // If the catalogue lacks the pack, the extra offer is dropped. Otherwise
            // SignalOpenIapSystem picks up the new signal, and AfterIap marks where the offer came
            // from.
            if (auto* coins = products.GetProduct(EProductName::Coins_250))
                signals.CreateEntity().AddSignalOpenIap(
                    {coins->productName, {source, EIapSourceType::AfterIap}, {}, {}});
        };
        window_.Open(bought, reward, {source});
    }

    SignalContext& signal_ = Need();
    INews& news_ = Need();
    SignalBus& bus_ = Need();
    IFrictionlessIapPurchaseViewController& window_ = Need();
    IInAppDatabase& catalogue_ = Need();
};
REGISTER_GAME_SYSTEM(SignalFrictionPurchaseSystem)

struct SignalCoinsToSurvivalPointsConvertSystem final : ACommandSystem<M::SignalCoinsToSurvivalPointsConvert> {
    void CarryOut(SignalEntity& signal) override {
        auto& [points, onComplete] = signal.signalCoinsToSurvivalPointsConvert();
        // Nothing is converted here. The controller receives the points and the callback, and the
        // rest is up to it.
        window_.Show(points, onComplete);
    }

    ICoinsToSurvivalPointsConvertViewController& window_ = Need();
};
REGISTER_GAME_SYSTEM(SignalCoinsToSurvivalPointsConvertSystem)

struct SignalCoinsToPerkPointsConvertSystem final : ACommandSystem<M::SignalCoinsToPerkPointsConvert> {
    void CarryOut(SignalEntity& signal) override {
        auto& [points, onComplete] = signal.signalCoinsToPerkPointsConvert();
        // Works like the conversion to survival points, but through a controller of its own.
        window_.Show(points, onComplete);
    }

    ICoinsToPerkPointsConvertViewController& window_ = Need();
};
REGISTER_GAME_SYSTEM(SignalCoinsToPerkPointsConvertSystem)

} // namespace
