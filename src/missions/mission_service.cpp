#include "missions/mission_service.h"

#include "engine/container/named_services.h"
#include "engine/time/timers.h"
#include "missions/mission_entities.h"
#include "missions/mission_graph.h"
#include "model/components/standard.h"
#include "model/mission.h"
#include "model/mission_action.h"
#include "model/mission_completed.h"
#include "places/location_service.h"

class MissionService final : public Implements<IMissionService, IOnLoadLocationHandler, IDisposable> {
public:
    std::vector<EMissionId> SortedMissionIds(EMissionType missionType) const override {
        std::vector<EMissionId> sorted;
        auto add = [&](EMissionId missionId) {
            bool isOfType = graphs_.GetMissionType(missionId) == missionType;
            if (isOfType && std::find(sorted.begin(), sorted.end(), missionId) == sorted.end())
                sorted.push_back(missionId);
        };
        for (MissionEntity* mission : mission_.GetGroup(MissionMatcher::MissionId())) add(mission->missionId());
        for (MissionCompletedEntity* mission : missionCompleted_.GetGroup(MissionCompletedMatcher::MissionId()))
            add(mission->missionId());
        for (auto& graph : graphs_.AllMissions()) add(graph->missionId);
        return sorted;
    }
    std::optional<EMissionId> MissionToDo() const override {
        if (MissionEntity* running = MissionExtensions::GetRunningMission(mission_)) return running->missionId();
        for (EMissionType type : {EMissionType::Story, EMissionType::Side}) {
            auto sorted = SortedMissionIds(type);
            if (!sorted.empty() && IsMissionAvailable(sorted.front())) return sorted.front();
        }
        return {};
    }
    bool IsMissionRunning(EMissionId missionId) const override {
        MissionEntity* mission = mission_.GetEntityWithMissionId(missionId);
        return mission && mission->missionStatus() == EMissionStatus::Running;
    }
    bool IsMissionAvailable(EMissionId missionId) const override { return mission_.GetEntityWithMissionId(missionId); }
    bool IsMissionUndiscovered(EMissionId missionId) const override {
        return !IsMissionAvailable(missionId) && !IsMissionCompleted(missionId);
    }
    bool IsMissionCompleted(EMissionId missionId) const override {
        return missionCompleted_.GetEntityWithMissionId(missionId);
    }

    /// The tasks of the running quest know things of the old location. They are made anew when the new one stands.
    void OnLoadLocation() override {
        activation_.End();
        MissionEntity* running = MissionExtensions::GetRunningMission(mission_);
        if (!running) return;
        EMissionId missionId = running->missionId();
        missionAction_.CreateEntity().AddStopMission(missionId);
        activation_ =
            timers_.EndOfNextFrame([this, missionId] { missionAction_.CreateEntity().AddActivateMission(missionId); });
    }
    void Dispose() override { activation_.End(); }

private:
    MissionContext& mission_ = Need();
    MissionCompletedContext& missionCompleted_ = Need();
    MissionActionContext& missionAction_ = Need();
    IMissionGraphBase& graphs_ = Need();
    Timers& timers_ = Need();
    Subscription activation_;
};
REGISTER_SERVICE(MissionService)
