#pragma once

#include "engine/ecs/context.h"
#include "engine/ecs/system.h"

/// Entities that were flagged as destroyed go at the very end of the frame. One for each context that has the flag.
template <class TContext>
class DestroyedCleaner final : public ICleanupSystem {
public:
    explicit DestroyedCleaner(TContext& context) : group_(context.GetGroup(TContext::Matcher::Destroyed())) {}

    void Cleanup() override {
        for (auto* entity : group_.GetEntities()) entity->Destroy();
    }

private:
    Group<EntityOf<TContext>> group_;
};
