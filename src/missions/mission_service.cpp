/*
 * Answers questions about the state of missions from three sources: entities for open missions,
 * records for completed ones, and the graphs for types and order. It keeps no copy of that state,
 * so an answer reflects the contexts at the moment of the call. When a location loads, it also
 * restarts the running quest through two quest commands, a stop now and a start later.
 */
#include "missions/mission_service.h"

#include "engine/container/named_services.h"
#include "engine/time/timers.h"
#include "missions/mission_entities.h"
#include "missions/mission_graph.h"
#include "model/components/standard.h"
#include "model/mission.h"
#include "model/mission_completed.h"
#include "model/quest.h"
#include "model/quest_action.h"
#include "places/location_service.h"

namespace {

class MissionService final : public Implements<IMissionService, IOnLoadLocationHandler, IDisposable> {
public:
    std::vector<EMissionId> SortedMissionIds(EMissionType missionType) const override {
        std::vector<EMissionId> sorted;
        // Skips missions of other types and those already listed, so the first source with a
        // mission decides its place. With the graphs A, B and C of one type, B open and A
        // completed, the result is B, A, C: the last loop adds just C.
        auto add = [&](EMissionId missionId) {
            // GetMissionType() throws for an unknown id, so a mission from a save must still be in
            // the tables.
            bool isOfType = graphs_.GetMissionType(missionId) == missionType;
            if (isOfType && std::find(sorted.begin(), sorted.end(), missionId) == sorted.end())
                sorted.push_back(missionId);
        };
        for (MissionEntity* mission :
             mission_.GetGroup(MissionMatcher::AllOf(MissionMatcher::MissionId()).NoneOf(MissionMatcher::Destroyed())))
            add(mission->missionId());
        for (MissionCompletedEntity* mission : missionCompleted_.GetGroup(MissionCompletedMatcher::MissionId()))
            add(mission->missionId());
        for (auto& graph : graphs_.AllMissions()) add(graph->missionId);
        return sorted;
    }
    std::optional<EMissionId> MissionToDo() const override {
        // A running mission is returned whatever its type. A tutorial mission that waits is not
        // returned, because the loop below covers just Story and Side.
        if (MissionEntity* running = MissionExtensions::GetRunningMission(mission_)) return running->missionId();
        for (EMissionType type : {EMissionType::Story, EMissionType::Side}) {
            auto sorted = SortedMissionIds(type);
            // Open missions come first in the list, so if the front one is not available, no other
            // of this type is.
            if (!sorted.empty() && IsMissionAvailable(sorted.front())) return sorted.front();
        }
        return {};
    }
    std::optional<EMissionId> NextOfStory() const override {
        // The order of the table counts here, not the order of discovery. The result can be a
        // mission that is running or still undiscovered.
        for (auto& mission : graphs_.GetStoryMissions())
            if (!IsMissionCompleted(mission->missionId)) return mission->missionId;
        return {};
    }
    bool IsMissionRunning(EMissionId missionId) const override {
        MissionEntity* mission = mission_.GetEntityWithMissionId(missionId);
        // Needs no test for destroyed entities, because CompleteMissionSystem sets the status to
        // Completed before it marks the mission as destroyed.
        return mission && mission->missionStatus() == EMissionStatus::Running;
    }
    bool IsMissionAvailable(EMissionId missionId) const override {
        MissionEntity* mission = mission_.GetEntityWithMissionId(missionId);
        // Any status will do: created, running or stopped. A completed mission can still have its
        // entity, marked as destroyed, and must not count as open.
        return mission && !mission->isDestroyed();
    }
    bool IsMissionUndiscovered(EMissionId missionId) const override {
        return !IsMissionAvailable(missionId) && !IsMissionCompleted(missionId);
    }
    bool IsMissionCompleted(EMissionId missionId) const override {
        return missionCompleted_.GetEntityWithMissionId(missionId);
    }

    /// The tasks of the running quest refer to things of the old location, so the tasks are created again when the new
    /// location is loaded. The mission keeps running, in case the player closes the program now.
    void OnLoadLocation() override {
        goingOn_.End();
        const QuestEntity* running = QuestExtensions::GetFirstRunningQuest(quest_);
        if (!running) return;
        questAction_.CreateEntity().AddStopQuest(running->uid());
        // Copies the uid and the mission id, because the quest entity may be gone when the
        // callback runs.
        goingOn_ = timers_.EndOfNextFrame([this, quest = running->uid(), mission = running->inMission().MissionId] {
            // The mission may have been stopped or completed in the meantime. Its quest must not
            // start again then.
            if (IsMissionRunning(mission)) questAction_.CreateEntity().AddStartQuest(quest);
        });
    }
    void Dispose() override { goingOn_.End(); }

private:
    MissionContext& mission_ = Need();
    MissionCompletedContext& missionCompleted_ = Need();
    QuestContext& quest_ = Need();
    QuestActionContext& questAction_ = Need();
    IMissionGraphBase& graphs_ = Need();
    Timers& timers_ = Need();
    Subscription goingOn_;
};
REGISTER_SERVICE(MissionService)

} // namespace
