// The two kinds of save file. Each contains one of these records.
#pragma once

#include "model/records/drop_containers.h"
#include "saves/entity_states.h"

// --- only saved by the first versions; their files can still be read ---

struct SkillState {
    std::optional<::Uid> Uid;
    std::optional<int> SkillPoints, StaminaSkillPoints, StealthSkillPoints, StrengthSkillPoints, VitalitySkillPoints,
        Experience;

    FIELDS(SkillState, Uid, SkillPoints, StaminaSkillPoints, StealthSkillPoints, StrengthSkillPoints,
           VitalitySkillPoints, (Experience, Until(1, 3, 1)))
};

struct DropContainerState {
    std::optional<::Uid> Uid, Owner;
    bool Locked = false;
    std::optional<EContainerID> ContainerID;

    FIELDS(DropContainerState, Uid, Owner, Locked, ContainerID)
};

struct InnerDropContainerState {
    std::optional<::Uid> Uid, Owner;
    bool Locked = false;
    std::optional<EContainerID> ContainerID;
    std::optional<int> Coins;

    FIELDS(InnerDropContainerState, Uid, Owner, Locked, ContainerID, Coins)
};

struct GameDropContainerState {
    std::optional<::Uid> Uid, Owner;
    std::optional<EContainerID> ContainerID;
    std::optional<EDropContainerType> ContainerType;
    std::optional<int> Keys;
    std::optional<Vector3> Position;
    std::optional<Quaternion> Rotation;
    bool Locked = false;
    std::optional<int> Index;
    bool Inspected = false;

    FIELDS(GameDropContainerState, Uid, Owner, ContainerID, ContainerType, Keys, Position, Rotation, Locked, Index,
           Inspected)
};

// --- the files ---

/// Everything that stays with the player from location to location.
struct GeneralState {
    InventoryState Inventory;
    EquipmentState Equipment;
    InboxState Inbox;
    PlayerAttributeState PlayerAttributes;
    std::vector<ContainerItemState> ContainerItems;
    EnvironmentState Environment;
    AttributePointState AttributePoint;
    TravelerState Traveler;
    std::vector<PerkState> Perks;
    std::vector<MissionState> Missions;
    std::vector<MissionCompletedState> MissionsCompleted;
    std::vector<QuestState> Quests;
    std::vector<CraftStationState> CraftStations;
    std::vector<RestorableState> Restorables;
    std::vector<GameStationState> GameStations;
    std::vector<ChestState> Chests;
    std::vector<ConstructionState> Constructions;

    // Before 1.0 the world was saved here too, and before 1.4 attribute points were skills.
    std::vector<DropContainerState> DropContainers;
    std::vector<InnerDropContainerState> InnerDropContainers;
    SkillState Skill;
    std::vector<DoorState> Doors;
    std::vector<GameDropContainerState> GameDropContainers;
    std::vector<LootState> Loots;
    std::vector<ResourceState> Resources;

    std::vector<std::string> Purchases; // stored in the file's seal

    FIELDS(GeneralState, Inventory, Equipment, Inbox, (DropContainers, Until(1, 0)), (InnerDropContainers, Until(1, 0)),
           PlayerAttributes, ContainerItems, Environment, (Skill, Until(1, 4)), (AttributePoint, Since(1, 4)),
           (Doors, Until(1, 0)), (GameDropContainers, Until(1, 0)), (Loots, Until(1, 0)), (Resources, Until(1, 0)),
           (Traveler, Since(1, 0)), (Perks, Since(1, 3)), (Missions, Since(1, 3)), (MissionsCompleted, Since(1, 3)),
           (Quests, Since(1, 3)), (CraftStations, Since(1, 5)), (Restorables, Since(1, 5)), (GameStations, Since(1, 5)),
           (Chests, Since(1, 7)), (Constructions, Since(1, 9)))
};

/// Everything that stays in one location.
struct LocationState {
    std::vector<ContainerItemState> ContainerItems;
    std::vector<DoorState> Doors;
    std::vector<LootState> Loots;
    std::vector<ResourceState> Resources;
    std::vector<BlockageState> Blockages;
    std::vector<GameStationState> GameStations;
    std::vector<CraftStationState> CraftStations;
    std::vector<RestorableState> Restorables;
    std::vector<MissionTriggerState> MissionTriggers;
    LocationEntityState Location;
    std::vector<ConstructionState> Constructions;
    std::vector<ChestState> Chests; // the chests among the constructions

    FIELDS(LocationState, ContainerItems, Doors, Loots, Resources, Blockages, GameStations, CraftStations, Restorables,
           (MissionTriggers, Since(1, 3)), (Location, Since(1, 4)), (Constructions, Since(1, 8)), (Chests, Since(1, 8)))
};

// The descriptions of these records take five seconds to compile, so only one file contains them.
extern template const TypeInfo& TypeOf<GeneralState>();
extern template const TypeInfo& TypeOf<LocationState>();
