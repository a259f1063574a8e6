// The services that live as long as the program, except the tables.

#include "engine/container/named_services.h"
#include "engine/device/installation.h"
#include "engine/device/mail_service.h"
#include "engine/device/vibration.h"
#include "engine/log/log.h"
#include "engine/math/random.h"
#include "engine/net/geo_location_service.h"
#include "engine/scene/scenes.h"
#include "engine/signals/declare_signals.h"
#include "engine/time/countdowns.h"
#include "model/signals/prompts.h"
#include "model/signals/service_proxy.h"
#include "model/systems/match_mode_service.h"
#include "player/progress/player_level_calculator.h"
#include "services/notifications/push_token.h"
#include "startup/installers/view_rows.h"
#include "ui/menu/project_windows.h"
#include "ui/menu/scene_loading_manager.h"
#include "world/tutorial_service.h"

namespace {

// Binds what the menu and the matches have in common. `FromSubstitute` and `Substitute` mark the
// services that can be exchanged from outside; the remaining ones are fixed to the class named
// here.
struct ProjectInstaller final : Component, IInstaller {
    void InstallBindings(Container& container) override {
        container.BindInterfacesTo<EngineRandomProvider>().AsSingle();
        container.BindInterfacesTo<LoadingProcessor>().AsSingle();
        // A provider that is already bound is kept, which lets an earlier installer supply its
        // own. The check works only if that installer runs before this one.
        if (!container.HasBinding<ILocationSceneNameProvider>())
            BindServiceFromSubstitute<ILocationSceneNameProvider>(container, "LocationSceneNameProvider").AsSingle();
        container.BindSubstituteInterfacesTo<ISceneLoadingManager, SceneLoadingManager>().AsSingle();
        container.BindFromSubstitute<IPlayerPrefsManager, PersistancePlayerPrefsManager>().AsSingle();
        container.BindFromSubstitute<IAppVersionService, AppVersionService>().AsSingle();
        container.BindFromSubstitute<IDateTimeService, DateTimeService>().AsSingle();
        // Transient, so each user measures its own intervals and cannot disturb those of another.
        container.BindInterfacesAndSelfTo<IntervalTimeManager>().AsTransient();
        container.BindFromSubstitute<IFirstStartService, FirstStartService>().AsSingle();
        container.BindInterfacesAndSelfTo<VibrationService>().AsSingle();
        container.Bind<SignalBus>().AsSingle();
        container.BindInterfacesTo<ProxySignalNotifier>().AsSingle();
        container.BindInterfacesTo<ProxyNotificationsService>().AsSingle();
        // 24 hours between updates means that the location is asked for about once a day.
        container.BindInterfacesTo<GeoLocationService>().AsSingle().WithArguments(
            GeoLocationService::Settings{.HoursUpdateInterval = 24});
        container.BindInterfacesTo<LoadingProgressHolder>().AsSingle();
        container.BindInterfacesAndSelfTo<PlayerLevelCalculator>().AsSingle();
        container.Bind<IScheduledExecutorService, ScheduledExecutorService>().AsSingle();
        // Requesters for different answers are different types, so a new type of answer needs its
        // own line. Each user gets its own requester, so requests of two users do not meet in one
        // object.
        container.BindInterfacesAndSelfTo<WebRequester<LocationVo>>().AsTransient();
        container.BindInterfacesAndSelfTo<WebRequester<std::string>>().AsTransient();
        // Has to live here and not in a match: `GameInstaller` and `GameUiPrefabInstaller` ask for
        // the mode in `Construct`, before they have bound anything.
        container.BindFromSubstitute<IMatchModeService, MatchModeService>().AsSingle();
        container.BindInterfacesAndSelfTo<MailService>().AsSingle();
        // Created with the program, so that it is there before the first window is asked for.
        container.BindInterfacesTo<ProjectWindowManager>().AsSingle().NonLazy();
        // The order of 10 initialises it after services with a lower number.
        BindService(container, "RevenueTargetingHolder").AsSingle().NonLazy().InitOrder(10);
        BindServiceFromSubstitute<ITutorialService>(container, "TutorialService").AsSingle();

        // The proxies may announce a call while nobody listens, which is normal and not an error.
        DeclareSignals<SignalProxyBefore, SignalProxyAfter>(container, {.subscriberNeeded = false});
    }

    // Runs when the component starts, apart from the bindings. The identifier in the log helps to
    // match its lines to one device.
    void OnStarted() override { Log::Info("device ID = {0}", device_->Info().identifier); }

    Needed<IDevice> device_{this};
};
REGISTER_COMPONENT(ProjectInstaller)

struct UiInstaller final : Component, IInstaller {
    void InstallBindings(Container& container) override {
        // Declared for the whole program, because the menu and a match can both ask for an alert
        // or a confirmation.
        DeclareSignals<SignalMainMenuOpen, SignalAlert, SignalConfirmation>(container);
        // These are the windows only. Their controllers and views are bound in
        // `ProjectUiPrefabsInstaller`, so a new window needs an entry in both places.
        BindServices(container, {"EmptyWindow", "LoadingWindow", "LoadWindow", "AlertWindow", "ConfirmationWindow"});
        ExpectWindowsAskedFor();
    }
};
REGISTER_COMPONENT(UiInstaller)

struct ProjectUiPrefabsInstaller final : Component, IInstaller {
    Template canvas;
    DERIVED_FIELDS(ProjectUiPrefabsInstaller, Component, canvas)
    void InstallBindings(Container& container) override {
        // One canvas carries all the views below. It belongs to the program, apart from the
        // canvases of the menu and the match.
        SceneObject& parent = container.InstantiateTemplate(canvas.name, {});
        BindView(container, "EmptyController", "EmptyView", parent);
        BindView(container, "LoadingController", "LoadingView", parent);
        // A match binds the same view with another controller,
        // `GameIapPurchaseStatusViewController`. A change to the view has to suit both.
        BindView(container, "ProjectIapPurchaseStatusViewController", "IapPurchaseStatusView", parent);
        BindView(container, "RestorePurchaseStatusViewController", "RestorePurchaseStatusView", parent);
        BindView(container, "AlertController", "AlertView", parent);
        BindView(container, "ConfirmationViewController", "ConfirmationView", parent);
        // Not to be confused with `LoadingController` above: the two are separate controllers with
        // separate views and windows.
        BindView(container, "LoadController", "LoadView", parent);
    }
};
REGISTER_COMPONENT(ProjectUiPrefabsInstaller)

} // namespace
