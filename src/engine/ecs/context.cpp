#include "engine/ecs/context.h"

#include "engine/data/text.h"

AContext::AContext(std::string_view name, std::span<const ComponentType> types)
    : name_(name), types_(types), wordCount_(types.size() / 64 + 1) {
    slots_.reserve(types.size());
    for (const ComponentType& type : types) slots_.push_back({ComponentPool(type)});
}

AContext::~AContext() {
    for (Entity* entity : objects_) entity->End();
}

Entity& AContext::NewEntity() {
    if (unused_.empty()) {
        constexpr int count = 64;
        size_t size = sizeof(Entity) + wordCount_ * sizeof(Entity::SlotWord);
        std::byte* block = blocks_.emplace_back(new std::byte[size * count]()).get();
        for (int i = 0; i < count; i++)
            objects_.push_back(Construct(block + i * size, static_cast<int>(objects_.size())));
        unused_.assign(objects_.rbegin(), objects_.rbegin() + count);
    }
    Entity& entity = *unused_.back();
    unused_.pop_back();
    entity.creationIndex_ = nextCreationIndex_++;
    entity.Retain(); // until it is destroyed
    entities_.Add(entity, positions_);
    created_.Notify(entity);
    return entity;
}

Entity& AContext::Holder(int slot) {
    if (Entity* entity = SingleEntity(slot)) return *entity;
    throw std::logic_error(Format("{0} has no entity with {1}", name_, types_[slot].name));
}

void AContext::UniqueFlag(int slot, bool value) {
    Entity* holder = SingleEntity(slot);
    if (value && !holder) NewEntity().Flag(slot, true);
    if (!value && holder) holder->Destroy();
}

Entity& AContext::NewHolder(int slot) {
    if (SingleEntity(slot)) {
        std::string_view name = types_[slot].name;
        std::string getter(name);
        getter[0] = static_cast<char>(std::tolower(getter[0]));
        throw std::logic_error(Format("Could not set {0}!\n{1} already has an entity with {2}!\n"
                                      "You should check if the context already has a {3}Entity before setting it or use "
                                      "context.Replace{0}().",
                                      name, name_, types_[slot].className, getter));
    }
    return NewEntity();
}

void AContext::DestroyAllEntities() {
    for (Entity& entity : entities_) entity.Destroy();
}

void AContext::Reset() {
    DestroyAllEntities();
    ResetCreationIndex();
    created_ = {};
}

EntityGroup& AContext::GroupOf(const MatcherSlots& slots) {
    // Every matcher names at least one slot that its entities have; the groups of that one are few.
    for (EntityGroup* group : slots_[slots.all.empty() ? slots.any.at(0) : slots.all[0]].groups)
        if (&group->Slots() == &slots) return *group;
    EntityGroup& group = *groups_.emplace_back(std::make_unique<EntityGroup>(*this, slots));
    for (auto* list : {&slots.all, &slots.any, &slots.none})
        for (int slot : *list) slots_[slot].groups.push_back(&group);
    for (Entity& entity : entities_) group.Changed(entity);
    return group;
}

Entity* AContext::SingleEntity(int slot) {
    EntityGroup*& group = slots_[slot].ownGroup;
    if (!group) group = &GroupOf(*MatcherSlots::One(slot));
    return group->Single();
}

void AContext::Retire(int slot, void* component) {
    if (!types_[slot].size) return; // a flag
    if (holdings_)
        retired_.emplace_back(slot, component);
    else
        slots_[slot].pool.GiveBack(component);
}

Holding::~Holding() {
    if (--context_.holdings_) return;
    while (!context_.retired_.empty()) {
        auto [slot, component] = context_.retired_.back();
        context_.retired_.pop_back();
        context_.slots_[slot].pool.GiveBack(component);
    }
}
