#pragma once

#include "engine/tree/behaviour_tree.h"

class GameEntity;

class IBehaviourTreeFactory {
public:
    virtual ~IBehaviourTreeFactory() = default;
    /// Builds an enemy's behaviour tree from the trees of its type. Throws if the type has none.
    virtual std::unique_ptr<BehaviourTree> Create(GameEntity& enemy) = 0;
};
