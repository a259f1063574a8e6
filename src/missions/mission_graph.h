// Missions: each file `data/missions/<name>.json` contains one mission, with its quests and their steps as a graph of
// nodes.
#pragma once

#include "engine/graph/graph.h"
#include "engine/interface.h"
#include "model/records/mission_types.h"
#include "model/records/reward_vo.h"

class QuestInfoNode;

class MissionGraph {
public:
    MissionGraph(std::string name, std::shared_ptr<const Json> file);

    const std::string& Name() const { return name_; }
    EMissionId missionId{};
    std::vector<RewardVo> rewards;

    /// Quests, steps and actions. They are read when they are first needed.
    const Graph& Nodes() const;
    GraphNode* FirstStartQuestInfo() const { return Nodes().Find(firstStartQuestInfo); }
    bool Has(const GraphNode& node) const;

    FIELDS(MissionGraph, (missionId, Required()), rewards, firstStartQuestInfo)

private:
    std::string name_;
    std::shared_ptr<const Json> file_;
    std::string firstStartQuestInfo; // the name of the node
    mutable std::unique_ptr<Graph> nodes_;
};

/// Tables name a mission by its path: "missions/FirstSteps".
template <>
struct CustomField<std::shared_ptr<const MissionGraph>> {
    static constexpr std::string_view Name = "mission";
    static void Read(const Json& json, std::shared_ptr<const MissionGraph>& mission, JsonReader& reader);
    static Json Write(const std::shared_ptr<const MissionGraph>& mission) {
        return mission ? Json(mission->Name()) : Json();
    }
};

namespace MissionGraphExtensions {

/// Returns the quests in the order of their nodes.
std::vector<QuestInfoNode*> GetQuestInfos(const MissionGraph& mission);
/// Null if there is none.
QuestInfoNode* GetQuestInfoByIndex(const MissionGraph& mission, int questIndex);

} // namespace MissionGraphExtensions

struct IMissionGraphBase : Interface {
    using Missions = std::vector<std::shared_ptr<const MissionGraph>>;

    /// The missions of the tutorial, then the story, then the side missions.
    virtual const Missions& AllMissions() const = 0;
    virtual const MissionGraph* GetTutorialFirstMission() const = 0;
    /// Throws if the table does not have the mission.
    virtual const MissionGraph& GetMissionById(EMissionId missionId) const = 0;
    virtual bool HasMissionById(EMissionId missionId) const = 0;
    virtual const Missions& GetTutorialMissions() const = 0;
    virtual const Missions& GetStoryMissions() const = 0;
    virtual const Missions& GetSideMissions() const = 0;
    virtual EMissionType GetMissionType(EMissionId missionId) const = 0;
};
