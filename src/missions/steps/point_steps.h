// Steps that lead the player to a point of the location.
#pragma once

#include "missions/steps/quest_nodes.h"

class GameContext;

class ReachPointStepNode : public QuestStepNode {
public:
    Vector3 point;
    float threshold = 0; // metres within which the player counts as being there
    DERIVED_FIELDS(ReachPointStepNode, QuestStepNode, point, threshold)

    void FillBody(TreeBuilder& tree, QuestEntity& quest, GameContext& game);
};
