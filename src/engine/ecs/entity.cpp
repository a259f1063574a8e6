/*
 * Changes the components of an entity and tells everyone concerned. Pointers to components lie in
 * one dense array in the order of their slots, and a bit for each slot says whether it is filled.
 * A change first updates this storage, then the groups, then calls the observers, so that
 * observers see a finished state. Components that drop out go through `Retire`, which keeps them
 * readable while observers run.
 */
#include "engine/data/text.h"
#include "engine/ecs/context_state.h"
#include "engine/ecs/events.h"
#include "engine/log/log.h"

// Made only for the first observer, so that entities nobody watches cost one pointer.
struct Entity::Observing {
    Observers<Entity&, const ComponentChange&> change;
    Observers<Entity&> destroy;
};

namespace {
char flagObject; // used as the component of every flag
}

/// Gives a component back when all observers have been called, even if one of them has thrown.
struct Entity::Retiring {
    AContext& context;
    int slot;
    void* component;
    ~Retiring() { context.state_->Retire(slot, component); }
};

void Entity::Throw(const char* what, int slot, const char* why) const {
    throw std::logic_error(Format("Cannot {0} {1} of {2}: {3}", what, context_->types_[slot].name, *this, why));
}

void Entity::ThrowEmpty(int slot) const { Throw("read", slot, "it has none"); }

// Checks before anything is built. The memory is not yet taken: the caller constructs the
// component there, and `Attach` then gets the same address from `Next`.
void* Entity::Room(int slot, bool mayBeFilled) {
    if (!Exists()) Throw("set", slot, "it no longer exists");
    if (!mayBeFilled && Has(slot)) Throw("add", slot, "it has one");
    return context_->state_->slots[slot].pool.Next();
}

// The component must already be constructed in the pool's next free place, with no other one of
// this slot attached since.
void Entity::Attach(int slot) {
    AContext::State::Slot& its = context_->state_->slots[slot];
    void* component = its.pool.Next();
    if (its.index) {
        try {
            // Comes before any change to the entity, as it throws if the key is taken. Then only
            // the new object is destroyed, and its place is still free.
            its.index->Put(*this, component);
        } catch (...) {
            its.pool.End(component);
            throw;
        }
    }
    its.pool.Take();
    if (!Has(slot)) return Fill(slot, component);

    // The old component is given back when this goes out of scope, after groups and observers have
    // seen it.
    Retiring before{*context_, slot, std::exchange(Place(slot), component)};
    Replaced(slot, before.component, component);
}

void Entity::Replaced(int slot, const void* before, const void* after) {
    for (EntityGroup* group : context_->state_->slots[slot].groups) group->Replaced(*this);
    Tell(slot, before, after);
}

void Entity::Fill(int slot, void* component) {
    // Room grows from 0 to 8, 16, 32 and so on. This must come before `Place`, whose result points
    // into the array.
    if (count_ == room_) {
        void** larger = new void*[room_ ? room_ * 2 : 8];
        std::copy_n(components_, count_, larger);
        delete[] std::exchange(components_, larger);
        room_ = room_ ? room_ * 2 : 8;
    }
    void** place = &Place(slot);
    // Makes a gap at the sorted position. With slots 1 and 5 filled, slot 3 goes to index 1, and
    // the pointer of slot 5 moves to index 2.
    std::copy_backward(place, components_ + count_, components_ + count_ + 1);
    *place = component;
    count_++;
    Words()[slot >> 6].filled |= Bit(slot);
    // `before` is the number of filled slots in all earlier words, so a new component in slot 3
    // raises it in every word but the first.
    for (size_t i = (slot >> 6) + 1; i < context_->state_->wordCount; i++) Words()[i].before++;

    for (EntityGroup* group : context_->state_->slots[slot].groups) group->Changed(*this);
    Tell(slot, nullptr, component);
}

void Entity::Remove(int slot) {
    if (!Has(slot)) Throw("remove", slot, "it has none");
    void** place = &Place(slot);
    // Remembers the pointer before the array closes over it.
    Retiring before{*context_, slot, *place};
    std::copy(place + 1, components_ + count_, place);
    count_--;
    Words()[slot >> 6].filled &= ~Bit(slot);
    for (size_t i = (slot >> 6) + 1; i < context_->state_->wordCount; i++) Words()[i].before--;

    AContext::State::Slot& its = context_->state_->slots[slot];
    if (its.index) its.index->Remove(*this);
    for (EntityGroup* group : its.groups) group->Changed(*this);
    Tell(slot, before.component, nullptr);
}

// Flags skip the pool, because they share one object, and `GiveBack` ignores types of size 0.
void Entity::Flag(int slot, bool value) {
    if (value == Has(slot)) return;
    if (!value) return Remove(slot);
    if (!Exists()) Throw("set", slot, "it no longer exists");
    Fill(slot, &flagObject);
}

