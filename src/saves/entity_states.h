// The entities that are saved. docs/saves.md shows how to add a field.
#pragma once

#include "engine/data/math_fields.h"
#include "model/records/constructions_map.h"
#include "model/records/items.h"
#include "model/records/keys.h"
#include "model/records/mission_types.h"
#include "model/records/quest_types.h"
#include "model/uid.h"
#include "saves/state.h"

// --- the player ---

struct PlayerAttributeState {
    std::optional<float> Health, ActiveMaxHealth, Oxygen, ActiveMaxOxygen, Stamina, ActiveMaxStamina, Hunger,
        ActiveMaxHunger, Thirst, ActiveMaxThirst;
    std::optional<int> Coins, TrainFuel, PerkPoints, SurvivalPoints, Experience;

    STATE_FIELDS(PlayerAttributeState, Health, (ActiveMaxHealth, Since(1, 4)), Oxygen, (ActiveMaxOxygen, Since(1, 4)),
                 Stamina, (ActiveMaxStamina, Since(1, 4)), Hunger, (ActiveMaxHunger, Since(1, 4)), Thirst,
                 (ActiveMaxThirst, Since(1, 4)), Coins, (TrainFuel, Since(1, 0)), (PerkPoints, Since(1, 3)),
                 (SurvivalPoints, Since(1, 3)), (Experience, Since(1, 3, 1)))
};

struct AttributePointState {
    std::optional<::Uid> Uid;
    std::optional<int> AttributePoints, StaminaPoints, StealthPoints, StrengthPoints, VitalityPoints;

    STATE_FIELDS(AttributePointState, Uid, AttributePoints, StaminaPoints, StealthPoints, StrengthPoints,
                 VitalityPoints)
};

struct PerkState {
    std::optional<EPerkType> PerkType;
    std::optional<int> Level;

    STATE_FIELDS(PerkState, PerkType, Level)
};

// --- containers and items ---

struct InventoryState {
    std::optional<::Uid> Uid, Owner;
    std::optional<int> Capacity;

    STATE_FIELDS(InventoryState, Uid, Owner, Capacity)
};

struct EquipmentState {
    std::optional<::Uid> Uid, Owner;

    STATE_FIELDS(EquipmentState, Uid, Owner)
};

struct InboxState {
    std::optional<::Uid> Uid, Owner;
    std::optional<int> Capacity;

    STATE_FIELDS(InboxState, Uid, Owner, Capacity)
};

struct ChestState {
    std::optional<::Uid> Uid;
    std::optional<EObjectType> ObjectType;
    std::optional<int> Index;
    std::optional<::Uid> Owner;
    std::optional<int> Capacity;

    STATE_FIELDS(ChestState, Uid, ObjectType, Index, Owner, Capacity)
};

struct ContainerItemState {
    std::optional<::Uid> Uid;
    std::optional<EObjectType> ObjectType;
    std::optional<::Uid> InContainer;
    std::optional<int> Count, Index;
    std::optional<float> Durability;
    std::optional<int> Quality;

    STATE_FIELDS(ContainerItemState, Uid, ObjectType, InContainer, Count, Index, Durability, (Quality, Since(1, 0)))
};

// --- the player's location and trip ---

struct EnvironmentState {
    std::optional<int> TimeTotalSeconds;
    std::optional<ELocationType> LocationType, FromLocation, ToLocation;
    std::optional<int> TransitionTime;

    STATE_FIELDS(EnvironmentState, TimeTotalSeconds, (LocationType, Since(1, 0)), (FromLocation, Since(1, 4)),
                 (ToLocation, Since(1, 4)), (TransitionTime, Since(1, 4)))
};

struct TravelerState {
    std::optional<::Uid> Uid;
    std::optional<int64_t> Timestamp;
    std::optional<ELocationType> TravelFrom, TravelTo;

    STATE_FIELDS(TravelerState, Uid, Timestamp, TravelFrom, TravelTo)
};

// --- missions ---

struct MissionState {
    std::optional<EMissionId> MissionId;
    std::optional<EMissionStatus> MissionStatus;

    STATE_FIELDS(MissionState, MissionId, MissionStatus)
};

struct MissionCompletedState {
    std::optional<EMissionId> MissionId;

    STATE_FIELDS(MissionCompletedState, MissionId)
};

struct MissionTriggerState {
    std::optional<EMissionId> MissionId;
    bool Completed = false;
    std::optional<::Uid> Owner;

