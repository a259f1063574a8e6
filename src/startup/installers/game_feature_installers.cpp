// Features of a match with their own installers. Registered perks and nodes of quests are bound automatically.

#include "engine/container/named_services.h"
#include "engine/graph/graph.h"
#include "engine/scene/component.h"
#include "engine/signals/declare_signals.h"
#include "missions/steps/task_builder.h"
#include "model/signals/missions.h"
#include "model/systems/debug_passes.h"
#include "player/progress/perk_handlers.h"
#include "startup/build_settings.h"

namespace {

/// In debug builds, calls `GuiRender` and `GizmoRender` in each frame.
struct DebugInstaller final : Component, IInstaller {
    // Has to run before `InstallBindings`, which sees only the container. Until then `isDebug_` is
    // false and nothing would be bound.
    void Construct(IBuildSetting& buildSetting) { isDebug_ = buildSetting.BuildType() == EBuildType::Debug; }
    void InstallBindings(Container& container) override {
        // Nothing in this installer asks for `DebugPasses`, so `NonLazy` has the container create
        // it without waiting for a first use.
        if (isDebug_) container.Bind<DebugPasses>().AsSingle().NonLazy();
    }

    bool isDebug_ = false;
};
REGISTER_COMPONENT(DebugInstaller)

struct EquipmentInstaller final : Component, IInstaller {
    void InstallBindings(Container& container) override {
        // Transient, so each request gets a handler of its own and two buffs do not share the
        // state of one.
        for (auto handler : {"DamageProtectionBuffHandler", "StaminaRegenerationBuffHandler", "StealthBuffHandler",
                             "IncreaseCapacityBuffHandler"})
            BindService(container, handler).AsTransient();
    }
};
REGISTER_COMPONENT(EquipmentInstaller)

struct PerkInstaller final : Component, IInstaller {
    void InstallBindings(Container& container) override { BindAll<IPerkHandler>(container); }
};
REGISTER_COMPONENT(PerkInstaller)

struct MissionsAndQuestsInstaller final : Component, IInstaller {
    void InstallBindings(Container& container) override {
        // The compiler sees these names only as text. A class that is renamed has to be renamed
        // here too, or the mismatch shows up no earlier than at run time.
        BindServices(container, {"ZoneEnteredMt::Provider", "StoryMt::Provider", "NoteMt::Provider",
                                 "RuralMailTrigger::Provider", "FishermanVillageInitializer"});
        // Declared here and not with the long list in `GameInstaller`, which has the other signals
        // of missions.
        DeclareSignals<SignalQuestStepComplete>(container);
        BindServices(container, {"MissionService"});
        BindAll<IQuestNodeTaskBuilder>(container);
    }
};
REGISTER_COMPONENT(MissionsAndQuestsInstaller)

} // namespace
