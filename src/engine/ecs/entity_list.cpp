/*
 * Keeps lists usable while they change. A removed entity leaves a null hole, so that running loops
 * keep their place, and the holes are closed later. Pooled lists retain their entities and pass
 * their memory on to later lists.
 */
#include "engine/ecs/entity_list.h"

void EntityList::Add(Entity& entity, Positions& positions) {
    Compact(positions); // not only in `Remove`, as some lists lose their entities only during loops
    size_t id = entity.ObjectId();
    if (id >= positions.size()) positions.resize(std::max(id + 1, positions.size() * 2), -1);
    positions[id] = static_cast<int32_t>(entities_.size());
    entities_.push_back(&entity);
    count_++;
}

void EntityList::Remove(Entity& entity, Positions& positions) {
    int32_t& position = positions[entity.ObjectId()];
    entities_[position] = nullptr;
    position = -1;
    count_--;
    Compact(positions);
}

void EntityList::Compact(Positions& positions) {
    // With 10 places, 6 entities stay where they are, but 5 are moved together. Moving them during
    // a loop would make it miss some.
    if (walks_ || static_cast<size_t>(count_) * 2 > entities_.size()) return;
    std::erase(entities_, nullptr);
    for (size_t i = 0; i < entities_.size(); i++) positions[entities_[i]->ObjectId()] = static_cast<int32_t>(i);
}

namespace {
// Has no lock, so pooled lists must stay on one thread.
std::vector<std::vector<Entity*>> spareLists;
}

PooledEntityList::PooledEntityList() = default;
PooledEntityList::PooledEntityList(PooledEntityList&& other) noexcept = default;
PooledEntityList::PooledEntityList(const EntityList& entities) {
    for (Entity& entity : entities) Add(entity);
}

PooledEntityList::~PooledEntityList() {
    // Empties the list but keeps its capacity for the next borrower.
    Shorten(0);
    if (list_.capacity()) spareLists.push_back(std::move(list_));
}

void PooledEntityList::Shorten(size_t size) {
    for (size_t i = size; i < list_.size(); i++) list_[i]->Release();
    list_.resize(size);
}

void PooledEntityList::Add(Entity& entity) {
    if (!list_.capacity() && !spareLists.empty()) {
        list_ = std::move(spareLists.back());
        spareLists.pop_back();
    }
    list_.push_back(&entity);
    // Comes last, so that a failed `push_back` leaves no holder behind.
    entity.Retain();
}
