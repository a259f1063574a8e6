// Steps of those who learn how to move.
#include "missions/quests/quest_nodes.h"
#include "model/game.h"

namespace {

class JumpStepNode final : public QuestStepNode {
public:
    DERIVED_FIELDS(JumpStepNode, QuestStepNode)
    void FillBody(TreeBuilder& tree, QuestEntity&, GameContext& game) {
        tree.Until("JumpStepNode", [&game] { return game.playerEntity()->hasJumpTime(); });
    }
};

} // namespace

REGISTER_QUEST_NODE(JumpStepNode)
