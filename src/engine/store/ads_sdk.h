// The library that fetches and shows advertisements.
#pragma once

#include "engine/data/enums.h"
#include "engine/time/timers.h"

ENUM(EAdFormat, Interstitial, RewardedVideo)
ENUM(EAdEventKind, Opened, Rewarded, Closed, Error)

struct AdEvent {
    EAdEventKind kind{};
    std::string message; // of an error
    int code = 0;
};

/// What the player, or the law where he lives, allows.
struct AdPrivacy {
    bool gdprConsent = false, coppa = false, ccpa = false;
    bool ownDialog = false; // the library asks the player itself
    bool operator==(const AdPrivacy&) const = default;
};

class IAdsSdk {
public:
    virtual ~IAdsSdk() = default;
    virtual AdPrivacy Privacy() const = 0;
    virtual void Privacy(const AdPrivacy& privacy) = 0;

    /// Ads are fetched from now on, without being asked for.
    virtual void Start() = 0;
    virtual bool IsLoaded(EAdFormat format) = 0;
    virtual void Show(EAdFormat format) = 0;
    virtual Subscription OnEvent(EAdFormat format, std::function<void(const AdEvent&)> listener) = 0;
};

/// Has an ad two seconds after the first question for one and after each that was shown. Whoever watches one has seen
/// it to its end in no time. A test may order otherwise and read what was asked.
class AdsEmulator final : public IAdsSdk {
public:
    explicit AdsEmulator(Timers& timers) : timers_(timers) {}

    AdPrivacy Privacy() const override { return privacy_; }
    void Privacy(const AdPrivacy& privacy) override { privacy_ = privacy; }
    void Start() override { started = true; }
    bool IsLoaded(EAdFormat format) override;
    void Show(EAdFormat format) override;
    Subscription OnEvent(EAdFormat format, std::function<void(const AdEvent&)> listener) override;

    float seconds = 2;
    bool loads = true;
    /// What happens when an ad is shown, a frame for each.
    std::vector<AdEvent> interstitial = {{EAdEventKind::Opened}, {EAdEventKind::Closed}};
    std::vector<AdEvent> rewardedVideo = {{EAdEventKind::Opened}, {EAdEventKind::Rewarded}, {EAdEventKind::Closed}};

    bool started = false;
    std::vector<EAdFormat> shown;

private:
    enum class Stage { None, Loading, Loaded };
    struct Slot {
        Stage stage = Stage::None;
        Observers<const AdEvent&> listeners;
    };
    Slot& Of(EAdFormat format) { return slots_[static_cast<size_t>(format)]; }
    void Load(Slot& slot);
    void Play(Slot& slot, std::vector<AdEvent> events);

    Timers& timers_;
    AdPrivacy privacy_;
    std::array<Slot, 2> slots_;
    Subscriptions answers_;
};