void Entity::Tell(int slot, const void* before, const void* after) {
    if (!observing_) return;
    // An observer may destroy the entity or replace the component again. These two keep the object
    // and both components readable until the last observer is done.
    Held<Entity> held(*this);
    Holding holding(*context_);
    observing_->change.ForEach([&](auto& observer) {
        if (Exists()) observer(*this, {slot, before, after}); // an earlier observer may have destroyed it
    });
}

Subscription Entity::OnChange(std::function<void(Entity&, const ComponentChange&)> observer) {
    if (!Exists()) return {};
    if (!observing_) observing_ = new Observing;
    return observing_->change.Add(std::move(observer));
}

Subscription Entity::OnDestroy(std::function<void(Entity&)> observer) {
    if (!Exists()) return {};
    if (!observing_) observing_ = new Observing;
    return observing_->destroy.Add(std::move(observer));
}

// Empties the entity completely before any observer is called, so an observer sees no
// half-destroyed state. A second call does nothing.
void Entity::Destroy() {
    if (!Exists()) return;
    Held<Entity> held(*this); // keeps the object until all observers have been called
    // Drops the reference that `NewEntity` took. `held` keeps the count above zero, so the object
    // cannot be recycled in the middle of this.
    Release();
    Holding holding(*context_);
    // Taken out of the entity, so that the observers end with this life and are not called for the
    // next one.
    std::unique_ptr<Observing> observing(std::exchange(observing_, nullptr));
    std::vector<ComponentChange> changes;

    context_->state_->entities.Remove(*this, context_->state_->positions);
    creationIndex_ = -1;
    void** component = components_;
    for (size_t i = 0; i < context_->state_->wordCount; i++) {
        SlotWord& word = Words()[i];
        // Clears the lowest set bit each time: with bits 1 and 4 set, it visits 1, then 4. This
        // ascending order is that of the array, so `component` keeps in step.
        for (uint64_t filled = word.filled; filled; filled &= filled - 1) {
            int slot = static_cast<int>(i * 64) + std::countr_zero(filled);
            AContext::State::Slot& its = context_->state_->slots[slot];
            if (its.index) its.index->Remove(*this);
            for (EntityGroup* group : its.groups)
                if (group->Contains(*this)) group->Leave(*this);
            context_->state_->Retire(slot, *component);
            // Notices are collected and sent later. The pointers stay readable through `holding`.
            if (observing) changes.push_back({slot, *component, nullptr});
            component++;
        }
        word = {};
    }
    count_ = 0;

    if (!observing) return;
    for (const ComponentChange& change : changes) observing->change.Notify(*this, change);
    observing->destroy.Notify(*this);
}

// Runs when the last holder lets go. If the entity still exists, the context's own reference was
// released too, so it is restored and the object stays in use.
void Entity::Recycle() {
    if (Exists()) {
        holders_ = 1;
        Log::Error("[Entity] {0} was released more often than it was retained", *this);
    } else {
        context_->state_->unused.push_back(this);
    }
}

// For the end of the context: frees what the entity owns without telling groups or observers.
void Entity::End() {
    for (int slot = 0, place = 0; place < count_; slot++)
        if (Has(slot)) context_->state_->Retire(slot, components_[place++]);
    delete[] components_;
    delete observing_;
}

// Later listeners are added to the list in place, so observers get the same pointer as before and
// after.
void Entity::AddListener(int slot, void* listener) {
    if (!Has(slot)) return Add(slot, ListenerComponent{{listener}});
    auto component = static_cast<ListenerComponent*>(Place(slot));
    component->value.push_back(listener);
    Replaced(slot, component, component);
}

void Entity::RemoveListener(int slot, void* listener, bool removeComponentWhenEmpty) {
    if (!Has(slot)) Throw("remove a listener from", slot, "it has none");
    auto component = static_cast<ListenerComponent*>(Place(slot));
    auto found = std::ranges::find(component->value, listener);
    if (found != component->value.end()) component->value.erase(found);
    if (removeComponentWhenEmpty && component->value.empty()) return Remove(slot);
    // Told even if the listener was not found.
    Replaced(slot, component, component);
}

std::string ToText(const Entity& entity) {
    std::string components;
    std::span<const SlotType> types = entity.ItsContext().SlotTypes();
    for (int slot = 0; slot < static_cast<int>(types.size()); slot++) {
        if (!entity.Has(slot)) continue;
        components += components.empty() ? "" : ", ";
        components += types[slot].text ? types[slot].text(entity.Get(slot)) : types[slot].name;
    }
    // A destroyed entity has no number or components left to show.
    if (!entity.Exists()) return Format("a destroyed {0} entity", entity.ItsContext().Name());
    return Format("{0} #{1} ({2})", entity.ItsContext().Name(), entity.CreationIndex(), components);
}
