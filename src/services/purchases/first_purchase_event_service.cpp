/*
 * Listens for purchases until the first complete one, reports it with its price and the day of
 * play, and stores a flag so that later sessions do not listen at all.
 */
#include "services/purchases/first_purchase_event_service.h"

#include "engine/container/named_services.h"
#include "model/signals/progress.h"

static constexpr const char* FirstPurchaseKey = "FirstIap";
static constexpr const char* AdCompletedCountBeforeFirstIapKey = "AdCompletedCountBeforeFirstIap";

void FirstPurchaseEventService::Initialize() {
    if (playerPrefs_.HasKey(FirstPurchaseKey)) return;
    purchases_ =
        bus_.Subscribe<SignalInAppPurchase>([this](const SignalInAppPurchase& signal) { HandleInAppPurchase(signal); });
}

void FirstPurchaseEventService::HandleInAppPurchase(const SignalInAppPurchase& signal) {
    if (signal.State != EPurchaseState::Complete || !signal.Product) return;
    int day = 0;
    // Counts full days since the first start: 45 hours give day 1. An unknown start leaves 0.
    if (auto start = firstStart_.GetFirstStartTimeUtc())
        day = static_cast<int>(std::chrono::floor<std::chrono::days>(dateTime_.UtcNow().utc - start->utc).count());
    bus_.Fire(SignalFirstPurchase{0, NameOf(signal.ProductName), signal.Product->price.ToDouble(), day,
                                  playerPrefs_.GetValue(AdCompletedCountBeforeFirstIapKey, 0)});
    // `Initialize` asks only whether this key exists, not for its value.
    playerPrefs_.SetValue(FirstPurchaseKey, true);
    playerPrefs_.Save();
    purchases_.End();
}

REGISTER_SERVICE(FirstPurchaseEventService)
