// How the game shows an ad.
#pragma once

#include "model/records/payment.h"
#include "services/ads/ad_request.h"

class IAdBasic {
public:
    virtual ~IAdBasic() = default;
    /// Whether there are any at all. Without a network there are none, and nothing may be offered for one.
    virtual bool Exist() const { return true; }
    virtual bool IsLoaded(const AdRequest& request) = 0;
    virtual void Preload(const AdRequest& request) = 0;
    virtual void Show(const AdRequest& request) = 0;
};

/// Loads an ad if need be, behind a window that covers the game, and shows it. What goes wrong ends in an alert.
class IAdsService : public IAdBasic {};
class IRewardVideoService : public virtual IAdsService {};
class IInterstitialService : public virtual IAdsService {};

class IRevenueTargetingHolder;
/// What help costs that can be had for coins or for a video: who pays now and then is asked for coins.
CompleteActionSourceType PaymentFor(const IRevenueTargetingHolder& player, const IRewardVideoService& videos);

/// Shows players who do not pay an ad after every few windows.
class IInterstitialAdUIResolver {
public:
    virtual ~IInterstitialAdUIResolver() = default;
    /// A window was closed.
    virtual void TryDisplayAdAfterClosed() = 0;
};

/// Counts openings over all sessions.
class IAdGameResolver {
public:
    virtual ~IAdGameResolver() = default;
    virtual bool ResolveDisplayAdWhenInventoryOpened() = 0;
    virtual bool ResolveDisplayAdWhenCraftOpened() = 0;
};

class IAdBattleCondition;
class IAdBattleResolver {
public:
    virtual ~IAdBattleResolver() = default;
    /// Sorts the conditions by their indices.
    virtual bool ResolveDisplayAd(std::vector<IAdBattleCondition*>& conditions) const = 0;
};

/// The window "Load" of the project layer, as its controller offers it.
class ILoadController {
public:
    virtual ~ILoadController() = default;
    virtual bool IsActive() const = 0;
    virtual void Show() = 0;
    /// Nothing happens if it is not shown.
    virtual void Close() = 0;
    virtual void ShowAdAlert() = 0;
};
