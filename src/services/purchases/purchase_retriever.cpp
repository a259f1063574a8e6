/*
 * Asks the analytics for the number of past purchases and marks the player as paying if there are
 * some. An answer, an error or the time limit ends the wait.
 */
#include "services/purchases/purchase_retriever.h"

#include "engine/log/log.h"

void MobilePurchaseRetriever::RestorePurchases(std::function<void()> complete) {
    complete_ = std::move(complete);
    WaitNoLonger();
    if (analytics_.IsReady()) Ask();
    else subscriptions_ += analytics_.OnReady().First().Subscribe([this] { Ask(); });
}

// Called again by `Ask`, so that waiting for the analytics does not shorten the time for the
// answer.
void MobilePurchaseRetriever::WaitNoLonger() {
    limit_ = timers_.After(
        3, [this] { Finish(); }, TimeIn::Unscaled);
}

void MobilePurchaseRetriever::Ask() {
    WaitNoLonger();
    IPurchaseVzService& purchases = analytics_.Purchases();
    subscriptions_ += purchases.OnTotalPurchases().Subscribe([this](int16_t count) {
        Log::Info("[MobilePurchaseRetriever]: OnTotalPurchases: {0}", count);
        if (count > 0) revenue_.SetPlayerType(ERevenueTargetingType::Paying);
        Finish();
    });
    subscriptions_ += purchases.OnError().Subscribe([this](const std::string& error) {
        Log::Error("{0}", error);
        Finish();
    });
    purchases.RetrieveTotalPurchases();
}

void MobilePurchaseRetriever::Finish() {
    Dispose();
    // Empties `complete_` before the call, so the callback runs only once per restore.
    if (auto complete = std::exchange(complete_, nullptr)) complete();
}
