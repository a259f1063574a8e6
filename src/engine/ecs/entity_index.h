// Finds entities by a value in one of their components.
//
//     GameContext::GameContext()
//         : Context("Game", componentTypes),
//           uidIndex(*this, 202, [](const void* c) -> int64_t { return static_cast<const UidComponent*>(c)->Value.value; }),
//
//     GameEntity* GetEntityWithUid(const GameContext& context, Uid uid) { return context.uidIndex.Find(uid.value); }
#pragma once

#include "engine/ecs/entity_list.h"

/// Follows one slot of a context. Made together with the context, before there are entities.
class AEntityIndex {
public:
    using KeyOf = int64_t (*)(const void* component);
    AEntityIndex(AContext& context, int slot, KeyOf keyOf);
    AEntityIndex(const AEntityIndex&) = delete;
    AEntityIndex& operator=(const AEntityIndex&) = delete;

protected:
    ~AEntityIndex() = default;

private:
    friend class AContext;
    /// Throws if the entity must not have this component. Nothing has changed yet.
    virtual void Check(const Entity&, int64_t /*key*/) const {}
    virtual void Add(Entity& entity, int64_t key) = 0;
    virtual void Remove(Entity& entity, int64_t key) = 0;

protected:
    AContext& context_;
    int slot_;
    KeyOf keyOf_;
};

class OneEntityIndex : public AEntityIndex {
public:
    using AEntityIndex::AEntityIndex;
    Entity* Find(int64_t key) const;

private:
    void Check(const Entity& entity, int64_t key) const override;
    void Add(Entity& entity, int64_t key) override;
    void Remove(Entity& entity, int64_t key) override;
    std::unordered_map<int64_t, Entity*> entities_;
};

class ManyEntityIndex : public AEntityIndex {
public:
    using AEntityIndex::AEntityIndex;
    const EntityList& Find(int64_t key) const;

private:
    void Add(Entity& entity, int64_t key) override;
    void Remove(Entity& entity, int64_t key) override;
    mutable std::unordered_map<int64_t, EntityList> entities_;
    EntityList::Positions positions_;
};

/// One entity per key: a second holder is an error, and does not get the component.
template <class TEntity>
class PrimaryEntityIndex final : public OneEntityIndex {
public:
    using OneEntityIndex::OneEntityIndex;
    /// Null if nobody has the key.
    TEntity* Find(int64_t key) const { return static_cast<TEntity*>(OneEntityIndex::Find(key)); }
};

/// Any number of entities per key.
template <class TEntity>
class EntityIndex final : public ManyEntityIndex {
public:
    using ManyEntityIndex::ManyEntityIndex;
    /// A live list, the same one for a key each time.
    Entities<TEntity> Find(int64_t key) const { return Entities<TEntity>(ManyEntityIndex::Find(key)); }
};
