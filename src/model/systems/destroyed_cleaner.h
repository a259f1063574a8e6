#pragma once

#include "engine/ecs/context.h"
#include "engine/ecs/system.h"

/// Removes entities flagged as destroyed at the very end of the frame. Each context with that flag has its own cleaner.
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
