/*
 * Shows ads on request and decides when one is due. `Show` opens the load window, starts a time
 * limit and asks the wrapper for an ad. The wrapper's states return through `HandleChangeState`,
 * which shows a loaded ad, closes the window or reports a failure. `Initialize` must run before
 * the first `Show`, or those states do not arrive. The resolvers at the end count windows and
 * combine the conditions for battles.
 */
#include "services/ads/ads_services.h"

#include "engine/container/named_services.h"
#include "engine/log/log.h"

void AbstractAdsService::Initialize() {
    states_ = adWrapper_.SetChangeStateAction(
        [this](EAdState state, const AdRequest& request) { HandleChangeState(state, request); });
}

// The subscriptions are ended because their callbacks hold `this`.
void AbstractAdsService::Dispose() {
    states_.End();
    adResponseLimitTimer_.End();
    check_.End();
}

void AbstractAdsService::Show(const AdRequest& request) {
    if (adWrapper_.IsAdsForbidden()) adWrapper_.RequestAllowAds(request, [this, request] { InternalShow(request); });
    else InternalShow(request);
}

void AbstractAdsService::InternalShow(const AdRequest& request) {
    // The window and the time limit come first, because a ready ad may open within
    // `adWrapper_.Show`, and its `Open` has to close the one and end the other.
    loadAdController_.Show();
    Log::Info("[{0}]  WaitPreload, place: {1}", name_, request.Place ? ToText(*request.Place) : "");
    adResponseLimitTimer_ = timers_.After(
        adResponseLimitTime_,
        [this] {
            Log::Info("[{0}]  WaitPreload, response limit over, _loadAdController.IsActive: {1}", name_,
                      loadAdController_.IsActive());
            // The limit covers the connection check and the loading. If the window is already
            // closed, no failure is reported.
            if (loadAdController_.IsActive()) Fail();
        },
        TimeIn::Unscaled);

    if (adWrapper_.IsLoaded(request)) return adWrapper_.Show(request);
    if (!adWrapper_.NeedsInternet()) return adWrapper_.Preload(request); // `HandleChangeState` shows the loaded ad
    check_ = checker_.Check(
        [this, request] {
            Log::Info("[{0}] InternalShow -> net connection available", name_);
            adWrapper_.Preload(request);
        },
        [this] {
            Log::Info("[{0}] InternalShow -> net connection is not available", name_);
            // Takes the same path as a failed load, which ends the time limit, closes the window
            // and tells the failure.
            HandleChangeState(EAdState::Fail, {});
        });
}

void AbstractAdsService::Fail() {
    loadAdController_.Close();
    TellFailure();
}

// Quiet loads of the wrapper do not call this, so an ad loaded ahead is not shown by itself.
void AbstractAdsService::HandleChangeState(EAdState state, const AdRequest& request) {
    Log::Info("[{0}] HandleChangeState -> newState: {1}", name_, state);
    if (state == EAdState::Preload) return;
    if (state == EAdState::Loaded) return adWrapper_.Show(request); // the time limit ends when the ad opens
    adResponseLimitTimer_.End();
    if (state == EAdState::Fail || state == EAdState::FailToPlay) Fail();
    else if (state == EAdState::Open) loadAdController_.Close();
}

CompleteActionSourceType PaymentFor(const IRevenueTargetingHolder& player, const IRewardVideoService& videos) {
    bool forCoins = player.Type() == ERevenueTargetingType::Paying || !videos.Exist();
    return forCoins ? CompleteActionSourceType::Coins : CompleteActionSourceType::Ads;
}

void InterstitialAdUIResolver::TryDisplayAdAfterClosed() {
    if (revenue_.Type() != ERevenueTargetingType::NonPaying || !interstitials_.Exist()) return;
    // With a setting of 3, two closings only count, and the third starts the count again and shows
    // an ad. Closings that returned above are not counted.
    if (++closeCounter_ < settings_.ShowInterstitialAfterCloseTimes()) return;
    closeCounter_ = 0;
    interstitials_.Show(AdRequest::Create("AfterClose"));
}

bool AdGameResolver::ResolveDisplayAdWhenInventoryOpened() {
    return Count("inventoryOpenedForShowAdsCounter", settings_.ShowInterstitialWhenInventoryOpenedTimes());
}
bool AdGameResolver::ResolveDisplayAdWhenCraftOpened() {
    return Count("craftOpenedForShowAdsCounter", settings_.ShowInterstitialWhenCraftOpenedTimes());
}

// With a threshold of 3, the calls store 1, 2 and 0, and the third returns true. Each step is
// saved, so the count goes on in the next session. Changing a key starts its count anew.
bool AdGameResolver::Count(const char* key, int threshold) {
    int count = playerPrefs_.GetValue(key, 0) + 1;
    playerPrefs_.SetValue(key, count < threshold ? count : 0);
    playerPrefs_.Save();
    return count >= threshold;
}

// Combines the active conditions from left to right, without precedence between `And` and `Or`:
// "And false" followed by "Or true" gives true. Without active conditions the result is true. The
// caller's vector stays sorted, and equal indices keep their order.
bool AdBattleResolver::ResolveDisplayAd(std::vector<IAdBattleCondition*>& conditions) const {
    std::ranges::stable_sort(conditions, {}, [](auto* condition) { return condition->Index(); });
    bool result = true;
    for (auto* condition : conditions) {
        if (!condition->Activated()) continue;
        // Resolved before combining, so each active condition is evaluated even if the result is
        // already clear. It throws if its value was not set, while inactive ones need no value.
        bool value = condition->Resolve();
        result = condition->LogicOperator() == LogicOperator::And ? result && value : result || value;
    }
    return result;
}

REGISTER_SERVICE(RewardVideoService)
REGISTER_SERVICE(InterstitialService)
REGISTER_MATCH_SERVICE(InterstitialAdUIResolver)
REGISTER_MATCH_SERVICE(AdGameResolver)
REGISTER_MATCH_SERVICE(AdBattleResolver)
