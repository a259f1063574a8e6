// Recognises players who have paid before, when the game starts.
#pragma once

#include "engine/container/service.h"
#include "engine/time/timers.h"
#include "services/analytics/vz_analytics.h"
#include "services/purchases/purchases.h"
#include "services/purchases/revenue_targeting.h"

class MobilePurchaseRetriever final : public Implements<IPurchaseRetriever, IDisposable> {
public:
    MobilePurchaseRetriever(IRevenueTargetingHolder& revenueTargeting, IVzAnalytics& analytics, Timers& timers)
        : revenue_(revenueTargeting), analytics_(analytics), timers_(timers) {}

    void RestorePurchases(std::function<void()> complete) override;
    void Dispose() override {
        limit_.End();
        subscriptions_.Clear();
    }

private:
    /// Starts a limit of three seconds: first for the connection, then again for the answer.
    void WaitNoLonger();
    void Ask();
    void Finish();

    IRevenueTargetingHolder& revenue_;
    IVzAnalytics& analytics_;
    Timers& timers_;
    std::function<void()> complete_;
    Subscription limit_;
    Subscriptions subscriptions_;
};

/// For platforms whose purchases are not counted.
class EmptyPurchaseRetriever final : public Implements<IPurchaseRetriever> {
public:
    void RestorePurchases(std::function<void()> complete) override { complete(); }
};
