/*
 * Binds the services, windows and views that the main menu works with. One installer binds the
 * analytics, the settings and the windows by name, while the other creates the canvas and puts the
 * views of those windows on it. The initialisation order ties them together: the settings service
 * starts first, then the settings controller, then whatever keeps a later order.
 */
#include "engine/scene/component.h"
#include "engine/scene/scenes.h"
#include "engine/time/separate_thread_executor.h"
#include "services/analytics/analytics_installers.h"
#include "startup/installers/view_rows.h"

namespace {

struct MenuInstaller final : Component, IInstaller {
    void InstallBindings(Container& container) override {
        VzAnalyticsServiceInstaller::Install(container);
        MobileAnalyticsServiceInstaller::Install(container);
        BindService(container, "MenuWindowManager").AsSingle().NonLazy();
        BindServices(container,
                     {"MenuWindow", "SubmenuWindow", "SettingsWindow", "PlayerCameraHolder", "GraphicsService"});
        // -100 is lower than the -20 of `SettingsController` below, so the service is initialised
        // before the controller.
        BindService(container, "InGameSettingsService").AsSingle().InitOrder(-100);
        // The menu binds only the executor with the default argument. Code moved here from a match
        // that needs the one for strings has to bring its binding along.
        container.BindSubstituteInterfacesTo<ISeparateThreadExecutor<>, DefaultSeparateThreadExecutor<>>().AsSingle();
    }
};
REGISTER_COMPONENT(MenuInstaller)

struct MenuUiPrefabInstaller final : Component, IInstaller {
    Template canvas;
    DERIVED_FIELDS(MenuUiPrefabInstaller, Component, canvas)
    void InstallBindings(Container& container) override {
        // The views hang directly below the root of the canvas, with no search for a `SafeAreaUI`
        // as in a match.
        SceneObject& parent = container.InstantiateTemplate(canvas.name, {});
        BindViews(container, {"MainMenu", "MainSubmenu"}, parent);
        // Runs early, so that the analytics read the switches as the player has left them.
        BindView(container, "SettingsController", "SettingsView", parent).InitOrder(-20);
    }
};
REGISTER_COMPONENT(MenuUiPrefabInstaller)

} // namespace
