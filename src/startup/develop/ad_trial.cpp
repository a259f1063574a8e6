// For developers: loads ads manually, in the scene "develop/Ads".

#include "engine/canvas/controls.h"
#include "engine/windows/bind_ui.h"
#include "services/ads/ad_wrapper.h"

namespace {

class AdTestView final : public UiView {
public:
    Ref<Button> Interstitial, Video;
    DERIVED_FIELDS(AdTestView, UiView, (Interstitial, Part()), (Video, Part()))
};
REGISTER_COMPONENT(AdTestView)

class AdTestController final : public Extends<UiController<AdTestView>, IInitializable> {
public:
    // Both buttons go through `Preload` and differ only in the wrapper they pass.
    void Initialize() override {
        subscriptions_ += View().Interstitial->onClick.Add([this] { Preload(interstitials_); });
        subscriptions_ += View().Video->onClick.Add([this] { Preload(videos_); });
    }

private:
    /// Loads an ad. Meanwhile, a window covers the game.
    void Preload(IAdWrapper& ads) {
        ads.Configure(); // in a match, `GameInitializeSystem` does this
        // Both kinds of ads share this one subscription. Pressing a button again replaces the
        // earlier listener, so only the ad requested last can close the window.
        state_ = ads.SetChangeStateAction([this](EAdState state, const AdRequest&) {
            // Any state other than `Preload` closes the window, so that it does not stay over the
            // game when a load ends without an ad.
            if (state != EAdState::Preload) load_.Close();
        });
        // Shown before the load begins: if the state changed during the call of `Preload`, the
        // window would otherwise be closed first and then opened for good.
        load_.Show();
        ads.Preload({});
    }

    IInterstitialWrapper& interstitials_ = Need();
    IRewardVideoWrapper& videos_ = Need();
    ILoadController& load_ = Need();
    Subscription state_;
    Subscriptions subscriptions_;
};

// Binds the view and its controller, and activates the controller by hand once the scene has
// started. `InstallBindings` must run before `OnStarted`, which uses the container stored there.
struct AdTestInstaller final : Component, IInstaller {
    Ref<SceneObject> Canvas;
    DERIVED_FIELDS(AdTestInstaller, Component, (Canvas, Required()))

    void InstallBindings(Container& container) override {
        container_ = &container;
        BindUiView<AdTestController, AdTestView>(container, "ui/AdTestView", Canvas.Get());
    }

    void OnStarted() override {
        auto& controller = container_->Resolve<AdTestController>();
        // The state has to be set first, as `ProcessState` works on what was set.
        controller.SetState({.IsActive = true, .InFocus = true});
        controller.ProcessState();
    }

    Container* container_ = nullptr;
};
REGISTER_COMPONENT(AdTestInstaller)

} // namespace
