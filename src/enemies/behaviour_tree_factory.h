#pragma once

#include "engine/interface.h"
#include "engine/tree/behaviour_tree.h"

class GameEntity;

struct IBehaviourTreeFactory : Interface {
    /// Builds an enemy's behaviour tree from the trees of its type. Throws if the type has none.
    virtual std::unique_ptr<BehaviourTree> Create(GameEntity& enemy) = 0;
};
