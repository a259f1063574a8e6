// Nodes that find what a step is about: enemies, a fallen tree on the road, loot of a certain type.
#pragma once

#include "missions/steps/quest_nodes.h"
#include "missions/steps/quest_utils.h"

class AEntitiesOfInterestCollector : public GraphNode {
public:
    OutPort output;
    FIELDS(AEntitiesOfInterestCollector, output)

    /// Returns all entities that the step may be about.
    virtual Group<GameEntity> GetGroupForEntities(GameContext& game) const = 0;
    /// Whether the step is about this entity.
    virtual bool VerifyEntity(const GameEntity& entity, GameContext& game) const = 0;
    /// Returns the entities that the step is about at this moment.
    virtual std::vector<GameEntity*> GetAllEntities(Container& container) const = 0;
};
