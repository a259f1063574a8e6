// Finds entities by a value in one of their components. Members of a context, made before it has entities:
//
//     GameContext::GameContext()
//         : Context("Game", componentTypes),
//           uidIndex(*this, 202, [](const void* c) -> int64_t { return static_cast<const
//           UidComponent*>(c)->Value.value; }) {}
//
//     GameEntity* GetEntityWithUid(const GameContext& context, Uid uid) { return context.uidIndex.Find(uid.value); }
#pragma once

#include "engine/ecs/context.h"

/// Follows one slot of a context, which owns it.
class EntityIndexCore;
using KeyOfComponent = int64_t (*)(const void* component);
EntityIndexCore& MakeIndex(AContext& context, int slot, KeyOfComponent keyOf, bool onePerKey);
Entity* FindOne(const EntityIndexCore& index, int64_t key);
const EntityList& FindMany(EntityIndexCore& index, int64_t key);

/// One entity per key. A second one with the key is an error, and does not get the component.
template <class TEntity>
class PrimaryEntityIndex {
public:
    PrimaryEntityIndex(AContext& context, int slot, KeyOfComponent keyOf)
        : core_(MakeIndex(context, slot, keyOf, true)) {}
    /// Null if nobody has the key.
    TEntity* Find(int64_t key) const { return static_cast<TEntity*>(FindOne(core_, key)); }

private:
    EntityIndexCore& core_;
};

/// Any number of entities per key.
template <class TEntity>
class EntityIndex {
public:
    EntityIndex(AContext& context, int slot, KeyOfComponent keyOf) : core_(MakeIndex(context, slot, keyOf, false)) {}
    /// A live list, the same one for a key each time.
    Entities<TEntity> Find(int64_t key) const { return Entities<TEntity>(FindMany(core_, key)); }

private:
    EntityIndexCore& core_;
};
