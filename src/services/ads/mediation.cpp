/*
 * Connects the game's ads to an ad library: starts it once the internet is reachable, obtains the
 * player's consent and turns library events into the states that the ad wrappers understand. A
 * manager subscribes to its format's events in `Configure`; from then on results come back through
 * its listener and not as return values. Until the initializer has started the library, managers
 * report that nothing is loaded and fail to show. The installer chooses between these managers and
 * emulated ones by whether the platform has a store.
 */
#include "services/ads/mediation.h"

#include "engine/device/device_kind.h"
#include "engine/log/log.h"
#include "engine/scene/scene_object.h"
#include "engine/signals/declare_signals.h"
#include "engine/signals/windows.h"
#include "model/signals/prompts.h"
#include "services/ads/ad_emulator.h"

// A declaration is enough, as the type serves only to name the window to open.
struct ConsentWindow;

void MediationInitializer::InitializeSdk() {
    // Returning here leaves `SdkInitialized` false for good, which suits platforms where the
    // installer binds emulated ads.
    if (!PlatformUtils::HasStore(device_)) return;
    connection_.Await([this](bool atOnce) {
        Log::Info("[MediationInitializer] InternalInitializeSdk {0}",
                  atOnce ? "on Startup" : "after internet connection was established");
        // Set before `Start`, so code that the library calls during its start already finds it
        // initialized.
        initialized_ = true;
        sdk_.Start();
    });
}

// --- consent ---

static constexpr const char* ConsentPassedKey = "ConsentPassed";

// Reads the settings, changes one and writes them all back, which keeps the values that the
// installer has set.
static void AllowPersonalAds(IAdsSdk& sdk) {
    AdPrivacy privacy = sdk.Privacy();
    privacy.gdprConsent = true;
    sdk.Privacy(privacy);
}

// Tests for the key and not its value: after a refusal the stored value is false, yet the player
// has been asked.
bool MediationConsentDialog::ConsentDisplayed() const { return playerPrefs_.HasKey(ConsentPassedKey); }
bool MediationConsentDialog::ConsentAccepted() const { return playerPrefs_.GetValue(ConsentPassedKey, false); }

void MediationConsentDialog::Initialize() {
    // An earlier yes has to be passed on here, because the dialog is no longer required and would
    // not do it.
    if (ConsentAccepted()) AllowPersonalAds(sdk_);
}

void MediationConsentDialog::Store(bool accepted) {
    playerPrefs_.SetValue(ConsentPassedKey, accepted);
    playerPrefs_.Save();
}

void MediationConsentDialog::RequestAllow(std::function<void()> accept, std::function<void()> refuse) {
    // The signal goes out before the window opens, so its receiver already has both callbacks by
    // then. The answer is stored before `accept` or `refuse` runs, so a caller that asks
    // `IsRequired` inside them gets the new result.
    bus_.Fire(SignalDisplayConsent{[this, accept] {
                                       Store(true);
                                       AllowPersonalAds(sdk_);
                                       accept();
                                   },
                                   [this, refuse] {
                                       Store(false);
                                       refuse();
                                   }});
    OpenWindow<ConsentWindow>(bus_, EWindowLayer::Local); // its buttons close a window of this layer
}

// --- ads ---

void AbstractMediationManager::Configure() {
    // Makes repeated calls harmless; a second subscription would report each event twice.
    if (events_) return;
    Log::Info("[{0}] Configure", Name());
    events_ = sdk_.OnEvent(format_, [this](const AdEvent& event) { OnEvent(event); });
}

