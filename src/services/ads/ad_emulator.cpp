/*
 * Plays the part of an ad network. `Preload` only starts a timer, `FinishLoad` picks the outcome
 * from the settings when the timer ends, and `Show` reports the whole life of an ad within one
 * call. The results go to one listener, which may call back into the emulator.
 */
#include "services/ads/ad_emulator.h"

#include "engine/device/device_kind.h"
#include "engine/log/log.h"

void AdManagerEmulator::Preload(const AdRequest&) {
    loading_ = timers_.After(
        settings_.DelayTimeS(), [this] { FinishLoad(); }, TimeIn::Unscaled);
    Report(EAdState::Preload);
}

// With `LoadFailsInRow` 2, two loads fail, the third follows `Exist`, and the count starts again.
void AdManagerEmulator::FinishLoad() {
    Log::Info("[AdManagerEmulator] Preload {0}", settings_.AdType());
    if (fails_ < settings_.LoadFailsInRow()) {
        fails_++;
        return Report(EAdState::Fail);
    }
    fails_ = 0;
    // Set before `Report`, because the listener may call `Show` at once, which clears it.
    isLoaded_ = Exist();
    Report(isLoaded_ ? EAdState::Loaded : EAdState::Fail);
}

void AdManagerEmulator::Show(const AdRequest&) {
    Log::Info("[AdManagerEmulator] Show ad of type {0} and complete", settings_.AdType());
    // Cleared before the events, because `Close` may start the next load within the loop.
    isLoaded_ = false;
    for (EAdState state : {EAdState::Open, EAdState::Complete, EAdState::Close}) Report(state);
}

void BannerAdManagerEmulator::Hide() { Log::Info("[AdManagerEmulator] Banner hide"); }

namespace {

/// Binds the emulated ads on iPhones, where some services need an `IAdManager` without naming a type of ad.
struct IosAdEmulatorInstaller final : PlatformBasedMonoInstaller {
    EPlatform RequiredRuntimePlatform() const override { return EPlatform::IPhonePlayer; }
    void InternalInstallBindings(Container& container) override {
        container.Bind<IAdManager, AdManagerEmulator>().AsSingle();
    }
};
REGISTER_COMPONENT(IosAdEmulatorInstaller)

} // namespace
