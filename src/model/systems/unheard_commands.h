#pragma once

#include "engine/ecs/system.h"
#include "model/action.h"
#include "model/attribute_action.h"
#include "model/records/match_mode.h"
#include "model/signal.h"

/// Takes away the commands that no system of this kind of match obeys; they would stay as long as the match.
class UnheardCommandsCleaner final : public ICleanupSystem {
public:
    UnheardCommandsCleaner(ActionContext& action, AttributeActionContext& attributeAction, SignalContext& signal,
                           EMatchMode mode);
    void Cleanup() override;

private:
    Group<AttributeActionEntity> changes_;
    Group<SignalEntity> signals_;
    std::optional<Group<ActionEntity>> actions_;
};
