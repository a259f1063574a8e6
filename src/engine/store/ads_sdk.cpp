/*
 * Simulates an ad network with timers and keeps a separate stage for each format. The first
 * question whether an ad is loaded starts a load, provided the emulator has been started. Showing
 * an ad uses it up, plays its events to the listeners and loads the next one.
 */
#include "engine/store/ads_sdk.h"

bool AdsEmulator::IsLoaded(EAdFormat format) {
    Slot& slot = Of(format);
    if (started && slot.stage == Stage::None) Load(slot);
    return slot.stage == Stage::Loaded;
}

void AdsEmulator::Load(Slot& slot) {
    slot.stage = Stage::Loading;
    // A failed load returns to None, so the next `IsLoaded` tries again.
    answers_ += timers_.After(
        seconds, [this, &slot] { slot.stage = loads ? Stage::Loaded : Stage::None; }, TimeIn::Unscaled);
}

void AdsEmulator::Show(EAdFormat format) {
    shown.push_back(format);
    Slot& slot = Of(format);
    if (slot.stage != Stage::Loaded) return Play(slot, {{EAdEventKind::Error, "No ad is loaded", 1}});
    slot.stage = Stage::None;
    Play(slot, format == EAdFormat::Interstitial ? interstitial : rewardedVideo);
    Load(slot);
}

void AdsEmulator::Play(Slot& slot, std::vector<AdEvent> events) {
    for (size_t i = 0; i < events.size(); i++)
        answers_ += timers_.After(
            static_cast<float>(i + 1), [&slot, event = events[i]] { slot.listeners.Notify(event); }, TimeIn::Frames);
}

Subscription AdsEmulator::OnEvent(EAdFormat format, std::function<void(const AdEvent&)> listener) {
    return Of(format).listeners.Add(std::move(listener));
}
