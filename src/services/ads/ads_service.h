// Shows ads.
#pragma once

#include "engine/interface.h"
#include "model/records/payment.h"
#include "services/ads/ad_request.h"

struct IAdBasic : Interface {
    /// Whether there are ads at all. If not, do not offer anything for a video.
    virtual bool Exist() const { return true; }
    virtual bool IsLoaded(const AdRequest& request) = 0;
    virtual void Preload(const AdRequest& request) = 0;
    virtual void Show(const AdRequest& request) = 0;
};

/// Loads an ad if necessary, behind a window that covers the game, and shows it. Failures are reported in an alert.
class IAdsService : public IAdBasic {};
class IRewardVideoService : public virtual IAdsService {};
class IInterstitialService : public virtual IAdsService {};

struct IRevenueTargetingHolder;
/// Returns how the player pays for help: with coins if they have ever spent money or there are no videos, otherwise by
/// watching a video.
CompleteActionSourceType PaymentFor(const IRevenueTargetingHolder& player, const IRewardVideoService& videos);

/// Shows an ad after every few closed windows, but only to players who have never spent money.
struct IInterstitialAdUIResolver : Interface {
    /// Call it whenever a window was closed.
    virtual void TryDisplayAdAfterClosed() = 0;
};

/// Counts opened windows over all sessions.
struct IAdGameResolver : Interface {
    virtual bool ResolveDisplayAdWhenInventoryOpened() = 0;
    virtual bool ResolveDisplayAdWhenCraftOpened() = 0;
};

struct IAdBattleCondition;
struct IAdBattleResolver : Interface {
    /// Sorts the conditions by their indices.
    virtual bool ResolveDisplayAd(std::vector<IAdBattleCondition*>& conditions) const = 0;
};

/// The controller of the window "Load" in the project layer.
struct ILoadController : Interface {
    virtual bool IsActive() const = 0;
    virtual void Show() = 0;
    /// Does nothing if the window is not shown.
    virtual void Close() = 0;
    virtual void ShowAdAlert() = 0;
};
