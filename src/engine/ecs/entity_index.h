// Finds entities by a value in one of their components.
//
//     GameContext::GameContext()
//         : Context("Game", componentTypes),
//           uidIndex(*this, 202, [](const void* c) -> int64_t { return static_cast<const UidComponent*>(c)->Value.value; }) {}
//
//     GameEntity* GetEntityWithUid(const GameContext& context, Uid uid) { return context.uidIndex.Find(uid.value); }
#pragma once

#include "engine/ecs/entity_list.h"

/// Follows one slot of a context. Made with the context, before it has entities.
class AEntityIndex {
public:
    using KeyOf = int64_t (*)(const void* component);
    AEntityIndex(AContext& context, int slot, KeyOf keyOf);
    AEntityIndex(const AEntityIndex&) = delete;
    AEntityIndex& operator=(const AEntityIndex&) = delete;

    /// The entity is about to get a component, perhaps in place of another. Throws if it must not.
    void Put(Entity& entity, const void* component);
    void Remove(Entity& entity) { Take(entity, keys_[entity.ObjectId()]); }

protected:
    ~AEntityIndex() = default;
    /// Throws if the entity must not have the key.
    virtual void Check(int64_t /*key*/) const {}
    virtual void Put(Entity& entity, int64_t key) = 0;
    virtual void Take(Entity& entity, int64_t key) = 0;

    AContext& context_;
    const int slot_;

private:
    KeyOf keyOf_;
    std::vector<int64_t> keys_; // by entity object: the component may have been written into since
};

class OneEntityIndex : public AEntityIndex {
public:
    using AEntityIndex::AEntityIndex;
    Entity* Find(int64_t key) const;

private:
    void Check(int64_t key) const override;
    void Put(Entity& entity, int64_t key) override { entities_[key] = &entity; }
    void Take(Entity&, int64_t key) override { entities_.erase(key); }
    std::unordered_map<int64_t, Entity*> entities_;
};

class ManyEntityIndex : public AEntityIndex {
public:
    using AEntityIndex::AEntityIndex;
    const EntityList& Find(int64_t key) const { return entities_[key]; }

private:
    void Put(Entity& entity, int64_t key) override { entities_[key].Add(entity, positions_); }
    void Take(Entity& entity, int64_t key) override { entities_[key].Remove(entity, positions_); }
    mutable std::unordered_map<int64_t, EntityList> entities_;
    EntityList::Positions positions_;
};

/// One entity per key. A second one with the key is an error, and does not get the component.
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
