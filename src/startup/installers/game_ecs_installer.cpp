// The entities of a match, and its systems in their order.

#include "engine/container/named_services.h"
#include "engine/scene/component.h"
#include "model/contexts.h"
#include "model/event_systems.h"
#include "model/systems/bootstrap.h"
#include "model/systems/common_systems.h"
#include "model/systems/match_mode_service.h"
#include "model/systems/reward_debts.h"
#include "model/systems/unheard_commands.h"
#include "startup/build_settings.h"

namespace {

struct GameEcsInstaller final : Component, IInstaller {
    // Has to run before `InstallBindings`, which chooses the systems by the build type and match
    // mode stored here.
    void Construct(IBuildSetting& buildSetting, IMatchModeService& matchMode) {
        isDebug_ = buildSetting.BuildType() != EBuildType::Release;
        mode_ = matchMode.CurrentMode();
    }

    void InstallBindings(Container& container) override {
        Contexts& contexts = Contexts::sharedInstance();
        BindContexts(container, contexts);
        container.Bind<RewardDebts>().AsSingle();
        BindCountdownSystems(container);
        // Leaves out systems that take no part in the current mode. The cleaners are bound further
        // down, after the systems and events that may still need what they clear.
        GameEcsSystems::Install(container, isDebug_,
                                [this](const GameSystem& system) { return TakesPart(system, mode_); });
        BindServices(container,
                     {"CloudsInitializeSystem", "CloudsMovementSystem", "CloudsColorSystem"}); // they show the weather
        // The lambda runs once per type of event systems. `std::ref` hands over the shared
        // contexts themselves instead of a copy.
        EachEventSystems([&]<class TEvents>() {
            container.BindInterfacesTo<TEvents>().AsSingle().WithArguments(std::ref(contexts));
        });
        BindDestroyedCleaners(container, contexts);
        container.BindInterfacesTo<UnheardCommandsCleaner>().AsSingle();

        // One object under two types: `Bootstrap` receives it as `CustomFeature`, others as
        // `IGameFeature`, so both sides work with the same systems.
        auto feature = std::make_shared<GameFeature>();
        container.Bind<IGameFeature>().FromInstance(feature);
        container.Bind<CustomFeature>().FromInstance(feature).WhenInjectedInto<Bootstrap>();
        container.Bind<Contexts>().FromInstance(contexts).WhenInjectedInto<Bootstrap>();
        // Nobody has to ask for `Bootstrap`; `NonLazy` creates it anyway, and without that the
        // match might not begin.
        container.BindInterfacesTo<Bootstrap>().AsSingle().NonLazy();
    }

    bool isDebug_ = false;
    EMatchMode mode_ = EMatchMode::Regular;
};
REGISTER_COMPONENT(GameEcsInstaller)

} // namespace
