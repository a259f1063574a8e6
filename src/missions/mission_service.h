// What is known of the missions. One that is undiscovered has neither begun nor ended.
#pragma once

#include "model/records/mission_types.h"

class IMissionService {
public:
    virtual ~IMissionService() = default;
    /// Those that are under way, then the completed ones, then the others.
    virtual std::vector<EMissionId> SortedMissionIds(EMissionType missionType) const = 0;
    /// The one that runs, or else the first that waits; the story comes before the others.
    virtual std::optional<EMissionId> MissionToDo() const = 0;
    /// The first mission of the story that is not done.
    virtual std::optional<EMissionId> NextOfStory() const = 0;
    virtual bool IsMissionRunning(EMissionId missionId) const = 0;
    virtual bool IsMissionAvailable(EMissionId missionId) const = 0;
    virtual bool IsMissionUndiscovered(EMissionId missionId) const = 0;
    virtual bool IsMissionCompleted(EMissionId missionId) const = 0;
};
