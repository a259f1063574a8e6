// Tells listeners of changed components, once per frame.
#pragma once

#include "engine/ecs/context.h"
#include "engine/ecs/feature.h"

class Object;

/// The listeners of one event on one entity, in order of registration. It owns none of them. One type serves all
/// events: each pointer is one to the event's listener interface.
struct ListenerComponent {
    std::vector<void*> value;
};

void EachListener(Entity& holder, int slot, const std::function<void(void* listener)>& call);

/// Calls the listeners in a slot of an entity, none if it is empty. One that is unregistered meanwhile is not called
/// any more: `EachListener<IHealthListener>(entity, slot, [&](IHealthListener& l) { l.OnHealth(entity, value); })`
template <class TListener, class Call>
void EachListener(Entity& holder, int slot, Call&& call) {
    EachListener(holder, slot, [&](void* listener) { call(*static_cast<TListener*>(listener)); });
}

enum class EEventScope : uint8_t {
    Entity,  // tells the listeners on the changed entity
    Context, // tells the listeners on all entities
};

/// One event of a context. The generated table has them in the order in which they are told:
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
    /// The component can be read until the call ends, even if the listener replaces it. Null for a removed one.
    void (*tell)(void* listener, Entity& entity, const void* component);
    /// The object as such a listener; null if it is none.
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

/// All events of a context, in the order of their table, which is kept by reference.
class EventSystems : public Feature {
public:
    EventSystems(AContext& context, std::span<const EventType> events);

private:
    std::deque<EventSystem> systems_;
};
