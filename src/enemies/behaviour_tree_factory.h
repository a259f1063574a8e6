#pragma once

#include "engine/tree/behaviour_tree.h"

class GameEntity;

class IBehaviourTreeFactory {
public:
    virtual ~IBehaviourTreeFactory() = default;
    /// The mind of an enemy, as the trees of its type describe it. An error for a type without trees.
    virtual std::unique_ptr<BehaviourTree> Create(GameEntity& enemy) = 0;
};
