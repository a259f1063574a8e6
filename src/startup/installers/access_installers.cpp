// How games are saved: what copies entities into records and back, and what brings the records to the disk.

#include "engine/container/named_services.h"
#include "engine/scene/component.h"

class IGeneralStateDao;
class ILocationStateDaoHolder;

namespace {

class SaveFilesPersistenceInstaller final : public Component, public IInstaller {
public:
    DERIVED_FIELDS(SaveFilesPersistenceInstaller, Component)
    void InstallBindings(Container& container) override {
        BindService(container, "RegularGameLocalStorage").AsTransient().WithArguments("/gameState");
        BindService(container, "SandboxGameLocalStorage").AsTransient().WithArguments("/gameState.sandbox");
    }
};
REGISTER_COMPONENT(SaveFilesPersistenceInstaller)

/// What serves every game.
class ProjectAccessInstaller final : public Component, public IInstaller {
public:
    DERIVED_FIELDS(ProjectAccessInstaller, Component)
    void InstallBindings(Container& container) override {
        for (auto access : {"LocationEntityPropertyAccess", "InventoryPropertyAccess", "EquipmentPropertyAccess", "InboxPropertyAccess",
                            "ChestPropertyAccess", "PlayerAttributePropertyAccess", "ContainerItemPropertyAccess", "EnvironmentPropertyAccess",
                            "AttributePointPropertyAccess", "DoorPropertyAccess", "LootPropertyAccess", "ResourcePropertyAccess",
                            "BlockagePropertyAccess", "GameStationPropertyAccess", "CraftStationPropertyAccess", "RestorablePropertyAccess",
                            "TravelerPropertyAccess", "PerkPropertyAccess", "MissionPropertyAccess", "MissionCompletedPropertyAccess",
                            "QuestPropertyAccess", "MissionTriggerPropertyAccess"})
            BindService(container, access).AsSingle().InitOrder(-100); // before whatever saves or loads
        BindServices(container, {"GeneralStateDaoMigrator_v_1_0_0", "GeneralStateDaoMigrator_v_1_3_0", "GeneralStateDaoMigrator_v_1_3_1",
                                 "GeneralStateDaoMigrator_v_1_4_0", "GeneralStateDaoMigrator_v_1_5_0", "GeneralStateDaoMigrator_v_1_7_0",
                                 "LocationStateMigrator_v_1_3_0", "LocationStateMigrator_v_1_4_0"});
        for (std::string state : {"DoorState", "LootState", "ResourceState", "ContainerItemState", "BlockageState", "GameStationState",
                                  "CraftStationState", "RestorableState", "PerkState", "MissionState", "MissionCompletedState", "QuestState",
                                  "MissionTriggerState", "ChestState"})
            container.Gap("StatePool<" + state + ", I" + state + ">", "not built yet");
        BindServices(container, {"GeneralStateHolder"});
        BindServiceFromSubstitute<IGeneralStateDao>(container, "GeneralStateDao").AsSingle();
        BindServices(container, {"GeneralStateByteConverter", "GeneralStateDaoMigration", "GeneralStatePool"});
    }
};
REGISTER_COMPONENT(ProjectAccessInstaller)

/// What serves the game that is played.
class LocationAccessInstaller final : public Component, public IInstaller {
public:
    DERIVED_FIELDS(LocationAccessInstaller, Component)
    void InstallBindings(Container& container) override {
        BindServices(container, {"InventoryAccess", "EquipmentAccess", "InboxAccess", "GeneralChestAccess", "PlayerAttributeAccess",
                                 "GeneralContainerItemAccess", "GeneralGameStationAccess", "GeneralCraftStationAccess", "GeneralRestorableAccess",
                                 "EnvironmentAccess", "AttributePointAccess", "TravelerAccess", "PerkAccess", "MissionAccess",
                                 "MissionCompletedAccess", "QuestAccess"});
        BindServices(container, {"LocationEntityAccess", "LocationContainerItemAccess", "DoorAccess", "LootAccess", "ResourceAccess", "BlockageAccess",
                                 "LocationGameStationAccess", "LocationCraftStationAccess", "LocationRestorableAccess", "MissionTriggerAccess"});
        BindServices(container, {"LocationStateDaoFactory", "LocationStateByteConverter", "LocationStateDaoMigration"});
        BindServiceFromSubstitute<ILocationStateDaoHolder>(container, "LocationStateDaoHolder").AsSingle();
        BindServices(container, {"GeneralStateAccess", "LocationStateAccess", "GeneralStateStoreProgressHandler", "LocationStateStoreProgressHandler",
                                 "LocationStateMemoryPool"});
    }
};
REGISTER_COMPONENT(LocationAccessInstaller)

} // namespace
