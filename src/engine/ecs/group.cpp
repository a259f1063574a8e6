/*
 * Keeps the entity lists of groups in step with component changes and passes the changes to
 * collectors. Changed compares membership with the matcher and lets the entity join or leave;
 * Replaced leaves the list alone and reports to collectors of both kinds. Gather then notes an
 * entity once until Take hands the list out. Collectors enter themselves in their groups and leave
 * them when destroyed, so the groups must outlive them.
 */
#include "engine/data/text.h"
#include "engine/ecs/context_state.h"

bool EntityGroup::Contains(const Entity& entity) const {
    // Positions are indexed by object id and negative for entities outside the group. An id past
    // the end has no entry yet.
    return static_cast<size_t>(entity.ObjectId()) < positions_.size() && positions_[entity.ObjectId()] >= 0;
}

Entity* EntityGroup::Single() const {
    if (!list_.Count()) return nullptr;
    if (list_.Count() == 1) return &*list_.begin();
    throw std::logic_error(Format("{0} has {1} entities that match where one is expected, the first is {2}",
                                  context_.Name(), list_.Count(), *list_.begin()));
}

void EntityGroup::Changed(Entity& entity) {
    bool in = Contains(entity);
    if (in == slots_.Match(entity)) return;
    if (in) return Leave(entity);
    list_.Add(entity, positions_);
    for (Collector* collector : added_) collector->Gather(entity);
}

void EntityGroup::Replaced(Entity& entity) {
    if (!Contains(entity)) return;
    // A replacement counts as added and removed. A collector of both is called twice here, and its
    // bit in Gather drops the second call.
    for (Collector* collector : added_) collector->Gather(entity);
    for (Collector* collector : removed_) collector->Gather(entity);
}

void EntityGroup::Leave(Entity& entity) {
    list_.Remove(entity, positions_);
    for (Collector* collector : removed_) collector->Gather(entity);
}

Collector::Collector(AContext& context, std::span<const TriggerPart> trigger) {
    for (auto [slots, event, condition] : trigger) {
        // The first part without slots ends the trigger.
        if (!slots) break;
        EntityGroup& group = context.GroupOf(*slots);
        parts_.push_back({&group, event, condition});
        if (event != EGroupEvent::Removed) group.added_.push_back(this);
        if (event != EGroupEvent::Added) group.removed_.push_back(this);
    }
}

Collector::~Collector() {
    for (const Part& part : parts_) {
        // Takes out all entries of this collector, so it does no harm if several parts share a
        // group.
        std::erase(part.group->added_, this);
        std::erase(part.group->removed_, this);
    }
}

bool Collector::Matches(const Entity& entity) const {
    return std::ranges::any_of(parts_, [&](const Part& part) {
        return (part.event == EGroupEvent::AddedOrRemoved ||
                part.group->Contains(entity) == (part.event == EGroupEvent::Added)) &&
               (!part.condition || part.condition->Match(entity));
    });
}

void Collector::Deactivate() {
    active_ = false;
    Clear();
}

void Collector::Gather(Entity& entity) {
    if (!active_) return;
    size_t id = entity.ObjectId();
    if (id / 64 >= gathered_.size()) gathered_.resize(std::max(id / 64 + 1, gathered_.size() * 2));
    // Object 70 has bit 6 of word 1, as 70 / 64 is 1 and 70 & 63 is 6.
    uint64_t& word = gathered_[id / 64];
    uint64_t bit = uint64_t{1} << (id & 63);
    if (word & bit) return;
    word |= bit;
    entities_.Add(entity);
    due_.Set(true);
}

void Collector::KeepFlag(const DueFlag& flag) {
    due_ = flag;
    // Entities may have been gathered before this flag was handed over, so it is set from the
    // present state.
    due_.Set(!IsEmpty());
}

PooledEntityList Collector::Take() {
    // Whole words can be cleared, since the bits set in them belong to entities of this same list.
    // It must happen before the list is moved away.
    for (Entity* entity : entities_) gathered_[entity->ObjectId() / 64] = 0;
    due_.Set(false);
    return std::move(entities_);
}
