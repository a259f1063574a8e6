// Creates one tree for each running quest, from its first node to the one that completes it.
#include "engine/data/text.h"
#include "missions/mission_localizer.h"
#include "missions/steps/quest_nodes.h"

namespace {

struct QuestTaskBuildersLibrary final : Implements<IQuestTaskBuildersLibrary> {
    // `taskBuilders_` is already filled here, since default member initializers run before the
    // constructor body. `emplace` never overwrites, so a false result means a second builder for
    // the same node type.
    QuestTaskBuildersLibrary() {
        for (auto* builder : taskBuilders_)
            if (!builders_.emplace(builder->NodeType(), builder).second)
                throw std::logic_error(Format("Two task builders for node {0}", NameOf(builder->NodeType())));
    }

    // The lookup is by exact type: a builder registered for a base node is not found for a derived
    // one, and the call throws.
    IQuestNodeTaskBuilder& Get(const std::type_info& nodeType) const override {
        auto found = builders_.find(nodeType);
        if (found == builders_.end())
            throw std::invalid_argument(Format("No task builder for node {0}", NameOf(nodeType)));
        return *found->second;
    }

    // Falls back on the runtime's own type name, so an error can still be worded for a type
    // `NodeType` does not know.
    static std::string_view NameOf(const std::type_info& nodeType) {
        auto* known = NodeType::Find(nodeType);
        return known ? known->name : nodeType.name();
    }

    std::vector<IQuestNodeTaskBuilder*> taskBuilders_ = Need();
    std::unordered_map<std::type_index, IQuestNodeTaskBuilder*> builders_;
};
REGISTER_MATCH_SERVICE(QuestTaskBuildersLibrary)

struct QuestBehaviourTreeFactory final : Implements<IQuestBehaviourTreeFactory> {
    std::shared_ptr<BehaviourTree> Create(QuestEntity& quest, QuestInfoNode& questInfo) override {
        TreeBuilder tree(localizer_.GetQuestInfo(quest).Title);
        tree.Sequence();
        // The completing node is added too, but its output is not followed, as that may lead into
        // the next quest. A chain without such a node ends at the first null output.
        for (AQuestNode* node = &questInfo; node;
             node = dynamic_cast<CompleteQuestNode*>(node) ? nullptr : node->OutputNode())
            builders_.Fill(tree, quest, *node);
        return tree.Build();
    }

    IQuestTaskBuildersLibrary& builders_ = Need();
    IMissionLocalizer& localizer_ = Need();
};
REGISTER_MATCH_SERVICE(QuestBehaviourTreeFactory)

} // namespace
