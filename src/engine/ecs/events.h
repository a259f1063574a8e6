// Calls the listeners of changed components, once per frame.
#pragma once

#include "engine/ecs/context.h"
#include "engine/ecs/feature.h"

#include <deque>

class Object;

/// The listeners of one event on one entity, in order of registration. They are not owned. This type serves all events:
/// each pointer points to the event's own listener interface.
struct ListenerComponent {
    std::vector<void*> value;
};

void EachListener(Entity& holder, int slot, const std::function<void(void* listener)>& call);

/// Calls the listeners in a slot of an entity, or none if the slot is empty. Listeners that are unregistered during the
/// loop are not called. `EachListener<IHealthListener>(entity, slot, [&](IHealthListener& l) { l.OnHealth(entity,
/// value); })`
template <class TListener, class Call>
void EachListener(Entity& holder, int slot, Call&& call) {
    EachListener(holder, slot, [&](void* listener) { call(*static_cast<TListener*>(listener)); });
}

enum class EEventScope : uint8_t {
    Entity,  // tells the listeners on the changed entity
    Context, // tells the listeners on all entities
};

/// One event of a context. The generated table lists events in the order in which their listeners are called:
///
///     {19, 259, EGroupEvent::Added, EEventScope::Entity, [](void* listener, Entity& entity, const void* component) {
///          auto& health = *static_cast<const HealthComponent*>(component);
///          static_cast<IGameHealthListener*>(listener)->OnHealth(static_cast<GameEntity&>(entity), health.Value);
///      }}
struct EventType {
    int slot;
    int listenerSlot;
    EGroupEvent trigger; // Added or Removed
    EEventScope scope;
    /// The component can be read until the call ends, even if the listener replaces it. It is null if it was removed.
    void (*tell)(void* listener, Entity& entity, const void* component);
    /// Converts the object to the listener interface; null if it does not have it.
    void* (*listenerOf)(Object& object) = nullptr;
};

class EventSystem final : public IReactiveSystem {
public:
    EventSystem(AContext& context, const EventType& type);

    void Arm() override {}
    void Activate() override { collector_.Activate(); }
    void Deactivate() override { collector_.Deactivate(); }
    void Clear() override { collector_.Clear(); }
    void Execute() override;
    void KeepFlag(const DueFlag& flag) override { collector_.KeepFlag(flag); }

private:
    bool IsDue(const Entity& entity) const;
    void Tell(Entity& entity);

    AContext& context_;
    const EventType& type_;
    const EntityGroup& holders_;
    Collector collector_;
};

/// All events of a context, in the order of their table. The table is kept by reference.
class EventSystems : public Feature {
public:
    EventSystems(AContext& context, std::span<const EventType> events);

private:
    std::deque<EventSystem> systems_;
};
