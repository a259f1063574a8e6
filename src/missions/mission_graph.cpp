/*
 * Loads missions from JSON and serves two tables: the missions by type, and their texts. A
 * MissionGraph reads its plain fields at once but keeps the file, from which Nodes() builds the
 * graph on first use. The mission table searches its lists by id, and the text table goes down
 * from mission to quest to step. Both tables check their content through AllMissions(), and the
 * check of the mission table also walks through the steps of the quests.
 */
#include "missions/mission_graph.h"

#include "missions/steps/quest_nodes.h"
#include "model/records/mission_texts.h"
#include "model/tables/tables.h"

MissionGraph::MissionGraph(std::string name, std::shared_ptr<const Json> file)
    : name_(std::move(name)), file_(std::move(file)) {
    std::string path = Resources::FileOf(name_); // the reader uses it in error messages
    JsonReader reader(path);
    // "nodes" is passed over here because Nodes() reads it later from the same file, which is why
    // file_ is kept.
    for (auto& [member, value] : file_->Entries())
        if (member != "nodes") reader.ReadMember(member, value, this, Fields());
}

const Graph& MissionGraph::Nodes() const {
    if (!nodes_) {
        // The graph is read into a local variable first. If Read() throws, nodes_ stays null, and
        // the next call reads again instead of returning a half-filled graph.
        auto nodes = std::make_unique<Graph>();
        nodes->Read((*file_)["nodes"], Resources::FileOf(name_));
        nodes_ = std::move(nodes);
    }
    return *nodes_;
}

// Compares addresses, not names, so equal names in two missions are not confused. A graph that has
// not been read yet answers false and stays unread, which is correct because none of its nodes can
// exist yet.
bool MissionGraph::Has(const GraphNode& node) const {
    return nodes_ &&
           std::any_of(nodes_->Nodes().begin(), nodes_->Nodes().end(), [&](auto& own) { return own.get() == &node; });
}

void CustomField<std::shared_ptr<const MissionGraph>>::Read(const Json& json,
                                                            std::shared_ptr<const MissionGraph>& mission,
                                                            JsonReader& reader) {
    auto file = Tables::ResourcesOf(reader).Find(json.AsText());
    if (!file) reader.Fail(json, "there is no " + Resources::FileOf(json.AsText()));
    // Each path that is read gets its own MissionGraph, even if another field names the same
    // mission. Their nodes are then different objects, and Has() of one is false for the nodes of
    // the other.
    mission = std::make_shared<MissionGraph>(json.AsText(), file);
}

namespace {

struct MissionGraphBase final : IMissionGraphBase {
    std::shared_ptr<const MissionGraph> firstTutorialMission;
    Missions tutorialMissions, storyMissions, sideMissions;
    mutable Missions allMissions;

    static const MissionGraph* Find(const Missions& missions, EMissionId missionId) {
        for (auto& mission : missions)
            if (mission->missionId == missionId) return mission.get();
        return nullptr;
    }

    const Missions& AllMissions() const override {
        // An empty list means that the cache is not filled yet. The first call copies the three
        // lists and later calls reuse the result, so this must not be called before the fields
        // have been read.
        if (allMissions.empty())
            for (auto* missions : {&tutorialMissions, &storyMissions, &sideMissions})
                allMissions.insert(allMissions.end(), missions->begin(), missions->end());
        return allMissions;
    }
    const MissionGraph* GetTutorialFirstMission() const override { return firstTutorialMission.get(); }
    const MissionGraph& GetMissionById(EMissionId missionId) const override {
        return OrThrow(Find(AllMissions(), missionId), "[{0}] No mission with id: {1}", "MissionGraphBase", missionId);
    }
    bool HasMissionById(EMissionId missionId) const override { return Find(AllMissions(), missionId); }
    const Missions& GetTutorialMissions() const override { return tutorialMissions; }
    const Missions& GetStoryMissions() const override { return storyMissions; }
    const Missions& GetSideMissions() const override { return sideMissions; }

