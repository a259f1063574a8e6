// Emulated ads for devices without an ad network. A table decides how they behave.
#pragma once

#include "services/ads/ad_settings.h"
#include "services/ads/ad_wrapper.h"

// Base of the emulators below. `IAdManager` is a virtual base, so a subclass that also implements
// `IBannerManager` still has a single `IAdManager`. The settings are read anew on each call, and
// both they and the timers must outlive the emulator.
class AdManagerEmulator : public virtual IAdManager, public Implements<IDisposable> {
public:
    AdManagerEmulator(IAdEmulatorSettings& settings, Timers& timers) : settings_(settings), timers_(timers) {}

    void Configure() override {}
    bool PreloadAutomatically() const override { return settings_.PreloadAutomatically(); }
    void ListenState(StateListener listener) override { listener_ = std::move(listener); }
    ESdkType GetSdkType() const override { return ESdkType::Emulator; }
    EAdType GetAdType() const override { return settings_.AdType(); }
    bool IsAdsForbidden() const override { return false; }
    // Never calls the function. `IsAdsForbidden` is false here, so `AbstractAdsService::Show` does
    // not ask for permission.
    void RequestAllow(const AdRequest&, std::function<void()>) override {}

    // Also decides how `FinishLoad` ends, once the forced failures are used up.
    bool Exist() const override {
        return settings_.AdState() != EAdState::Fail && settings_.AdState() != EAdState::Forbidden;
    }
    bool IsLoaded(const AdRequest&) override { return isLoaded_; }
    void Preload(const AdRequest& request) override;
    void Show(const AdRequest& request) override;
    // Ends the pending load, because its callback holds `this`.
    void Dispose() override { loading_.End(); }

private:
    // Without a listener the event is lost. The error text and the response are empty, even for a
    // failure.
    void Report(EAdState state) const {
        if (listener_) listener_(state, "", {});
    }
    void FinishLoad();

    IAdEmulatorSettings& settings_;
    Timers& timers_;
    StateListener listener_;
    bool isLoaded_ = false;
    int fails_ = 0; // failed loads in a row
    Subscription loading_;
};

class InterstitialAdManagerEmulator final : public Extends<AdManagerEmulator, IInterstitialManager> {
public:
    using Extends::Extends;
};
class RewardVideoAdManagerEmulator final : public Extends<AdManagerEmulator, IRewardVideoManager> {
public:
    using Extends::Extends;
};
class BannerAdManagerEmulator final : public Extends<AdManagerEmulator, IBannerManager> {
public:
    using Extends::Extends;
    void Hide() override;
};
