/*
 * Declares a service that subscribes in `Initialize` and lets go of the subscription after the
 * first complete purchase or in `Dispose`, whichever comes first.
 */
#pragma once

#include "engine/device/installation.h"
#include "engine/signals/signal_bus.h"
#include "services/purchases/purchases.h"

/// Reports the first purchase of an installation.
class FirstPurchaseEventService final : public Implements<IInitializable, IDisposable> {
public:
    FirstPurchaseEventService(IPlayerPrefsManager& playerPrefs, IFirstStartService& firstStart,
                              IDateTimeService& dateTime, SignalBus& signalBus)
        : playerPrefs_(playerPrefs), firstStart_(firstStart), dateTime_(dateTime), bus_(signalBus) {}
    void Initialize() override;
    void Dispose() override { purchases_.End(); }

private:
    void HandleInAppPurchase(const SignalInAppPurchase& signal);

    IPlayerPrefsManager& playerPrefs_;
    IFirstStartService& firstStart_;
    IDateTimeService& dateTime_;
    SignalBus& bus_;
    // Stays empty if an earlier session has already reported a purchase, since `Initialize` then
    // returns early.
    Subscription purchases_;
};