    STATE_FIELDS(MissionTriggerState, MissionId, Completed, (Owner, Since(1, 4)))
};

struct QuestState {
    std::optional<EMissionId> InMission;
    std::optional<int> Index;
    std::optional<EQuestStatus> QuestStatus;
    std::optional<int> QuestStep;
    std::optional<QuestProgress> Progress;
    std::optional<std::vector<std::string>> ReadLetters; // from 1.9.3 on, only the location saves them
    std::optional<QuestScene> StepScene;

    using Copiers = StateCopiers<STATE_EACH(InMission, Index, QuestStatus, QuestStep, Progress, StepScene)>;
    FIELDS(QuestState, InMission, Index, QuestStatus, QuestStep, (Progress, Since(1, 9)),
           (ReadLetters, Since(1, 9, 1), Until(1, 9, 3)), (StepScene, Since(1, 9, 5)))
};

// --- objects of a location or of the player's train ---

struct GameStationState {
    std::optional<::Uid> Uid;
    std::optional<int> Index;
    std::optional<EStationType> Station;
    std::optional<::Uid> Owner;

    STATE_FIELDS(GameStationState, Uid, Index, Station, (Owner, Since(1, 4)))
};

struct CraftStationState {
    std::optional<::Uid> Uid;
    std::optional<EStationType> Station;
    std::optional<int> Level;
    std::optional<int64_t> Timestamp;
    bool InProcessing = false, Upgrading = false, Completed = false;
    std::optional<::Uid> Owner;

    STATE_FIELDS(CraftStationState, Uid, Station, Level, Timestamp, InProcessing, Upgrading, Completed,
                 (Owner, Since(1, 4)))
};

struct RestorableState {
    std::optional<::Uid> Uid;
    bool Restored = false;
    std::optional<EObjectType> ObjectType;
    bool Restoring = false;
    std::optional<int64_t> Timestamp;

    STATE_FIELDS(RestorableState, Uid, Restored, ObjectType, Restoring, Timestamp)
};

struct DoorState {
    std::optional<::Uid> Uid;
    std::optional<int> Index;
    bool Opened = false, Locked = false;
    std::optional<::Uid> Owner;

    STATE_FIELDS(DoorState, Uid, Index, Opened, Locked, (Owner, Since(1, 4)))
};

struct LootState {
    std::optional<::Uid> Uid;
    std::optional<EObjectType> ObjectType;
    std::optional<Vector3> Position;
    std::optional<Quaternion> Rotation;
    std::optional<::Uid> Owner;

    STATE_FIELDS(LootState, Uid, ObjectType, Position, Rotation, (Owner, Since(1, 4)))
};

struct ResourceState {
    std::optional<::Uid> Uid;
    std::optional<EObjectType> ObjectType;
    std::optional<Vector3> Position;
    std::optional<Quaternion> Rotation;
    std::optional<float> Durability, Countdown;
    std::optional<Vector3> InitialPosition;
    std::optional<::Uid> Owner;

    STATE_FIELDS(ResourceState, Uid, ObjectType, Position, Rotation, Durability, Countdown, InitialPosition,
                 (Owner, Since(1, 4)))
};

struct BlockageState {
    std::optional<::Uid> Uid;
    std::optional<int> Index;
    bool Invisible = false;
    std::optional<::Uid> Owner;

    STATE_FIELDS(BlockageState, Uid, Index, Invisible, (Owner, Since(1, 4)))
};

/// A construction of the player, in the location or on the train.
struct ConstructionState {
    std::optional<::Uid> Uid;
    std::optional<EObjectType> ObjectType;
    std::optional<ConstructionPlace> Place;
    std::optional<Quaternion> Rotation;
    std::optional<float> Health;
    bool Opened = false;
    std::optional<::Uid> Owner;

    STATE_FIELDS(ConstructionState, Uid, ObjectType, Place, Rotation, Health, (Opened, Since(1, 9)),
                 (Owner, Since(1, 9)))
};

struct LocationEntityState {
    std::optional<::Uid> Uid;
    std::optional<std::vector<std::string>> KnownThings;
    std::optional<std::vector<BoxContent>> LeftInBoxes;

    STATE_FIELDS(LocationEntityState, Uid, (KnownThings, Since(1, 9, 2)), (LeftInBoxes, Since(1, 9, 4)))
};