    // The first list with the mission decides. An id in both the tutorial and the story list would
    // count as Tutorial.
    EMissionType GetMissionType(EMissionId missionId) const override {
        if (Find(tutorialMissions, missionId)) return EMissionType::Tutorial;
        if (Find(storyMissions, missionId)) return EMissionType::Story;
        if (Find(sideMissions, missionId)) return EMissionType::Side;
        throw TableError(Format("[MissionGraphBase] -< GetMissionType, No mission with id: {0}", missionId));
    }

    void Check(TableCheck& check) const {
        for (auto& mission : AllMissions()) {
            check.Follow(*mission, mission->Name());
            for (QuestInfoNode* quest : MissionGraphExtensions::GetQuestInfos(*mission))
                CheckSteps(*quest, mission->Name(), check);
        }
    }

    FIELDS(MissionGraphBase, firstTutorialMission, tutorialMissions, storyMissions, sideMissions)

    /// Follows the quest from step to step to its end.
    static void CheckSteps(const QuestInfoNode& quest, const std::string& mission, TableCheck& check) {
        const AQuestNode* last = &quest;
        // Remembers the nodes already visited, so that a loop in the graph ends the walk instead
        // of repeating it forever.
        std::set<const AQuestNode*> passed{last};
        int index = 0;
        while (!dynamic_cast<const CompleteQuestNode*>(last)) {
            const AQuestNode* next = last->OutputNode();
            // The walk breaks off at a dead end, at the start of another quest or at a node seen
            // before. `last` then stays on the node in front of it, which the message below names.
            if (!next || dynamic_cast<const QuestInfoNode*>(next) || !passed.insert(next).second) break;
            last = next;
            auto* start = dynamic_cast<const StartStepNode*>(next);
            if (!start) continue;
            auto steps = start->Children();
            // The first StartStepNode needs exactly one child with the index 0, the second one
            // with the index 1, and so on. The size is tested first because front() needs a child.
            // The index goes up even after a mismatch: with the indexes 0, 2, 2 just the second
            // step is reported.
            check.Expect(steps.size() == 1 && steps.front()->index == index,
                         "{0}: \"{1}\" needs one step, with the index {2}", mission, start->Name(), index);
            index++;
        }
        check.Expect(dynamic_cast<const CompleteQuestNode*>(last), "{0}: \"{1}\" leads to no next node", mission,
                     last->Name());
    }
};

struct MissionLocalizationBase final : IMissionLocalizationBase {
    std::vector<MissionLocalization> missions;

    const MissionLocalization* GetMission(EMissionId missionId) const override {
        return FindRow(missions, &MissionLocalization::missionId, missionId);
    }
    const QuestLocalization* GetQuest(EMissionId missionId, int questIndex) const override {
        // A missing mission gives null here, and GetQuestStep() passes a missing quest on in the
        // same way, so callers test just the final result.
        auto* mission = GetMission(missionId);
        return mission ? FindRow(mission->quests, &QuestLocalization::index, questIndex) : nullptr;
    }
    const QuestStepLocalization* GetQuestStep(EMissionId missionId, int questIndex, int questStepIndex) const override {
        auto* quest = GetQuest(missionId, questIndex);
        return quest ? FindRow(quest->steps, &QuestStepLocalization::index, questStepIndex) : nullptr;
    }

    void Check(TableCheck& check) const {
        // This asks for an entry per mission. Quests and steps without texts pass the check, and
        // their lookups return null.
        for (auto& mission : check.Table<IMissionGraphBase>().AllMissions())
            check.Expect(GetMission(mission->missionId), "{0} has no texts", mission->missionId);
    }

    FIELDS(MissionLocalizationBase, missions)
};

} // namespace

REGISTER_TABLE(IMissionGraphBase, MissionGraphBase)
REGISTER_TABLE(IMissionLocalizationBase, MissionLocalizationBase)
