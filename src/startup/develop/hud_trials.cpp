// For developers: single parts of the HUD, in the scenes "develop/Notifications" and "develop/Vitals".

#include "engine/engine.h"
#include "engine/signals/declare_signals.h"
#include "engine/signals/windows.h"
#include "model/contexts.h"
#include "model/game_ecs_systems.h"
#include "model/signals/prompts.h"
#include "startup/installers/view_rows.h"
#include "ui/hud/message_panels.h"
#include "ui/hud/vital_panels.h"

namespace {

/// Shows three notices, one after another.
struct UIDevelopSceneInstallerNotificationTest final : Component, IInstaller {
    Ref<SceneObject> Canvas;
    DERIVED_FIELDS(UIDevelopSceneInstallerNotificationTest, Component, (Canvas, Required()))

    void InstallBindings(Container& container) override {
        container_ = &container;
        DeclareSignals<SignalShowNotification>(container);
        // Transient, so each class that asks for a QueueHelper gets an instance of its own.
        BindService(container, "QueueHelper").AsTransient();
        BindViews(container, {"Notification"}, *Canvas);
    }

    void OnStarted() override {
        auto& controller = container_->Resolve<NotificationViewController>();
        // This scene opens no window that would give the controller its state, so that is done by
        // hand. The state has to be set before ProcessState can act on it.
        controller.SetState({.IsActive = true, .InFocus = true, .Order = 1});
        controller.ProcessState();
        notices_ = GetEngine().timers.NextFrame([this] { // the controller listens by then
            // All three signals are fired within one frame. That the notices appear one after
            // another is up to the receiver, not to this loop.
            for (auto message : {"Test One ", "Test Two ", "Test Final "})
                container_->Resolve<SignalBus>().Fire(SignalShowNotification{message});
        });
    }

    Container* container_ = nullptr;
    Subscription notices_;
};
REGISTER_COMPONENT(UIDevelopSceneInstallerNotificationTest)

struct GameHudWindowTest final : WindowBase {
    // The name and the controllers go to the base class here, where InventoryWindowTest overrides
    // Name and AddControllers instead.
    GameHudWindowTest() : WindowBase("Gameplay", {"VitalParametersViewController"}) {}
};
REGISTER_SERVICE(GameHudWindowTest)

/// Shows the panel of vitals after three seconds.
struct UiDevelopSceneInstallerQuestsCongratulationsTest final : Component, IInstaller {
    Ref<SceneObject> Canvas;
    DERIVED_FIELDS(UiDevelopSceneInstallerQuestsCongratulationsTest, Component, (Canvas, Required()))

    void InstallBindings(Container& container) override {
        container_ = &container;
        container.BindInterfacesAndSelfTo<GameHudWindowTest>().AsSingle();
        // Only the contexts are bound, without the feature and the Bootstrap that BindWorld adds
        // for the trials of building and the inventory.
        BindContexts(container, Contexts::sharedInstance());
        BindViews(container, {"VitalParameters"}, *Canvas);
    }

    void OnStarted() override {
        // The window is opened through the signal bus, which is resolved when the timer fires and
        // not when it is set. Until then the canvas can be seen without the panel.
        open_ = GetEngine().timers.After(
            3, [this] { OpenWindow<GameHudWindowTest>(container_->Resolve<SignalBus>(), EWindowLayer::Local); });
    }

    Container* container_ = nullptr;
    Subscription open_;
};
REGISTER_COMPONENT(UiDevelopSceneInstallerQuestsCongratulationsTest)

} // namespace
