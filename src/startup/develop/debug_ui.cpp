// The developers' panel, only in debug builds.

#include "engine/canvas/canvas.h"
#include "engine/container/container.h"
#include "engine/engine.h"
#include "engine/log/log.h"
#include "model/screen/debug_view.h"
#include "startup/build_settings.h"

namespace {

/// F1 opens and closes the panel.
class DebugView final : public Extends<Widget, IDebugView>, public IFrameHook, private IDebugView::Controls {
public:
    // The controls are a private base of this widget, so the fields linked below are the very ones
    // handed out here, without a copy.
    const IDebugView::Controls& GetControls() const override { return *this; }
    void Frame() override {
        // Switches the panel object and not the widget itself, which stays active and can hear F1
        // again while the panel is closed.
        if (GetEngine().input.WasPressed(EKey::F1)) panel_->SetActive(!panel_->ActiveSelf());
    }

    DERIVED_FIELDS(DebugView, Widget, panel_, (fpsText, Part()), (dropContainerText, Part()),
                   (worldSpeedSlider, Part()), (damageToggle, Part()), (coinButton, Part()), (deadButton, Part()),
                   (staminaZeroButton, Part()), (staminaSubOneButton, Part()), (hungerZeroButton, Part()),
                   (hungerSubTenButton, Part()), (thirstSubTenButton, Part()), (updateFogButton, Part()), treesRoot,
                   addItemRoot, itemButtonPrefab)

private:
    Ref<SceneObject> panel_;
};
REGISTER_COMPONENT(DebugView)

/// A button that shows and hides objects.
struct DebugSwitchButton final : Component {
    // The state given to all the objects at the start, whatever their own state in the scene is.
    bool initialState = true;
    std::vector<Ref<SceneObject>> gameObjects;
    DERIVED_FIELDS(DebugSwitchButton, Component, initialState, gameObjects)

    void OnLinked() override {
        SetState(initialState);
        // Needs a `Button` on the same object. Each press inverts the state set last: with
        // `initialState` true, the first press hides the objects and the second shows them.
        pressed_ = GetObject().Get<Button>()->onClick.Add([this] { SetState(!state_); });
    }

    // Gives all objects the same state instead of inverting each one, so objects that were
    // switched elsewhere fall back in line at the next press.
    void SetState(bool state) {
        state_ = state;
        for (auto& object : gameObjects) object->SetActive(state);
    }
    bool state_ = false;
    Subscription pressed_;
};
REGISTER_COMPONENT(DebugSwitchButton)

/// A light that turns on at the first exception, and stays on.
struct ExceptionIndicatorView final : Component {
    Ref<Image> image;
    DERIVED_FIELDS(ExceptionIndicatorView, Component, (image, Near()))

    void OnLinked() override {
        // Switched off before listening begins, so that an exception logged from then on is not
        // wiped out again.
        image->Enabled(false);
        // Messages of other levels, ordinary errors included, leave the light as it is.
        messages_ = Log::OnMessage([this](const LogMessage& message) {
            if (message.level == ELogLevel::Exception) image->Enabled(true);
        });
    }

    // The listener uses `image`, so it must not outlive this component.
    Subscription messages_;
};
REGISTER_COMPONENT(ExceptionIndicatorView)

struct DebugUiInstaller final : Component, IInstaller {
    Template debugCanvas;
    DERIVED_FIELDS(DebugUiInstaller, Component, debugCanvas)

    void Construct(IBuildSetting& buildSetting) { isRelease_ = buildSetting.BuildType() == EBuildType::Release; }
    // Depends on `Construct` having read the build type before. In a release build it creates no
    // canvas and binds no view, so nothing here provides `IDebugView` then.
    void InstallBindings(Container& container) override {
        if (isRelease_) return;
        // The canvas has to exist first, as the view is created from its template beneath it.
        SceneObject& canvas = container.InstantiateTemplate(debugCanvas.name, {});
        container.BindInterfacesAndSelfTo<DebugView>().FromTemplate("ui/DebugView", &canvas).AsSingle();
    }

    bool isRelease_ = false;
};
REGISTER_COMPONENT(DebugUiInstaller)

} // namespace
