/*
 * Turns gathered component changes into listener calls. A collector notes the entities whose
 * component changed; Execute takes them, drops those whose present state no longer fits the event,
 * and hands the rest to Tell, which calls the listeners on the entity itself or on all holders of
 * the listener component. Registering goes through Listen, which enters one object for several
 * events and returns a subscription that takes it out again.
 */
#include "engine/ecs/events.h"

#include "engine/scene/ref.h"

void EachListener(Entity& holder, int slot, const std::function<void(void* listener)>& call) {
    if (!holder.Has(slot)) return;
    // Reads the slot anew at each use, because a listener may empty or refill it during the loop.
    auto present = [&]() -> const std::vector<void*>& {
        return static_cast<const ListenerComponent*>(holder.Get(slot))->value;
    };

    // Nested calls put their copies one after the other, so that calling the listeners allocates nothing.
    static std::vector<void*> copies;
    // Cuts the vector back to its old size on any exit, so the copies of an outer call stay
    // intact. If an outer call holds 3 copies, begin is 3 and this call uses index 3 onwards.
    struct Copy {
        size_t begin = copies.size();
        ~Copy() { copies.resize(begin); }
    } copy;
    copies.insert(copies.end(), present().begin(), present().end());

    Held<Entity> held(holder);
    // Goes by index, as a nested call may grow the vector and move its elements.
    for (size_t i = copy.begin, end = copies.size(); i < end; i++) {
        if (!holder.Has(slot)) return;
        if (std::ranges::find(present(), copies[i]) != present().end()) call(copies[i]);
    }
}

Subscription Entity::Listen(std::span<const EventType> events, Object& listener) {
    // Caches the offsets of the listener interfaces. They are the same for all objects of a class, and slow to find.
    struct Interface {
        int slot;
        ptrdiff_t offset;
    };
    static std::map<std::pair<const EventType*, std::type_index>, std::vector<Interface>> known;
    // The start of the complete object, so the offsets do not depend on where its Object base
    // lies.
    char* object = static_cast<char*>(dynamic_cast<void*>(&listener));
    // The key is the address of the table and the exact class. The entries are not compared, so a
    // table must stay unchanged at its address.
    auto [found, isNew] = known.try_emplace({events.data(), typeid(listener)});
    std::vector<Interface>& interfaces = found->second;
    if (isNew)
        for (const EventType& event : events)
            if (void* as = event.listenerOf(listener))
                interfaces.push_back({event.listenerSlot, static_cast<char*>(as) - object});

    for (auto [slot, offset] : interfaces) AddListener(slot, object + offset);
    Retain();
    // The reference to the offsets stays valid, since a map does not move its values when it
    // grows.
    return Subscription([this, &interfaces, object] {
        for (auto [slot, offset] : interfaces)
            if (Has(slot)) RemoveListener(slot, object + offset, true);
        Release();
    });
}

EventSystem::EventSystem(AContext& context, const EventType& type)
    : context_(context), type_(type), holders_(context.GroupOf(*OneSlot(type.listenerSlot))),
      collector_(context, std::array{TriggerPart{OneSlot(type.slot), type.trigger}}) {}

// Added needs the component to be present and Removed needs it to be absent, hence the comparison
// of the two conditions.
bool EventSystem::IsDue(const Entity& entity) const {
    return entity.Has(type_.slot) == (type_.trigger == EGroupEvent::Added) &&
           (type_.scope == EEventScope::Context || entity.Has(type_.listenerSlot));
}

void EventSystem::Execute() {
    if (collector_.IsEmpty()) return;
    // Taken before any call, so that what listeners change is gathered for the next run.
    PooledEntityList due = collector_.Take();
    // An entity that is not due at this point is not told in this run, even if a listener makes it
    // due during the loop.
    due.Filter([this](const Entity& entity) { return IsDue(entity); });
    Holding values(context_);
    for (Entity* entity : due)
        if (IsDue(*entity)) Tell(*entity); // an earlier listener may have changed it
}

void EventSystem::Tell(Entity& entity) {
    // Read once, so the later listeners get the same component even if an earlier one replaces it.
    const void* component = entity.Has(type_.slot) ? entity.Get(type_.slot) : nullptr;
    auto tell = [&](void* listener) { type_.tell(listener, entity, component); };
    std::function<void(void*)> call = std::ref(tell); // by reference, which allocates nothing
    if (type_.scope == EEventScope::Entity) return EachListener(entity, type_.listenerSlot, call);
    for (Entity& holder : holders_.List()) EachListener(holder, type_.listenerSlot, call);
}

// The feature keeps pointers to the systems, and a deque leaves its elements in place as it grows.
EventSystems::EventSystems(AContext& context, std::span<const EventType> events) {
    for (const EventType& event : events) Add(systems_.emplace_back(context, event));
}
