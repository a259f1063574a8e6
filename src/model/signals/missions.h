// Signals about missions, quests, locations and doors.
#pragma once

#include "model/records/mission_types.h"
#include "model/signals/marks.h"
#include "model/uid.h"

struct SignalMissionCreated {
    EMissionId MissionId{};

    FIELDS(SignalMissionCreated, MissionId)
    static SignalMarks Marks() { return Analytics(); }
};
struct SignalMissionStarted {
    EMissionId MissionId{};

    FIELDS(SignalMissionStarted, MissionId)
    static SignalMarks Marks() { return Analytics(); }
};
struct SignalMissionCompleted {
    EMissionId MissionId{};

    FIELDS(SignalMissionCompleted, MissionId)
    static SignalMarks Marks() { return Analytics(); }
};
// Has no marks, unlike the signals for a created, started or completed mission, so a stopped
// mission is not reported through them.
struct SignalMissionStopped {
    EMissionId MissionId{};
};

// Identifies the quest by its name together with the mission. Neither this signal nor the one for
// completion has marks.
struct SignalMissionQuestStarted {
    std::string QuestName;
    EMissionId MissionId{};
};
struct SignalMissionQuestCompleted {
    std::string QuestName;
    EMissionId MissionId{};
};

/// Analytics has its own handler for this signal.
struct SignalQuestStepComplete {
    int questIndex = 0;
    EMissionId missionId{};
    EMissionType missionType{};
    int stepIndex = 0;

    // `Ignore` with `All` sets `ignored` in both reports, while `analytics` stays true. Code that
    // reads the marks has to check both.
    FIELDS(SignalQuestStepComplete, questIndex, missionId, missionType, stepIndex)
    static SignalMarks Marks() { return Analytics().Ignore(EAnalyst::All); }
};

struct SignalEnterLocation {
    Uid LocationUid;
    std::string LocationName, LocationDescription;

    FIELDS(SignalEnterLocation, LocationUid, LocationName, LocationDescription)
    static SignalMarks Marks() {
        // `Hide` stores an empty parameter name, which keeps the uid out of both reports.
        // `LocationDescription` is not hidden, so it is sent to analytics under its own name
        // besides filling the notification.
        return Analytics("location_enter")
            .Hide("LocationUid")
            .Rename("LocationName", "name")
            .Notification(EGameNotificationType::EnterLocation, {"LocationDescription"});
    }
};
// Sends the location as "name", like `SignalEnterLocation`, so both events can be matched by the
// same parameter.
struct SignalExitLocation {
    std::string LocationName;

    FIELDS(SignalExitLocation, LocationName)
    static SignalMarks Marks() { return Analytics("location_exit").Rename("LocationName", "name"); }
};
struct SignalLocationSpawned {
    Uid LocationUid;
    std::string LocationName;
};
struct SignalLocationDespawned {
    std::string LocationName;
    int Counter = 0;

    FIELDS(SignalLocationDespawned, LocationName, Counter)
    static SignalMarks Marks() {
        // One signal becomes two different events. With `Counter` at 3, the SDK gets "game.funnel"
        // with only `location_despawned_counter` = 3. `Maker` has no event name set, so its event
        // is named after the type and carries the location as "name" and the counter under its own
        // name.
        return Analytics()
            .Event("game.funnel", EAnalyst::Sdk)
            .Rename("Counter", "location_despawned_counter", EAnalyst::Sdk)
            .Hide("LocationName", EAnalyst::Sdk)
            .Rename("LocationName", "name", EAnalyst::Maker);
    }
};

struct SignalDoorInteracted {
    int Index = 0; // of the door
    std::string LocationName;
    bool Open = false;

    // The rename is stored for both services, but takes effect only for the SDK, because `Maker`
    // is ignored.
    FIELDS(SignalDoorInteracted, Index, LocationName, Open)
    static SignalMarks Marks() { return Analytics().Rename("LocationName", "loc_name").Ignore(EAnalyst::Maker); }
};
// Unlike `SignalDoorInteracted`, this one goes to both services.
struct SignalDoorLocked {
    int Index = 0;
    std::string LocationName;

    FIELDS(SignalDoorLocked, Index, LocationName)
    static SignalMarks Marks() { return Analytics().Rename("LocationName", "loc_name"); }
};