void AbstractMediationManager::OnEvent(const AdEvent& event) const {
    switch (event.kind) {
    case EAdEventKind::Opened: Log::Info("[{0}] OnAdOpening", Name()); return Report(EAdState::Open);
    case EAdEventKind::Rewarded:
        Log::Info("[{0}] OnAdRewarded and OnAdClosed", Name());
        // Complete must precede Close, since a close without a completion tells the listener that
        // the ad was not watched. If the library sends its own closing event as well, Close is
        // reported again.
        Report(EAdState::Complete);
        return Report(EAdState::Close);
    case EAdEventKind::Closed: Log::Info("[{0}] OnAdClosed", Name()); return Report(EAdState::Close);
    // Has to stay the last case: a label after it would jump past the initialisation of `error`,
    // which does not compile. The message "No ad is loaded" with code 1 becomes "No ad is loaded,
    // 1".
    case EAdEventKind::Error:
        std::string error = Format("{0}, {1}", event.message, event.code);
        Log::Info("[{0}] OnFailedEvent, error: {1}", Name(), error);
        return Report(EAdState::Fail, error);
    }
}

void AbstractMediationManager::RequestAllow(const AdRequest&, std::function<void()> success) {
    // A refusal has no callback of its own and reaches the caller as the Forbidden state.
    consent_.RequestAllow(std::move(success), [this] { Report(EAdState::Forbidden); });
}

bool AbstractMediationManager::IsLoaded(const AdRequest&) {
    // The order matters: the library is not asked before it has started.
    bool loaded = initializer_.SdkInitialized() && sdk_.IsLoaded(format_);
    Log::Info("[AbstractMediationManager] -> IsLoaded, loaded: {0}", loaded);
    // Asking has an effect: each positive answer reports Preload and Loaded, and whoever listens
    // may react to them before this returns.
    if (loaded) {
        Report(EAdState::Preload);
        Report(EAdState::Loaded);
    }
    return loaded;
}

void AbstractMediationManager::Preload(const AdRequest& request) {
    // Success has already been reported by `IsLoaded`, so only the failure is left to report.
    if (!IsLoaded(request)) Report(EAdState::Fail);
}

void AbstractMediationManager::Show(const AdRequest&) {
    auto fail = [this] { Report(EAdState::FailToPlay, "No internet connection"); };
    if (!initializer_.SdkInitialized()) return fail();
    // A connection does not mean that an ad is ready. If none is, the library's error event brings
    // the Fail state later.
    check_ = checker_.Check([this] { sdk_.Show(format_); }, fail);
}

// --- installers ---

namespace {

struct MediationInstaller final : Component, IInstaller {
    void InstallBindings(Container& container) override {
        DeclareSignals<SignalDisplayConsent, SignalConsentCompleted>(container);
        // Starts from the library's current settings, so fields not named here, such as the
        // consent flag, keep their values.
        AdPrivacy privacy = sdk_->Privacy();
        privacy.coppa = COPPA;
        privacy.ccpa = false;
        privacy.ownDialog = UserPrivacyDialog;
        sdk_->Privacy(privacy);

        // Managers receive this dialog for their consent, so their ads are not held back by a
        // question.
        container.BindInterfacesAndSelfTo<EmptyMediationConsentDialog>().AsSingle();
        container.Bind<MediationInitializer>().AsSingle();
        // Our ad networks have no banners.
        container.BindInterfacesTo<BannerAdManagerEmulator>().AsSingle().WhenInjectedInto<BannerWrapper>();
        // The same test as in `InitializeSdk`; the two must agree, or real managers would wait for
        // a library that is never started.
        if (!PlatformUtils::HasStore(*device_)) {
            container.BindInterfacesTo<InterstitialAdManagerEmulator>()
                .AsSingle()
                .WhenInjectedInto<InterstitialWrapper>();
            container.BindInterfacesTo<RewardVideoAdManagerEmulator>()
                .AsSingle()
                .WhenInjectedInto<RewardVideoWrapper>();
        } else {
            container.BindInterfacesTo<MediationInterstitialManager>()
                .AsSingle()
                .WhenInjectedInto<InterstitialWrapper>();
            container.BindInterfacesTo<MediationRewardVideoManager>().AsSingle().WhenInjectedInto<RewardVideoWrapper>();
        }
    }
    DERIVED_FIELDS(MediationInstaller, Component, COPPA, UserPrivacyDialog)

    bool COPPA = false, UserPrivacyDialog = false;
    Needed<IAdsSdk> sdk_{this};
    Needed<IDevice> device_{this};
};
REGISTER_COMPONENT(MediationInstaller)

} // namespace
