// Destroys entities with their owners, in one cleanup: from an object in the world down to the items in its container.
#pragma once

#include "engine/container/service.h"
#include "engine/ecs/context.h"
#include "engine/ecs/system.h"

/// Destroys the entity that has the same `Uid` in another context.
template <class TContext, class TMainContext>
class ADestroyEntityWithMainEntitySystem : public ICleanupSystem {
public:
    void Cleanup() final {
        for (Main* main : destroyed_.GetEntities())
            if (main->hasUid())
                if (auto* entity = context_.GetEntityWithUid(main->uid())) entity->isDestroyed(true);
    }

private:
    using Main = EntityOf<TMainContext>;

    TContext& context_ = Need();
    TMainContext& tMain_ = Need();
    Group<Main> destroyed_ = tMain_.GetGroup(TMainContext::Matcher::Destroyed());
};

/// Destroys all entities whose `Owner` was destroyed.
template <class TContext>
class AOwnerDestroyedSystem : public ICleanupSystem {
public:
    void Cleanup() final {
        for (TEntity* owner : destroyed_.GetEntities())
            if (owner->hasUid())
                for (TEntity* entity : context_.GetEntitiesWithOwner(owner->uid()).GetEntities())
                    entity->isDestroyed(true);
    }

private:
    using TEntity = EntityOf<TContext>;

    TContext& context_ = Need();
    Group<TEntity> destroyed_ = context_.GetGroup(TContext::Matcher::Destroyed());
};
