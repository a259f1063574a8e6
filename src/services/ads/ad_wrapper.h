// Connects one type of ad of an ad network to the game.
#pragma once

#include "engine/container/service.h"
#include "engine/net/network_connection_checker.h"
#include "engine/signals/signal_bus.h"
#include "engine/streams/pending.h"
#include "engine/time/timers.h"
#include "services/ads/ads_service.h"

/// A source of ads.
struct IAdManager : IAdBasic {
    using StateListener = std::function<void(EAdState state, const std::string& error, const AdResponse& response)>;

    virtual void Configure() = 0;
    /// Whether to load the next ad after each one that failed, was closed or expired.
    virtual bool PreloadAutomatically() const = 0;
    /// Replaces the previous listener.
    virtual void ListenState(StateListener listener) = 0;
    virtual ESdkType GetSdkType() const = 0;
    virtual EAdType GetAdType() const = 0;
    virtual bool IsAdsForbidden() const = 0;
    /// Asks the player for permission. Calls `success` if they agree.
    virtual void RequestAllow(const AdRequest& request, std::function<void()> success) = 0;
};
class IInterstitialManager : public virtual IAdManager {};
class IRewardVideoManager : public virtual IAdManager {};
class IBannerManager : public virtual IAdManager {
public:
    virtual void Hide() = 0;
};

struct IAdWrapper : IAdBasic {
    using ChangeStateAction = std::function<void(EAdState, const AdRequest&)>;

    virtual void Configure() = 0;
    /// Replaces the previous action. The action is removed when the subscription ends.
    virtual Subscription SetChangeStateAction(ChangeStateAction action) = 0;
    virtual bool IsAdsForbidden() const = 0;
    virtual void RequestAllowAds(const AdRequest& request, std::function<void()> success) = 0;
    /// False for emulated ads.
    virtual bool NeedsInternet() const { return true; }
    /// Loads an ad without calling any listener.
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
    /// Reports a failure, after checking whether the internet connection was the cause.
    void OnFailed(const SignalAd& signal);
    void NotifyChangeState(EAdState state, const AdRequest& request) const;
    double SecondsSinceMark() const { return clock_.UnscaledTime() - mark_; }

    IAdManager& manager_;
    SignalBus& bus_;
    NetworkConnectionChecker& checker_;
    const Clock& clock_;
    Timers& timers_;

    AdRequest request_; // the latest request
    bool waitsForPreload_ = false, isLoaded_ = false;
    bool receivedCompleted_ = false; // since the last `Show`
    bool showImmediately_ = false;   // if false, no listener is called
    float mark_ = 0;                 // time of the last request or `Show`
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
