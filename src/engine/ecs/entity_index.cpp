/*
 * Maps a key, computed from one component, to the entity or entities that have it. The key of each
 * entity is also kept by `ObjectId`, so that `Remove` need not read the component, whose value may
 * have changed silently. `Put` must run before the slot is filled, as it asks `Has` whether there
 * is an old key.
 */
#include "engine/ecs/entity_index.h"

#include "engine/data/text.h"
#include "engine/ecs/context_state.h"

EntityIndexCore& MakeIndex(AContext& context, int slot, KeyOfComponent keyOf, bool onePerKey) {
    return EntityIndexCore::Make(context, slot, keyOf, onePerKey);
}
Entity* FindOne(const EntityIndexCore& index, int64_t key) { return index.FindOne(key); }
const EntityList& FindMany(EntityIndexCore& index, int64_t key) { return index.FindMany(key); }

EntityIndexCore& EntityIndexCore::Make(AContext& context, int slot, KeyOfComponent keyOf, bool onePerKey) {
    auto& index = context.state_->slots[slot].index;
    index = std::make_unique<EntityIndexCore>(context, slot, keyOf, onePerKey);
    return *index;
}

void EntityIndexCore::Put(Entity& entity, const void* component) {
    size_t id = entity.ObjectId();
    if (id >= keys_.size()) keys_.resize(std::max(id + 1, keys_.size() * 2));
    int64_t key = keyOf_(component);
    bool replaces = entity.Has(slot_);
    // Otherwise an entity that keeps its key would find itself as the holder and throw.
    if (replaces && keys_[id] == key) return;
    if (onePerKey_)
        if (Entity* holder = FindOne(key))
            throw std::logic_error(
                Format("{0} of value {1} is taken by {2}", context_.SlotTypes()[slot_].name, key, *holder));
    // After the check, so that a taken key leaves the old entry alone, but before `keys_[id]` is
    // overwritten, as `Remove` needs the old key.
    if (replaces) Remove(entity);
    keys_[id] = key;
    if (onePerKey_) one_[key] = &entity;
    else many_[key].Add(entity, positions_);
}

void EntityIndexCore::Remove(Entity& entity) {
    int64_t key = keys_[entity.ObjectId()];
    if (onePerKey_) one_.erase(key);
    else many_[key].Remove(entity, positions_);
}

Entity* EntityIndexCore::FindOne(int64_t key) const {
    auto found = one_.find(key);
    return found == one_.end() ? nullptr : found->second;
}
