/*
 * Keeps the entities of a context, the groups that sort them and the pools of their components.
 * Entity objects come from blocks and are used again after they are destroyed. Groups are made
 * when first asked for, take in the entities that exist by then, and are registered with the slots
 * they name, which is how a change of a component finds them. While a `Holding` lives, components
 * that are no longer used wait in `retired`.
 */
#include "engine/data/text.h"
#include "engine/ecs/context_state.h"

AContext::AContext(std::string_view name, std::span<const SlotType> types)
    : name_(name), types_(types), state_(std::make_unique<State>()) {
    for (const SlotType& type : types) state_->slots.push_back({ComponentPool(type), {}});
    // One bit for each slot, in words of 64: 9 types need 1 word, and 64 types get 2.
    state_->wordCount = types.size() / 64 + 1;
}

AContext::~AContext() {
    // The objects lie in raw blocks, so nothing else would free what they own. This must happen
    // while the pools still exist.
    for (Entity* entity : state_->objects) entity->End();
}

int AContext::Count() const { return state_->entities.Count(); }

Entity& AContext::NewEntity() {
    if (state_->unused.empty()) {
        constexpr int count = 64;
        size_t size = sizeof(Entity) + state_->wordCount * sizeof(Entity::SlotWord);
        // The slot words follow each entity directly. The empty parentheses set the block to zero,
        // so that no slot counts as filled at first.
        std::byte* block = state_->blocks.emplace_back(new std::byte[size * count]()).get();
        for (int i = 0; i < count; i++)
            state_->objects.push_back(Construct(block + i * size, static_cast<int>(state_->objects.size())));
        // Reversed, because entities are taken from the back: the lowest id of the new block is
        // used first.
        state_->unused.assign(state_->objects.rbegin(), state_->objects.rbegin() + count);
    }
    Entity& entity = *state_->unused.back();
    state_->unused.pop_back();
    entity.creationIndex_ = state_->nextCreationIndex++;
    entity.Retain(); // until it is destroyed
    // Comes before the notice, so that observers already find the entity in the context.
    state_->entities.Add(entity, state_->positions);
    state_->created.Notify(entity);
    return entity;
}

Entity& AContext::Holder(int slot) {
    if (Entity* entity = SingleEntity(slot)) return *entity;
    throw std::logic_error(Format("{0} has no entity with {1}", name_, types_[slot].name));
}

// `SingleEntity` throws if several entities have the flag, so this never picks one of them at
// random. Switching off destroys the whole entity, with its other components.
void AContext::UniqueFlag(int slot, bool value) {
    Entity* holder = SingleEntity(slot);
    if (value && !holder) NewEntity().Flag(slot, true);
    if (!value && holder) holder->Destroy();
}

// Counts only groups with a subscriber to added entities; those heard only for removals do not
// matter here.
bool AContext::IsHeard(const Entity& entity) const {
    return std::ranges::any_of(state_->groups,
                               [&](auto& group) { return !group->added_.empty() && group->Contains(entity); });
}

void AContext::DestroyUnheard() {
    for (Entity* entity : PooledEntityList(state_->entities))
        if (!IsHeard(*entity)) entity->Destroy();
}

AContext::Totals AContext::CountAll() const {
    Totals totals{static_cast<size_t>(Count()), state_->groups.size(), state_->created.Count()};
    for (auto& group : state_->groups) totals.subscribers += group->added_.size() + group->removed_.size();
    return totals;
}

Entity& AContext::NewHolder(int slot) {
    if (SingleEntity(slot)) {
        std::string_view name = types_[slot].name;
        std::string getter(name);
        // The message names the getter in its own spelling: `Name` becomes `nameEntity`.
        getter[0] = static_cast<char>(std::tolower(getter[0]));
        throw std::logic_error(
            Format("Could not set {0}!\n{1} already has an entity with {2}!\n"
                   "You should check if the context already has a {3}Entity before setting it or use "
                   "context.Replace{0}().",
                   name, name_, types_[slot].className, getter));
    }
    return NewEntity();
}

Subscription AContext::OnCreate(std::function<void(Entity&)> observer) {
    return state_->created.Add(std::move(observer));
}

void AContext::DestroyAllEntities() {
    for (Entity& entity : state_->entities) entity.Destroy();
}

void AContext::ResetCreationIndex() { state_->nextCreationIndex = 0; }

void AContext::Reset() {
    DestroyAllEntities();
    ResetCreationIndex();
    state_->created = {};
}

// Groups are found by the address of `slots`, not by its contents, so callers must pass the same
// object for equal matchers. A matcher with neither `all` nor `any` makes `at` throw.
EntityGroup& AContext::GroupOf(const MatcherSlots& slots) {
    // Searches only one slot that the matcher names, as each slot has only a few groups.
    std::vector<EntityGroup*>& known = state_->slots[slots.all.empty() ? slots.any.at(0) : slots.all[0]].groups;
    for (EntityGroup* group : known)
        if (&group->Slots() == &slots) return *group;

    EntityGroup& group = *state_->groups.emplace_back(std::make_unique<EntityGroup>(*this, slots));
    for (auto* named : {&slots.all, &slots.any, &slots.none})
        for (int slot : *named) state_->slots[slot].groups.push_back(&group);
    // Existing entities must be offered once, since a group otherwise hears only of changes.
    for (Entity& entity : state_->entities) group.Changed(entity);
    return group;
}

// The first call for a slot goes through all entities to build the group; later ones use the
// stored pointer.
Entity* AContext::SingleEntity(int slot) {
    EntityGroup*& group = state_->slots[slot].ownGroup;
    if (!group) group = &GroupOf(*OneSlot(slot));
    return group->Single();
}

void AContext::State::Retire(int slot, void* component) {
    if (holdings) retired.emplace_back(slot, component);
    else slots[slot].pool.GiveBack(component);
}

Holding::Holding(AContext& context) : context_(context) { context.state_->holdings++; }

// Holdings may be nested: only the end of the last one empties the list.
Holding::~Holding() {
    AContext::State& state = *context_.state_;
    if (--state.holdings) return;
    while (!state.retired.empty()) {
        auto [slot, component] = state.retired.back();
        state.retired.pop_back();
        state.slots[slot].pool.GiveBack(component);
    }
}
