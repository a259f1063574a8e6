// Shows ads and decides when one is due.
#pragma once

#include "engine/files/player_prefs.h"
#include "services/ads/ad_settings.h"
#include "services/ads/ad_wrapper.h"
#include "services/purchases/revenue_targeting.h"

// A failed or late ad ends in `TellFailure`, which a derived service overrides to choose what the
// player sees. The wrapper, load window, checker and timers are held by reference and have to
// outlive the service.
class AbstractAdsService : public virtual IAdsService, public Implements<IInitializable, IDisposable> {
public:
    void Initialize() override;
    void Dispose() override;
    bool Exist() const override { return adWrapper_.Exist(); }
    bool IsLoaded(const AdRequest& request) override { return adWrapper_.IsLoaded(request); }
    void Preload(const AdRequest& request) override { adWrapper_.Preload(request); }
    void Show(const AdRequest& request) override;

protected:
    /// An ad that has not opened after `adResponseLimitTime` seconds has failed.
    AbstractAdsService(std::string_view name, IAdWrapper& adWrapper, ILoadController& loadAdController,
                       NetworkConnectionChecker& checker, Timers& timers, float adResponseLimitTime)
        : name_(name), adWrapper_(adWrapper), loadAdController_(loadAdController), checker_(checker), timers_(timers),
          adResponseLimitTime_(adResponseLimitTime) {}

    // `InterstitialService` replaces this with an empty body, so the same failure path serves both
    // kinds of ad.
    virtual void TellFailure() { loadAdController_.ShowAdAlert(); }

private:
    void InternalShow(const AdRequest& request);
    void HandleChangeState(EAdState state, const AdRequest& request);
    void Fail();

    // A view does not own its text. The derived classes pass string literals, which last as long
    // as the program; a temporary string here would dangle.
    std::string_view name_;
    IAdWrapper& adWrapper_;
    ILoadController& loadAdController_;
    NetworkConnectionChecker& checker_;
    Timers& timers_;
    float adResponseLimitTime_;
    // These hold what may still call back into the service: the ad's states, its time limit and
    // the connection check. After `Dispose`, a late answer or an elapsed limit must have no
    // effect.
    Subscription states_, adResponseLimitTimer_, check_;
};

// The typed wrapper parameter keeps an interstitial wrapper from being passed by mistake. The
// inherited `TellFailure` stays, so a failed video leads to an alert.
class RewardVideoService final : public Extends<AbstractAdsService, IRewardVideoService> {
public:
    RewardVideoService(IRewardVideoWrapper& adWrapper, ILoadController& loadAdController,
                       NetworkConnectionChecker& checker, Timers& timers, float adResponseLimitTime)
        : Extends("RewardVideoService", adWrapper, loadAdController, checker, timers, adResponseLimitTime) {}
};
class InterstitialService final : public Extends<AbstractAdsService, IInterstitialService> {
public:
    InterstitialService(IInterstitialWrapper& adWrapper, ILoadController& loadAdController,
                        NetworkConnectionChecker& checker, Timers& timers, float adResponseLimitTime)
        : Extends("InterstitialService", adWrapper, loadAdController, checker, timers, adResponseLimitTime) {}

private:
    void TellFailure() override {} // no alert, as the player has not asked for this ad
};

class InterstitialAdUIResolver final : public Implements<IInterstitialAdUIResolver> {
public:
    InterstitialAdUIResolver(IShowAdsSettingsBase& settings, IRevenueTargetingHolder& revenueTargeting,
                             IInterstitialService& interstitials)
        : settings_(settings), revenue_(revenueTargeting), interstitials_(interstitials) {}
    void TryDisplayAdAfterClosed() override;

private:
    IShowAdsSettingsBase& settings_;
    IRevenueTargetingHolder& revenue_;
    IInterstitialService& interstitials_;
    // Kept in memory, so it restarts at 0 with each resolver. Closings by paying players are not
    // counted: with a limit of 3, two by a non-paying player, nine by a paying one and one more by
    // a non-paying one give a single ad.
    int closeCounter_ = 0;
};

class AdGameResolver final : public Implements<IAdGameResolver> {
public:
    AdGameResolver(IPlayerPrefsManager& playerPrefs, IShowAdsSettingsBase& settings)
        : playerPrefs_(playerPrefs), settings_(settings) {}
    bool ResolveDisplayAdWhenInventoryOpened() override;
    bool ResolveDisplayAdWhenCraftOpened() override;

private:
    // `key` names the stored counter and `threshold` the number of openings per ad. With a
    // threshold of 2 the answers run no, yes, no, yes; with 0 the first opening already gives yes.
    bool Count(const char* key, int threshold);

    IPlayerPrefsManager& playerPrefs_;
    IShowAdsSettingsBase& settings_;
};

// Inactive conditions are skipped and the rest are joined by ascending index, whatever their order
// in the list. A condition's operator links it to the result of those before it: true at index 1,
// then And false at index 2, gives false. An empty list gives true.
class AdBattleResolver final : public Implements<IAdBattleResolver> {
public:
    bool ResolveDisplayAd(std::vector<IAdBattleCondition*>& conditions) const override;
};
