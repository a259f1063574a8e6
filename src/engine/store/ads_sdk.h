// The library that fetches and shows advertisements.
#pragma once

#include "engine/data/enums.h"
#include "engine/interface.h"
#include "engine/time/timers.h"

ENUM(EAdFormat, Interstitial, RewardedVideo)
ENUM(EAdEventKind, Opened, Rewarded, Closed, Error)

struct AdEvent {
    EAdEventKind kind{};
    std::string message; // for errors
    int code = 0;
};

/// What the player, or the local law, allows.
struct AdPrivacy {
    bool gdprConsent = false, coppa = false, ccpa = false;
    bool ownDialog = false; // the library shows its own question to the player
    bool operator==(const AdPrivacy&) const = default;
};

struct IAdsSdk : Interface {
    virtual AdPrivacy Privacy() const = 0;
    virtual void Privacy(const AdPrivacy& privacy) = 0;
    /// The identifier of this device for ad networks. Empty if there is none, or if the player does not allow it.
    virtual std::string AdvertisingId() const = 0;

    /// Starts to fetch ads automatically.
    virtual void Start() = 0;
    virtual bool IsLoaded(EAdFormat format) = 0;
    virtual void Show(EAdFormat format) = 0;
    virtual Subscription OnEvent(EAdFormat format, std::function<void(const AdEvent&)> listener) = 0;
};

/// For platforms without an ad network. The game simulates one there (services/ads/ad_emulator.h).
class NoAdsSdk final : public IAdsSdk {
public:
    AdPrivacy Privacy() const override { return privacy_; }
    void Privacy(const AdPrivacy& privacy) override { privacy_ = privacy; }
    std::string AdvertisingId() const override { return {}; }
    void Start() override {}
    bool IsLoaded(EAdFormat) override { return false; }
    void Show(EAdFormat) override {}
    Subscription OnEvent(EAdFormat, std::function<void(const AdEvent&)>) override { return {}; }

private:
    AdPrivacy privacy_;
};
