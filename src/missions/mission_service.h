// The state of all missions. An undiscovered mission has neither begun nor ended.
#pragma once

#include "engine/interface.h"
#include "model/records/mission_types.h"

struct IMissionService : Interface {
    /// Returns open missions first, whether they run or wait, then completed ones, then undiscovered ones.
    virtual std::vector<EMissionId> SortedMissionIds(EMissionType missionType) const = 0;
    /// Returns the running mission, or else the first one that is waiting. The story comes before other missions.
    virtual std::optional<EMissionId> MissionToDo() const = 0;
    /// Returns the first mission of the story that is not completed.
    virtual std::optional<EMissionId> NextOfStory() const = 0;
    virtual bool IsMissionRunning(EMissionId missionId) const = 0;
    virtual bool IsMissionAvailable(EMissionId missionId) const = 0;
    virtual bool IsMissionUndiscovered(EMissionId missionId) const = 0;
    virtual bool IsMissionCompleted(EMissionId missionId) const = 0;
};
