// Whom or what a step is about: enemies, a fallen tree, loot of a kind.
#pragma once

#include "missions/steps/quest_nodes.h"
#include "missions/steps/quest_utils.h"

class AEntitiesOfInterestCollector : public GraphNode {
public:
    OutPort output;
    FIELDS(AEntitiesOfInterestCollector, output)

    /// All who come into question.
    virtual Group<GameEntity> GetGroupForEntities(GameContext& game) const = 0;
    /// Whether one of them is meant.
    virtual bool VerifyEntity(const GameEntity& entity, GameContext& game) const = 0;
    /// Those that it stands for at this moment.
    virtual std::vector<GameEntity*> GetAllEntities(Container& container) const = 0;
};
