// How each platform asks for a review.
#pragma once

#include "engine/device/device.h"
#include "engine/net/web_addresses.h"
#include "engine/signals/signal_bus.h"
#include "engine/store/review_sdk.h"
#include "services/review/app_review.h"

/// Asks in a window of the game. The platform decides what happens if the player agrees.
class AOpenUrlReviewWrapper : public Implements<IAppReviewPlatformWrapper> {
public:
    explicit AOpenUrlReviewWrapper(SignalBus& signalBus) : bus_(signalBus) {}
    bool IsCanReviewApp() const override { return true; }
    Stream<ERequestReviewStatus> RequestReview() override;
    Stream<ELaunchReviewStatus> LaunchReview() override;

protected:
    virtual void OnRateUs() = 0;

private:
    SignalBus& bus_;
};

class EditorAppReviewWrapper final : public AOpenUrlReviewWrapper {
public:
    using AOpenUrlReviewWrapper::AOpenUrlReviewWrapper;

private:
    void OnRateUs() override;
};

class IosAppReviewWrapper final : public AOpenUrlReviewWrapper {
public:
    using AOpenUrlReviewWrapper::AOpenUrlReviewWrapper;

private:
    void OnRateUs() override {}
};

class GoogleAppReviewSDKLess21Wrapper final : public AOpenUrlReviewWrapper {
public:
    explicit GoogleAppReviewSDKLess21Wrapper(SignalBus& signalBus) : AOpenUrlReviewWrapper(signalBus) {}

private:
    void OnRateUs() override { device_.OpenUrl(addresses_.GOOGLE_PLAY); }

    IDevice& device_ = Need();
    const WebAddresses& addresses_ = Need();
};

/// Lets the store ask the player. If that fails, opens the game's page in the store.
class GoogleAppReviewSDKGEqual21Wrapper final : public AOpenUrlReviewWrapper {
public:
    GoogleAppReviewSDKGEqual21Wrapper(SignalBus& signalBus, IReviewSdk& sdk, IDevice& device, WebAddresses& addresses,
                                      Timers& timers)
        : AOpenUrlReviewWrapper(signalBus), sdk_(sdk), device_(device), addresses_(addresses), timers_(timers) {}
    Stream<ERequestReviewStatus> RequestReview() override;

private:
    void OnRateUs() override;

    IReviewSdk& sdk_;
    IDevice& device_;
    const WebAddresses& addresses_;
    Timers& timers_;
    bool isPrepared_ = false, isLaunched_ = false;
    Subscription request_, timeout_, launch_;
};
