// Tells listeners of changed components, once per frame.
#pragma once

#include "engine/ecs/context.h"
#include "engine/ecs/system.h"

/// The listeners of one event on one entity, in order of registration. It owns none of them. One type for all events:
/// the interface is said where they are called.
struct ListenerComponent {
    std::vector<void*> value;
};

/// Calls the listeners in a slot of an entity, as they are now. One that is unregistered meanwhile is not called any
/// more. `EachListener<IHealthListener>(entity, slot, [&](IHealthListener& l) { l.OnHealth(entity, value); })`
void EachListener(Entity& holder, int slot, const std::function<void(void* listener)>& call);
template <class TListener, class Call>
void EachListener(Entity& holder, int slot, Call&& call) {
    EachListener(holder, slot, [&](void* listener) { call(*static_cast<TListener*>(listener)); });
}

/// One event. Generated as rows of a table, in the order in which the events are told:
///
///     {"GameHealth", 19, 259, EGroupEvent::Added, false, [](void* listener, Entity& entity, const void* component) {
///          auto& health = *static_cast<const HealthComponent*>(component);
///          static_cast<IGameHealthListener*>(listener)->OnHealth(static_cast<GameEntity&>(entity), health.Value);
///      }}
struct EventType {
    std::string_view name;
    int slot;
    int listenerSlot;
    EGroupEvent trigger;   // Added or Removed
    bool anyEntity;        // tells the listeners on all entities of the context, not only those on the changed one
    /// The component stays readable during the call, even if the listener replaces it. Null for a removed event.
    void (*tell)(void* listener, Entity& entity, const void* component);
};

class EventSystem final : public IReactiveSystem {
public:
    EventSystem(AContext& context, const EventType& type);
    void Arm() override {}
    void Activate() override { collector_.Activate(); }
    void Deactivate() override { collector_.Deactivate(); }
    void Clear() override { collector_.Clear(); }
    void Execute() override;

private:
    bool IsDue(const Entity& entity) const;
    void Tell(Entity& entity);

    AContext& context_;
    const EventType& type_;
    const EntityGroup& holders_;
    Collector collector_;
};

/// All events of a context: `class GameEventSystems final : public EventSystems { … : EventSystems(contexts.game(), events) }`
class EventSystems : public Feature {
public:
    EventSystems(AContext& context, std::span<const EventType> events);

private:
    std::deque<EventSystem> systems_;
};
