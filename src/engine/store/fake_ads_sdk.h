// For tests: an ad network that the test controls.
#pragma once

#include "engine/store/ads_sdk.h"

/// Has an ad two seconds after the first request, and two seconds after each ad that was shown.
class FakeAdsSdk final : public IAdsSdk {
public:
    explicit FakeAdsSdk(Timers& timers) : timers_(timers) {}

    AdPrivacy Privacy() const override { return privacy_; }
    void Privacy(const AdPrivacy& privacy) override { privacy_ = privacy; }
    std::string AdvertisingId() const override { return advertisingId; }
    void Start() override { started = true; }
    bool IsLoaded(EAdFormat format) override {
        Slot& slot = Of(format);
        // Asking is what starts a load, so the first call after `Start` returns false, and the
        // answer changes once the timer has run. After a failed load, the next call starts
        // another.
        if (started && slot.stage == Stage::None) Load(slot);
        return slot.stage == Stage::Loaded;
    }
    void Show(EAdFormat format) override {
        shown.push_back(format);
        Slot& slot = Of(format);
        // The listeners get the error a frame later. The stage stays as it is, so a load in
        // progress goes on.
        if (slot.stage != Stage::Loaded) return Play(slot, {{EAdEventKind::Error, "No ad is loaded", 1}});
        slot.stage = Stage::None;
        Play(slot, format == EAdFormat::Interstitial ? interstitial : rewardedVideo);
        Load(slot);
    }
    Subscription OnEvent(EAdFormat format, std::function<void(const AdEvent&)> listener) override {
        return Of(format).listeners.Add(std::move(listener));
    }

    std::string advertisingId = "advertising-id";
    float seconds = 2;
    // Read when a load ends, not when it starts, so a test can still change the outcome of a
    // running load.
    bool loads = true;
    /// The events when an ad is shown, one in each frame.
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
    // The format's value is the index, so `slots_` needs an entry for each format.
    Slot& Of(EAdFormat format) { return slots_[static_cast<size_t>(format)]; }
    void Load(Slot& slot) {
        slot.stage = Stage::Loading;
        answers_ += timers_.After(
            seconds, [this, &slot] { slot.stage = loads ? Stage::Loaded : Stage::None; }, TimeIn::Unscaled);
    }
    void Play(Slot& slot, std::vector<AdEvent> events) {
        // Event i arrives i + 1 frames after the call: a rewarded video reports Opened after 1
        // frame, Rewarded after 2 and Closed after 3.
        for (size_t i = 0; i < events.size(); i++)
            answers_ += timers_.After(
                static_cast<float>(i + 1), [&slot, event = events[i]] { slot.listeners.Notify(event); },
                TimeIn::Frames);
    }

    Timers& timers_;
    AdPrivacy privacy_;
    std::array<Slot, 2> slots_;
    // Must stay below `slots_`: members are destroyed in reverse order, so the pending answers end
    // before the slots that they refer to.
    Subscriptions answers_;
};
