#pragma once

#include "engine/ecs/system.h"
#include "model/action.h"
#include "model/attribute_action.h"
#include "model/signal.h"

/// Takes away the commands that no system of this match obeys; they would stay as long as the match.
class UnheardCommandsCleaner final : public ICleanupSystem {
public:
    void Cleanup() override;

private:
    AttributeActionContext& changes_ = Need();
    SignalContext& signals_ = Need();
    ActionContext& actions_ = Need();
    Group<ActionEntity> spawns_ = actions_.GetGroup(ActionMatcher::SpawnEnemy());
};
