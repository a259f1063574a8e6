// A purchase from a window that sells one product.
#pragma once

#include "engine/loading/loading_progress.h"
#include "engine/scene/scene_object.h"
#include "engine/signals/signal_bus.h"
#include "engine/windows/window.h"
#include "model/game.h"
#include "model/signals/progress.h"
#include "services/purchases/purchases.h"
#include "train/locomotive_service.h"
#include "world/game_extensions.h"

/// Buys a product and reports the result to the window. The offer is hidden until the store answers. If the purchase
/// fails, the player can decide again. If it succeeds, the window closes and `bought` runs.
/// The store may take a while. If the player has died, set out or left the window by then, they keep the product and
/// `boughtTooLate` runs instead.
class WindowPurchase final {
public:
    struct Ends {
        std::function<void()> bought, boughtTooLate, failed;
    };

    WindowPurchase(AUiController& seller, IPurchaseService& purchases, SignalBus& signalBus)
        : seller_(seller), purchases_(purchases), bus_(signalBus) {}

    void Buy(EProductName product, std::vector<EIapSourceType> sources, SceneObject& offer, Ends ends) {
        offer.SetActive(false);
        bool wasAboard = IsAboard();
        news_ = bus_.Subscribe<SignalInAppPurchase>([=, this, &offer](const SignalInAppPurchase& signal) {
            // The store may report a failure without a name. Other names belong to earlier purchases.
            bool isOurs = signal.ProductName == product || signal.ProductName == EProductName::None;
            if (!isOurs || signal.State == EPurchaseState::InProcess) return;
            news_.End();
            if (signal.State == EPurchaseState::Fail) {
                offer.SetActive(true);
                if (ends.failed) ends.failed();
                return;
            }
            // If the player was knocked down or has arrived somewhere in the meantime, it is too late for `bought`.
            bool isWanted = seller_.IsActive() && IsUp() && (IsAboard() || !wasAboard);
            seller_.CloseWindow(bus_, EWindowLayer::Local);
            offer.SetActive(true); // the same window may also be open farther down in the stack
            if (auto success = SignalIapSuccessPurchase::Build(product, sources)) bus_.Fire(*success);
            if (auto& next = isWanted ? ends.bought : ends.boughtTooLate) next();
        });
        purchases_.PurchaseProduct(product);
    }

    /// Whether the player is on their feet and not travelling.
    bool IsUp() const {
        const GameEntity* player = game_.playerEntity();
        return player && !Lies(*player) && !loading_.Value();
    }

private:
    bool IsAboard() const { return trains_ && trains_->IsPlayerStayOverLocomotive(); }

    AUiController& seller_;
    IPurchaseService& purchases_;
    SignalBus& bus_;
    GameContext& game_ = Need();
    ILoadingProgressHolder& loading_ = Need();
    ILocomotiveService* trains_ = Need();
    Subscription news_;
};
