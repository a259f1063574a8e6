// The state of a context. Only for the sources of the entity core.
#pragma once

#include "engine/ecs/component_pool.h"
#include "engine/ecs/entity_index.h"
#include "engine/streams/observers.h"

#include <unordered_map>

struct MatcherSlots {
    std::vector<int> all, any, none; // each in ascending order

    auto operator<=>(const MatcherSlots&) const = default;
    bool Match(const Entity& entity) const;
    /// The slot, if the matcher names only one that entities must have; otherwise -1.
    int Single() const { return all.size() == 1 && any.empty() && none.empty() ? all[0] : -1; }
};

class EntityIndexCore {
public:
    static EntityIndexCore& Make(AContext& context, int slot, KeyOfComponent keyOf, bool onePerKey);
    EntityIndexCore(AContext& context, int slot, KeyOfComponent keyOf, bool onePerKey)
        : context_(context), slot_(slot), keyOf_(keyOf), onePerKey_(onePerKey) {}

    /// Call this before an entity gets a component, which may replace another one. Throws if `onePerKey` is set and
    /// another entity has the key.
    void Put(Entity& entity, const void* component);
    void Remove(Entity& entity);

    Entity* FindOne(int64_t key) const;
    const EntityList& FindMany(int64_t key) { return many_[key]; }

private:
    AContext& context_;
    int slot_;
    KeyOfComponent keyOf_;
    bool onePerKey_;
    std::unordered_map<int64_t, Entity*> one_;
    std::unordered_map<int64_t, EntityList> many_;
    EntityList::Positions positions_; // in `many_`
    std::vector<int64_t> keys_;       // copies, by `ObjectId`, as the component itself may have changed
};

struct AContext::State {
    struct Slot {
        ComponentPool pool;
        std::vector<EntityGroup*> groups; // groups whose matcher names this slot
        EntityGroup* ownGroup = nullptr;  // the group whose matcher names only this slot
        std::unique_ptr<EntityIndexCore> index;
    };
    std::vector<Slot> slots;
    std::vector<std::unique_ptr<EntityGroup>> groups;

    size_t wordCount;
    std::vector<std::unique_ptr<std::byte[]>> blocks; // of entities
    std::vector<Entity*> objects;                     // all entity objects, in use or not
    std::vector<Entity*> unused;
    EntityList entities;
    EntityList::Positions positions;
    int nextCreationIndex = 0;
    Observers<Entity&> created;

    int holdings = 0;
    std::vector<std::pair<int, void*>> retired;

    /// Gives a component back to its pool, or keeps it while it may still be read.
    void Retire(int slot, void* component);
};
