/*
 * Finds the texts for missions, quests and steps, and the links between quest and step nodes. For
 * a step, the localizer asks the resolver for its quest, then searches the missions for the one
 * that has this quest node, and looks up the text by mission id, quest index and step index. The
 * language is chosen last. A missing text gives the Null() value of its type, but a node that
 * belongs to no quest or mission throws.
 */
#include "missions/mission_localizer.h"

#include "engine/container/named_services.h"
#include "engine/log/log.h"
#include "missions/mission_graph.h"
#include "missions/steps/quest_nodes.h"
#include "model/components/standard.h"
#include "model/quest.h"
#include "world/locale.h"

// The graph keeps ownership of the nodes. The call reads the graph if that has not happened yet.
std::vector<QuestInfoNode*> MissionGraphExtensions::GetQuestInfos(const MissionGraph& mission) {
    std::vector<QuestInfoNode*> quests;
    for (auto& node : mission.Nodes().Nodes())
        if (auto* quest = dynamic_cast<QuestInfoNode*>(node.get())) quests.push_back(quest);
    return quests;
}
// If two quests share an index, the first in node order is returned.
QuestInfoNode* MissionGraphExtensions::GetQuestInfoByIndex(const MissionGraph& mission, int questIndex) {
    for (QuestInfoNode* quest : GetQuestInfos(mission))
        if (quest->index == questIndex) return quest;
    return nullptr;
}

namespace {

class QuestNodeResolver final : public Implements<IQuestNodeResolver> {
public:
    QuestInfoNode* ResolveQuest(const QuestStepNode& step) const override { return FindQuest(step); }
    std::vector<QuestStepNode*> ResolveSteps(const QuestInfoNode& quest) const override {
        std::vector<QuestStepNode*> steps;
        Collect(quest, steps);
        // A quest without steps is logged and not thrown, so the caller must be ready for an empty
        // list.
        if (steps.empty()) Log::Error("[QuestNodeResolver] Graph has connection errors: {0}", quest.Name());
        return steps;
    }

private:
    template <class Visit>
    static void Neighbours(const GraphNode& node, Port::Way way, Visit visit) {
        for (const Port* port : node.Ports())
            if (port->way == way)
                for (auto& connection : port->connections) visit(*connection.node);
    }
    // Goes backwards through the incoming connections, depth first, until it meets a quest. From
    // the third step of a quest it passes the nodes of the second and the first step on its way.
    static QuestInfoNode* FindQuest(const GraphNode& node) {
        QuestInfoNode* found = nullptr;
        Neighbours(node, Port::Way::In, [&](GraphNode& before) {
            // Neighbours() cannot be stopped early, so the remaining connections are skipped here
            // once a quest is found.
            if (found) return;
            found = dynamic_cast<QuestInfoNode*>(&before);
            if (!found) found = FindQuest(before);
        });
        return found;
    }
    /// Stops where the next quest begins.
    static void Collect(const GraphNode& node, std::vector<QuestStepNode*>& steps) {
        Neighbours(node, Port::Way::Out, [&](GraphNode& next) {
            // Without this stop, the steps of the following quests would be added to this one.
            if (dynamic_cast<QuestInfoNode*>(&next)) return;
            // A step is added before the search goes on behind it, so steps in a chain keep their
            // order. Nodes of other kinds are not listed, but the search passes through them.
            if (auto* step = dynamic_cast<QuestStepNode*>(&next)) steps.push_back(step);
            Collect(next, steps);
        });
    }
};
REGISTER_MATCH_SERVICE(QuestNodeResolver)

class MissionLocalizer final : public Implements<IMissionLocalizer> {
public:
    explicit MissionLocalizer(IDevice& device) : locale_(device) {}

    MissionInfo GetMissionInfo(EMissionId missionId) const override {
        auto* value = InOwnLanguage(texts_.GetMission(missionId));
        return value ? MissionInfo{value->title, value->description, value->ending} : MissionInfo::Null();
    }
    // A node does not store its mission, so MissionOf() has to search for it. The entity in the
    // overload below carries both mission id and index.
    QuestInfo GetQuestInfo(const QuestInfoNode& quest) const override { return Quest(MissionOf(quest), quest.index); }
    QuestInfo GetQuestInfo(const QuestEntity& quest) const override {
        return Quest(quest.inMission().MissionId, quest.index());
    }
    QuestStepInfo GetStepTitle(const QuestStepNode& step) const override {
        auto* value = TitleOf(step);
        return value ? QuestStepInfo{value->title, value->atDesk} : QuestStepInfo::Null();
    }
    // False means that the text is missing. A step that no quest leads to throws, as in
    // GetStepTitle().
    bool HasStepTitle(const QuestStepNode& step) const override { return TitleOf(step); }

private:
    const QuestStepLocalizationValue* TitleOf(const QuestStepNode& step) const {
        QuestInfoNode* quest = resolver_.ResolveQuest(step);
        if (!quest) throw std::invalid_argument("[MissionLocalizer] No quest leads to the step " + step.Name());
        return InOwnLanguage(texts_.GetQuestStep(MissionOf(*quest), quest->index, step.index));
    }
    /// Returns the text in the player's language, or else in English, or null.
    template <class Texts, class Value = typename decltype(Texts::values)::value_type>
    const Value* InOwnLanguage(const Texts* texts) const {
        // The element type of `values` supplies both the `lang` member and the result type, so
        // missions, quests and steps can share this function.
        return texts ? locale_.FindByLang(texts->values, &Value::lang) : nullptr;
    }
    QuestInfo Quest(EMissionId missionId, int index) const {
        auto* value = InOwnLanguage(texts_.GetQuest(missionId, index));
        return value ? QuestInfo{value->title} : QuestInfo::Null();
    }
    EMissionId MissionOf(const GraphNode& node) const {
        // Has() compares addresses, so the node must come from one of the MissionGraph objects in
        // this list. A copy of the mission that was read separately is not recognized.
        for (auto& mission : graphs_.AllMissions())
            if (mission->Has(node)) return mission->missionId;
        throw std::invalid_argument("[MissionLocalizer] No mission has the node " + node.Name());
    }

    IMissionLocalizationBase& texts_ = Need();
    IMissionGraphBase& graphs_ = Need();
    IQuestNodeResolver& resolver_ = Need();
    Locale locale_;
};
REGISTER_MATCH_SERVICE(MissionLocalizer)

} // namespace
