#include "engine/ecs/entity_index.h"

#include "engine/data/text.h"
#include "engine/ecs/context.h"

AEntityIndex::AEntityIndex(AContext& context, int slot, KeyOf keyOf) : context_(context), slot_(slot), keyOf_(keyOf) {
    context.slots_[slot].index = this;
}

void AEntityIndex::Put(Entity& entity, const void* component) {
    size_t id = entity.ObjectId();
    if (id >= keys_.size()) keys_.resize(std::max(id + 1, keys_.size() * 2));
    int64_t key = keyOf_(component);
    if (entity.Has(slot_)) {
        if (key == keys_[id]) return;
        Check(key);
        Take(entity, keys_[id]);
    } else {
        Check(key);
    }
    keys_[id] = key;
    Put(entity, key);
}

Entity* OneEntityIndex::Find(int64_t key) const {
    auto found = entities_.find(key);
    return found == entities_.end() ? nullptr : found->second;
}

void OneEntityIndex::Check(int64_t key) const {
    if (Entity* holder = Find(key))
        throw std::logic_error(Format("{0} of value {1} is taken by {2}", context_.ComponentTypes()[slot_].name, key, *holder));
}
