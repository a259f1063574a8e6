#include "engine/ecs/group.h"

#include "engine/data/text.h"
#include "engine/ecs/context.h"

bool MatcherSlots::Match(const Entity& entity) const {
    auto has = [&](int slot) { return entity.Has(slot); };
    return std::all_of(all.begin(), all.end(), has) && (any.empty() || std::any_of(any.begin(), any.end(), has)) &&
           std::none_of(none.begin(), none.end(), has);
}

const MatcherSlots* MatcherSlots::Empty() {
    static const MatcherSlots empty;
    return &empty;
}

const MatcherSlots* MatcherSlots::One(int slot) {
    static std::deque<MatcherSlots> known;
    while (known.size() <= static_cast<size_t>(slot)) known.push_back({{static_cast<int>(known.size())}, {}, {}});
    return &known[slot];
}

const MatcherSlots* MatcherSlots::With(std::vector<int> MatcherSlots::*list, std::initializer_list<const MatcherSlots*> more) const {
    static std::set<MatcherSlots> known;
    MatcherSlots slots = *this;
    std::vector<int>& named = slots.*list;
    for (const MatcherSlots* one : more) {
        if (one->all.size() != 1 || !one->any.empty() || !one->none.empty())
            throw std::logic_error("A matcher is combined from matchers of one component each");
        named.push_back(one->all[0]);
    }
    std::sort(named.begin(), named.end());
    named.erase(std::unique(named.begin(), named.end()), named.end());
    if (slots.all.size() == 1 && slots.any.empty() && slots.none.empty()) return One(slots.all[0]);
    return &*known.insert(std::move(slots)).first;
}

void EntityList::Add(Entity& entity, Positions& positions) {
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
    if (!walks_ && static_cast<size_t>(count_) * 2 <= entities_.size()) Compact(positions);
}

void EntityList::Compact(Positions& positions) {
    std::erase(entities_, nullptr);
    for (size_t i = 0; i < entities_.size(); i++) positions[entities_[i]->ObjectId()] = static_cast<int32_t>(i);
}

Entity* EntityGroup::Single() const {
    if (!list_.Count()) return nullptr;
    if (list_.Count() == 1) return &*list_.begin();
    throw std::logic_error(Format("{0} has {1} entities that match where one is expected, the first is {2}", context_.Name(),
                                  list_.Count(), *list_.begin()));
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
    for (Collector* collector : added_) collector->Gather(entity);
    for (Collector* collector : removed_) collector->Gather(entity);
}

void EntityGroup::Leave(Entity& entity) {
    list_.Remove(entity, positions_);
    for (Collector* collector : removed_) collector->Gather(entity);
}

Collector::Collector(AContext& context, std::span<const TriggerPart> trigger) {
    for (auto [slots, event] : trigger) {
        EntityGroup& group = context.GroupOf(*slots);
        groups_.push_back(&group);
        if (event != EGroupEvent::Removed) group.added_.push_back(this);
        if (event != EGroupEvent::Added) group.removed_.push_back(this);
    }
}

Collector::~Collector() {
    Clear();
    for (EntityGroup* group : groups_) {
        std::erase(group->added_, this);
        std::erase(group->removed_, this);
    }
}

void Collector::Deactivate() {
    active_ = false;
    Clear();
}

void Collector::Gather(Entity& entity) {
    if (!active_) return;
    size_t id = entity.ObjectId();
    if (id / 64 >= gathered_.size()) gathered_.resize(std::max(id / 64 + 1, gathered_.size() * 2));
    uint64_t& word = gathered_[id / 64];
    uint64_t bit = uint64_t{1} << (id & 63);
    if (word & bit) return;
    word |= bit;
    entities_.Add(entity);
}

PooledEntities<Entity> Collector::Take() {
    for (Entity* entity : entities_) gathered_[entity->ObjectId() / 64] = 0;
    return std::exchange(entities_, {});
}
