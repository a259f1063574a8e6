// Ads from a network, and the player's consent to them.
#pragma once

#include "engine/files/player_prefs.h"
#include "engine/interface.h"
#include "engine/store/ads_sdk.h"
#include "services/ads/ad_wrapper.h"
#include "services/first_connection.h"

struct SignalConsentCompleted {
    bool Accepted = false;

    FIELDS(SignalConsentCompleted, Accepted)
    static SignalMarks Marks() { return Analytics().Ignore(EAnalyst::Maker); }
};

/// Starts the ad network's library.
class MediationInitializer final {
public:
    MediationInitializer(IAdsSdk& sdk, NetworkConnectionChecker& checker, Timers& timers, IDevice& device)
        : sdk_(sdk), device_(device), connection_(checker, timers) {}

    /// Returns at once. The library starts as soon as there is an internet connection. Does nothing if ads are
    /// emulated.
    void InitializeSdk();
    bool SdkInitialized() const { return initialized_; }

private:
    IAdsSdk& sdk_;
    const IDevice& device_;
    // Holds the wait for a connection, whose callback uses this object, so the initializer must
    // live at least until the library has started.
    FirstConnection connection_;
    // Changes to true once and does not go back, even if the connection is lost later. `Show`
    // therefore checks the connection again for each ad.
    bool initialized_ = false;
};

struct IConsentDialog : Interface {
    virtual void Configure() = 0;
    /// Whether ads are forbidden until the player agrees.
    virtual bool IsRequired() const = 0;
    // One of the callbacks may run before this returns, as in the empty dialog, or much later,
    // when the player presses a button. Callers must be ready for both and keep what the callbacks
    // use alive.
    virtual void RequestAllow(std::function<void()> accept, std::function<void()> refuse) = 0;
};
struct IMediationConsentDialog : IConsentDialog {
    using Interfaces = TypeList<IConsentDialog>;
    /// Whether the player has been asked.
    virtual bool ConsentDisplayed() const = 0;
    // Any value other than 1 counts as outside.
    virtual void InEu(int inEu) = 0; // 1 in the EU
};

/// Never asks for consent. The game uses this one.
class EmptyMediationConsentDialog final : public Implements<IMediationConsentDialog> {
public:
    void Configure() override {}
    // Lets `IsAdsForbidden` answer no in the managers that use this dialog.
    bool IsRequired() const override { return false; }
    bool ConsentDisplayed() const override { return true; }
    void InEu(int) override {}
    // Accepts before returning and drops the second callback, so a request made through this
    // dialog cannot be refused.
    void RequestAllow(std::function<void()> accept, std::function<void()>) override { accept(); }
};

/// Asks players in the European Union. For editions of the game that must do so.
class MediationConsentDialog final : public Implements<IMediationConsentDialog, IInitializable> {
public:
    MediationConsentDialog(IPlayerPrefsManager& playerPrefs, SignalBus& signalBus, IAdsSdk& sdk)
        : playerPrefs_(playerPrefs), bus_(signalBus), sdk_(sdk) {}

    void Initialize() override;
    void Configure() override {}
    // A refusal keeps this true, while an acceptance turns it false at once, because the stored
    // answer is read on every call.
    bool IsRequired() const override { return inEu_ == 1 && !ConsentAccepted(); }
    bool ConsentDisplayed() const override;
    // Not stored with the player's answer, so it has to be told again in each session.
    void InEu(int inEu) override { inEu_ = inEu; }
    void RequestAllow(std::function<void()> accept, std::function<void()> refuse) override;

private:
    bool ConsentAccepted() const;
    void Store(bool accepted);

    IPlayerPrefsManager& playerPrefs_;
    SignalBus& bus_;
    IAdsSdk& sdk_;
    // With 0 no consent is required, so ads are allowed until `InEu` says otherwise.
    int inEu_ = 0;
};

/// The library loads ads by itself, so `Preload` only checks whether one is ready.
class AbstractMediationManager : public virtual IAdManager {
public:
    // Keeps references, so the library, initializer, dialog and checker must outlive the manager.
    AbstractMediationManager(EAdFormat format, IAdsSdk& sdk, MediationInitializer& initializer,
                             IMediationConsentDialog& consent, NetworkConnectionChecker& checker)
        : format_(format), sdk_(sdk), initializer_(initializer), consent_(consent), checker_(checker) {}

    void Configure() override;
    bool PreloadAutomatically() const override { return false; }
    // There is room for one listener; a later call replaces the earlier one.
    void ListenState(StateListener listener) override { listener_ = std::move(listener); }
    ESdkType GetSdkType() const override { return ESdkType::Mediation; }
    // Any format other than Interstitial counts as video.
    EAdType GetAdType() const override {
        return format_ == EAdFormat::Interstitial ? EAdType::Interstitial : EAdType::Video;
    }
    // Asked anew each time, so a consent given during the session takes effect without another
    // `Configure`.
    bool IsAdsForbidden() const override { return consent_.IsRequired(); }
    void RequestAllow(const AdRequest& request, std::function<void()> success) override;

    bool IsLoaded(const AdRequest& request) override;
    void Preload(const AdRequest& request) override;
    void Show(const AdRequest& request) override;

private:
    void OnEvent(const AdEvent& event) const;
    void Report(EAdState state, const std::string& error = {}) const {
        // States reported before anyone listens are dropped and not repeated later.
        if (listener_) listener_(state, error, {});
    }
    std::string_view Name() const {
        return format_ == EAdFormat::Interstitial ? "MediationInterstitialManager" : "MediationRewardVideoManager";
    }

    EAdFormat format_;
    IAdsSdk& sdk_;
    MediationInitializer& initializer_;
    IMediationConsentDialog& consent_;
    NetworkConnectionChecker& checker_;
    StateListener listener_;
    std::optional<Subscription> events_; // created by the first `Configure`
    // A new `Show` replaces the check of the previous one. As both subscriptions are declared
    // after `listener_`, they are destroyed before it, and their callbacks cannot meet a destroyed
    // listener.
    Subscription check_;
};

// Gets its behaviour from one base and its interface from the other. This works because
// `IAdManager` is a virtual base: both share one copy, so the overrides of the first also serve
// the second.
class MediationInterstitialManager final : public AbstractMediationManager, public Implements<IInterstitialManager> {
public:
    MediationInterstitialManager(IAdsSdk& sdk, MediationInitializer& initializer, IMediationConsentDialog& consent,
                                 NetworkConnectionChecker& checker)
        : AbstractMediationManager(EAdFormat::Interstitial, sdk, initializer, consent, checker) {}
};
// The separate type lets the container give each wrapper its own manager, though both kinds share
// the library, the initializer and the dialog.
class MediationRewardVideoManager final : public AbstractMediationManager, public Implements<IRewardVideoManager> {
public:
    MediationRewardVideoManager(IAdsSdk& sdk, MediationInitializer& initializer, IMediationConsentDialog& consent,
                                NetworkConnectionChecker& checker)
        : AbstractMediationManager(EAdFormat::RewardedVideo, sdk, initializer, consent, checker) {}
};
