// Features of a match that have installers of their own. Many are lists to which a class adds itself by its row.

#include "engine/container/named_services.h"
#include "engine/scene/component.h"
#include "engine/signals/declare_signals.h"
#include "model/signals/missions.h"
#include "model/systems/debug_passes.h"
#include "startup/build_settings.h"
#include "startup/installers/task_builder_rows.h"

namespace {

class AttributeBuffInstaller final : public Component, public IInstaller {
public:
    void InstallBindings(Container& container) override {
        BindServices(container, {"BlowService", "ApplyOrRemoveBuffService", "ChangeHealthBuffFactory",
                                 "ChangeStaminaRegBuffFactory", "ChangeHealthIntervalBuffFactory",
                                 "ChangeHungerIntervalBuffFactory", "ChangeThirstIntervalBuffFactory",
                                 "ChangeStaminaIntervalBuffFactory", "ChangeHealthActiveMaxIntervalBuffFactory",
                                 "ChangeHungerActiveMaxIntervalBuffFactory", "ChangeThirstActiveMaxIntervalBuffFactory",
                                 "ChangeStaminaActiveMaxIntervalBuffFactory"});
    }
};
REGISTER_COMPONENT(AttributeBuffInstaller)

/// Gives debug builds a way to draw.
class DebugInstaller final : public Component, public IInstaller {
public:
    void Construct(IBuildSetting& buildSetting) { isDebug_ = buildSetting.BuildType() == EBuildType::Debug; }
    void InstallBindings(Container& container) override {
        if (isDebug_) container.Bind<DebugPasses>().AsSingle().NonLazy();
    }

private:
    bool isDebug_ = false;
};
REGISTER_COMPONENT(DebugInstaller)

class EquipmentInstaller final : public Component, public IInstaller {
public:
    void InstallBindings(Container& container) override {
        BindServices(container, {"EquipmentHandler"});
        for (auto handler : {"DamageProtectionBuffHandler", "StaminaRegenerationBuffHandler", "StealthBuffHandler",
                             "IncreaseCapacityBuffHandler"})
            BindService(container, handler).AsTransient();
    }
};
REGISTER_COMPONENT(EquipmentInstaller)

class PerkInstaller final : public Component, public IInstaller {
public:
    void InstallBindings(Container& container) override {
        BindServices(container, {"PerkService", "PerkHandlers", "PerkLocalizer", "HeatResistancePerkHandler",
                                 "MedicPerkHandler", "ThirstControlPerkHandler", "HungerControlPerkHandler",
                                 "IronLungsPerkHandler", "ColdResistancePerkHandler"});
    }
};
REGISTER_COMPONENT(PerkInstaller)

class MissionsAndQuestsInstaller final : public Component, public IInstaller {
public:
    void InstallBindings(Container& container) override {
        BindServices(container, {"ZoneEnteredMt::Provider", "StoryMt::Provider", "NoteMt::Provider",
                                 "RuralMailTrigger::Provider", "FishermanVillageInitializer"});
        DeclareSignals<SignalQuestStepComplete>(container);
        BindServices(container,
                     {"MissionService", "MissionLocalizer", "QuestNodeResolver", "MissionTriggerProvidersLibrary",
                      "QuestTaskBuildersLibrary", "QuestBehaviourTreeFactory"});
        BindTaskBuilders(container, {"StartStepNode",
                                     "CompleteQuestNode",
                                     "QuestInfoNode",
                                     "ReachPointStepNode",
                                     "ReachObjectStepNode",
                                     "CollectAllItemsStepNode",
                                     "UseItemStepNode",
                                     "EquipItemStepNode",
                                     "InteractWithObjectStepNode",
                                     "PlayerKillStepNode",
                                     "InspectObjectNearPointStepNode",
                                     "InteractWithObjectNearPointStepNode",
                                     "InteractWithObjectWithNameStepNode",
                                     "ObtainItemsOfSameTypeStepNode",
                                     "CarryItemsStepNode",
                                     "BringItemsStepNode",
                                     "BuildAboardStepNode",
                                     "WearStepNode",
                                     "EquipItemOfSameTypeStepNode",
                                     "StartMissionStepNode",
                                     "MonologueStepNode",
                                     "NoteCloseStepNode",
                                     "ReadLettersStepNode",
                                     "ObtainItemsFromDropContainerStepNode",
                                     "CloseDropContainerStepNode",
                                     "CloseBlockageStepNode",
                                     "AddItemInDropContainerNearPointPostSa",
                                     "AddItemsInContainerPostSa",
                                     "TakeItemPostSa",
                                     "RemoveMarkerFromAllQuestItemsPostSa",
                                     "RemoveMarkerFromPointPostSa",
                                     "DestroyNoteEntityPostSa",
                                     "DestroyDropContainerEntityPostSa",
                                     "DestroyBlockageEntityPostSa",
                                     "SpawnZombiesPostSa",
                                     "DestroyItemEntityPostSa",
                                     "InitDropContainerFromViewPostSa",
                                     "LoadLocationPostSa",
                                     "SetObjectLayerPostSa",
                                     "RotatePlayerTowardsPointPostSa",
                                     "ResetBlockageRemoveUiViewPostSa",
                                     "ChangeObjectActivePostSa",
                                     "SetObjectPositionPostSa",
                                     "WaitPostSa",
                                     "AddItemInNearestDropContainerPreSa",
                                     "AddItemsInDropContainerPreSa",
                                     "AddNoteInNearestDropContainerPreSa",
                                     "DialogShowPreSa",
                                     "SetMarkerToAllQuestItemsPreSa",
                                     "SetMarkerToPointPreSa",
                                     "ShowTooltipPreSa",
                                     "HideTooltipPostSa",
                                     "StopPlayerMovePreSa",
                                     "SpawnZombiesPreSa",
                                     "InitDropContainerFromViewPreSa",
                                     "InitBlockageFromViewPreSa",
                                     "InitBlockageRemoveUiViewPreSa",
                                     "ShowTooltipWithTextPreSa",
                                     "CreateLootEntityPreSa",
                                     "SetObjectPositionPreSa",
                                     "ChangeObjectActivePreSa",
                                     "MakeObjectAsChildOfAnotherPreSa",
                                     "TrainLockedPreSa",
                                     "SetObjectLayerPreSa"});
        BindService(container, "TaskBuilder<CreateNotePreSa>").AsTransient();
    }
};
REGISTER_COMPONENT(MissionsAndQuestsInstaller)

} // namespace
