// One kind of ad, between the network that it comes from and the game.
#pragma once

#include "engine/streams/subscription.h"
#include "services/ads/ads_service.h"

/// Where ads come from.
class IAdManager : public IAdBasic {
public:
    using StateListener = std::function<void(EAdState state, const std::string& error, const AdResponse& response)>;

    virtual void Configure() = 0;
    /// Whether the next one is to be loaded after each that failed, was closed or went stale.
    virtual bool PreloadAutomatically() const = 0;
    /// There is one listener.
    virtual void ListenState(StateListener listener) = 0;
    virtual ESdkType GetSdkType() const = 0;
    virtual EAdType GetAdType() const = 0;
    virtual bool IsAdsForbidden() const = 0;
    /// Asks the player, and goes on if he allows them.
    virtual void RequestAllow(const AdRequest& request, std::function<void()> success) = 0;
};
class IInterstitialManager : public IAdManager {};
class IRewardVideoManager : public IAdManager {};
class IBannerManager : public IAdManager {
public:
    virtual void Hide() = 0;
};

class IAdWrapper : public IAdBasic {
public:
    using ChangeStateAction = std::function<void(EAdState, const AdRequest&)>;

    virtual void Configure() = 0;
    /// There is one action; it is forgotten when its subscription ends.
    virtual Subscription SetChangeStateAction(ChangeStateAction action) = 0;
    virtual bool IsAdsForbidden() const = 0;
    virtual void RequestAllowAds(const AdRequest& request, std::function<void()> success) = 0;
    /// Loads without telling anybody.
    virtual void PreloadOnly() = 0;
};
class IInterstitialWrapper : public IAdWrapper {};
class IRewardVideoWrapper : public IAdWrapper {};
class IBannerWrapper : public IAdWrapper {
public:
    virtual void Hide() = 0;
};
