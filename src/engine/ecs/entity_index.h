// Finds entities by a value in one of their components. Indices are members of a context, and are made before it has
// entities:
//
//     GameContext::GameContext()
//         : Context("Game", componentTypes),
//           uidIndex(*this, 202, [](const void* c) -> int64_t {
//               return static_cast<const UidComponent*>(c)->Value.value;
//           }) {}
//
//     GameEntity* GetEntityWithUid(const GameContext& context, Uid uid) { return context.uidIndex.Find(uid.value); }
#pragma once

#include "engine/ecs/context.h"

/// The index of one slot. The context owns it.
class EntityIndexCore;
using KeyOfComponent = int64_t (*)(const void* component);
EntityIndexCore& MakeIndex(AContext& context, int slot, KeyOfComponent keyOf, bool onePerKey);
Entity* FindOne(const EntityIndexCore& index, int64_t key);
const EntityList& FindMany(EntityIndexCore& index, int64_t key);

/// One entity for each key. A component with the key of another entity cannot be added: that throws, and changes
/// nothing.
template <class TEntity>
class PrimaryEntityIndex {
public:
    PrimaryEntityIndex(AContext& context, int slot, KeyOfComponent keyOf)
        : core_(MakeIndex(context, slot, keyOf, true)) {}
    /// Null if no entity has the key.
    TEntity* Find(int64_t key) const { return static_cast<TEntity*>(FindOne(core_, key)); }

private:
    EntityIndexCore& core_;
};

/// Any number of entities for each key.
template <class TEntity>
class EntityIndex {
public:
    EntityIndex(AContext& context, int slot, KeyOfComponent keyOf) : core_(MakeIndex(context, slot, keyOf, false)) {}
    /// Returns the entities with this key. The list follows later changes, even if no entity has the key yet.
    Entities<TEntity> Find(int64_t key) const { return Entities<TEntity>(FindMany(core_, key)); }

private:
    EntityIndexCore& core_;
};
