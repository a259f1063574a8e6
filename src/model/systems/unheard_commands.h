#pragma once

#include "engine/ecs/system.h"
#include "model/action.h"
#include "model/attribute_action.h"
#include "model/signal.h"

/// Removes the commands that no system of this match handles. They would stay until the match ends.
class UnheardCommandsCleaner final : public ICleanupSystem {
public:
    void Cleanup() override;

private:
    AttributeActionContext& attributeAction_ = Need();
    SignalContext& signal_ = Need();
    ActionContext& action_ = Need();
    Group<ActionEntity> spawns_ = action_.GetGroup(ActionMatcher::SpawnEnemy());
};
