// A purchase from a window that sells one thing.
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

/// The offer makes room for the news of the purchase. If nothing comes of it, the player can think again; if he has the
/// product, the window closes, and what he wanted it for is done. The store may take its time: who has died, set out or
/// left since then has the product, and nothing more; a seller who has more to do then says so (`boughtTooLate`).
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
            // The store can fail without a name. What arrives from an earlier purchase is none of this one's business.
            bool isOurs = signal.ProductName == product || signal.ProductName == EProductName::None;
            if (!isOurs || signal.State == EPurchaseState::InProcess) return;
            news_.End();
            if (signal.State == EPurchaseState::Fail) {
                offer.SetActive(true);
                if (ends.failed) ends.failed();
                return;
            }
            // A blow that fells him closes the window, and so does each arrival.
            bool isWanted = seller_.IsActive() && IsUp() && (IsAboard() || !wasAboard);
            seller_.CloseWindow(bus_, EWindowLayer::Local);
            offer.SetActive(true); // the same window may lie farther down, opened twice
            if (auto told = SignalIapSuccessPurchase::Build(product, sources)) bus_.Fire(*told);
            if (auto& next = isWanted ? ends.bought : ends.boughtTooLate) next();
        });
        purchases_.PurchaseProduct(product);
    }

    /// On his feet, and no place is loading.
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
