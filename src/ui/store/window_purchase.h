// A purchase from a window that sells one thing.
#pragma once

#include "engine/scene/scene_object.h"
#include "engine/signals/signal_bus.h"
#include "engine/windows/window.h"
#include "model/signals/progress.h"
#include "services/purchases/purchases.h"

/// The offer makes room for the news of the purchase. If nothing comes of it, the player can think again; if he has the
/// product, the window closes.
class WindowPurchase final {
public:
    WindowPurchase(AUiController& seller, IPurchaseService& purchases, SignalBus& signalBus)
        : seller_(seller), purchases_(purchases), bus_(signalBus) {}

    void Buy(EProductName product, std::vector<EIapSourceType> sources, SceneObject& offer,
             std::function<void()> bought, std::function<void()> failed = {}) {
        offer.SetActive(false);
        news_ = bus_.Subscribe<SignalInAppPurchase>([=, this, &offer](const SignalInAppPurchase& signal) {
            // The store can fail without a name. What arrives from an earlier purchase is none of this one's business.
            bool isOurs = signal.ProductName == product || signal.ProductName == EProductName::None;
            if (!isOurs || signal.State == EPurchaseState::InProcess) return;
            news_.End();
            if (signal.State == EPurchaseState::Fail) {
                offer.SetActive(true);
                if (failed) failed();
                return;
            }
            seller_.CloseWindow(bus_, EWindowLayer::Local);
            offer.SetActive(true); // the same window may lie farther down, opened twice
            if (auto told = SignalIapSuccessPurchase::Build(product, sources)) bus_.Fire(*told);
            if (bought) bought();
        });
        purchases_.PurchaseProduct(product);
    }

private:
    AUiController& seller_;
    IPurchaseService& purchases_;
    SignalBus& bus_;
    Subscription news_;
};
