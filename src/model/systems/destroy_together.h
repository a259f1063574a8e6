// Entities that go with others: within one cleanup, from a thing in the world down to what lies in its container.
#pragma once

#include "engine/container/service.h"
#include "engine/ecs/context.h"
#include "engine/ecs/system.h"

/// Destroys the entity that has the same `Uid` in another context.
template <class TContext, class TMainContext>
class ADestroyEntityWithMainEntitySystem : public ICleanupSystem {
public:
    void Cleanup() final {
        for (Main* main : tMain_.GetGroup(GetMatcher()).GetEntities())
            if (main->hasUid() && Filter(*main))
                if (auto* entity = context_.GetEntityWithUid(main->uid())) entity->isDestroyed(true);
    }

protected:
    using Main = EntityOf<TMainContext>;

    virtual Matcher<Main> GetMatcher() const { return TMainContext::Matcher::Destroyed(); }
    virtual bool Filter(const Main&) const { return true; }

private:
    TContext& context_ = Need();
    TMainContext& tMain_ = Need();
};

/// Destroys all entities whose `Owner` went.
template <class TContext>
class AOwnerDestroyedSystem : public ICleanupSystem {
public:
    void Cleanup() final {
        for (TEntity* owner : context_.GetGroup(GetMatcher()).GetEntities())
            if (owner->hasUid())
                for (TEntity* entity : context_.GetEntitiesWithOwner(owner->uid()).GetEntities())
                    entity->isDestroyed(true);
    }

protected:
    using TEntity = EntityOf<TContext>;

    virtual Matcher<TEntity> GetMatcher() const { return TContext::Matcher::Destroyed(); }

private:
    TContext& context_ = Need();
};
