// One kind of ad, between the network that it comes from and the game.
#pragma once

#include "engine/container/service.h"
#include "engine/net/network_connection_checker.h"
#include "engine/signals/signal_bus.h"
#include "engine/streams/pending.h"
#include "engine/time/timers.h"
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
class IInterstitialManager : public virtual IAdManager {};
class IRewardVideoManager : public virtual IAdManager {};
class IBannerManager : public virtual IAdManager {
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
    /// Ads that are only played at need none.
    virtual bool NeedsInternet() const { return true; }
    /// Loads without telling anybody.
    virtual void PreloadOnly() = 0;
};
class IInterstitialWrapper : public virtual IAdWrapper {};
class IRewardVideoWrapper : public virtual IAdWrapper {};
class IBannerWrapper : public virtual IAdWrapper {
public:
    virtual void Hide() = 0;
};

class AbstractAdWrapper : public virtual IAdWrapper {
public:
    AbstractAdWrapper(IAdManager& manager, SignalBus& signalBus, NetworkConnectionChecker& checker, Clock& clock,
                      Timers& timers)
        : manager_(manager), bus_(signalBus), checker_(checker), clock_(clock), timers_(timers) {}

    void Configure() override;
    Subscription SetChangeStateAction(ChangeStateAction action) override;
    bool IsAdsForbidden() const override { return manager_.IsAdsForbidden(); }
    void RequestAllowAds(const AdRequest& request, std::function<void()> success) override {
        manager_.RequestAllow(request, std::move(success));
    }
    bool NeedsInternet() const override { return manager_.GetSdkType() != ESdkType::Emulator; }
    bool Exist() const override { return manager_.Exist(); }
    bool IsLoaded(const AdRequest& request) override { return manager_.IsLoaded(request); }
    void Preload(const AdRequest& request) override { InternalPreload(request, true); }
    void PreloadOnly() override;
    void Show(const AdRequest& request) override;

private:
    void InternalPreload(const AdRequest& request, bool showImmediately);
    void OnChangeState(EAdState state, const std::string& error, const AdResponse& response);
    void HandleStateChangeDelayedShow(EAdState state);
    void HandleStateChangeImmediately(EAdState state, const std::string& error, const AdResponse& response);
    /// Asks first whether the internet is to blame.
    void OnFailed(const SignalAd& signal);
    void NotifyChangeState(EAdState state, const AdRequest& request) const;
    double SecondsSinceMark() const { return clock_.UnscaledTime() - mark_; }

    IAdManager& manager_;
    SignalBus& bus_;
    NetworkConnectionChecker& checker_;
    const Clock& clock_;
    Timers& timers_;

    AdRequest request_; // the latest
    bool waitsForPreload_ = false, isLoaded_ = false;
    bool receivedCompleted_ = false; // since it was last shown
    bool showImmediately_ = false;   // else nobody is told
    float mark_ = 0;                 // when it was asked for or shown
    std::shared_ptr<ChangeStateAction> changeStateAction_;
    Subscription nextTry_;
    Pending checks_;
};

class InterstitialWrapper final : public AbstractAdWrapper, public Implements<IInterstitialWrapper> {
public:
    InterstitialWrapper(IInterstitialManager& manager, SignalBus& signalBus, NetworkConnectionChecker& checker,
                        Clock& clock, Timers& timers)
        : AbstractAdWrapper(manager, signalBus, checker, clock, timers) {}
};
class RewardVideoWrapper final : public AbstractAdWrapper, public Implements<IRewardVideoWrapper> {
public:
    RewardVideoWrapper(IRewardVideoManager& manager, SignalBus& signalBus, NetworkConnectionChecker& checker,
                       Clock& clock, Timers& timers)
        : AbstractAdWrapper(manager, signalBus, checker, clock, timers) {}
};
class BannerWrapper final : public AbstractAdWrapper, public Implements<IBannerWrapper> {
public:
    BannerWrapper(IBannerManager& manager, SignalBus& signalBus, NetworkConnectionChecker& checker, Clock& clock,
                  Timers& timers)
        : AbstractAdWrapper(manager, signalBus, checker, clock, timers), banners_(manager) {}
    void Hide() override { banners_.Hide(); }

private:
    IBannerManager& banners_;
};
