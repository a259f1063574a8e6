// A context: all entities of one class, such as `GameEntity`.
#pragma once

#include "engine/ecs/group.h"

class AContext {
public:
    /// `types` has one element for each slot. It is kept by reference.
    AContext(std::string_view name, std::span<const SlotType> types);
    AContext(const AContext&) = delete;
    AContext& operator=(const AContext&) = delete;
    virtual ~AContext();

    std::string_view Name() const { return name_; }
    std::span<const SlotType> SlotTypes() const { return types_; }
    int Count() const;

    /// Numbers that grow if something is not cleaned up.
    struct Totals {
        size_t entities, groups, subscribers;
        bool operator==(const Totals&) const = default;
    };
    Totals CountAll() const;

    void DestroyAllEntities();
    /// Starts counting at 0 again.
    void ResetCreationIndex();
    /// Destroys all entities, starts counting at 0 again, and ends the subscriptions to created entities. Groups,
    /// indices and collectors stay.
    void Reset();

    EntityGroup& GroupOf(const MatcherSlots& slots);
    /// Whether a collector gathers entities like this one, so that some system reacts to its components.
    bool IsHeard(const Entity& entity) const;
    void DestroyUnheard();
    /// The one entity that has the component. Null if there is none; throws if there are more.
    Entity* SingleEntity(int slot);

protected:
    Entity& NewEntity();
    /// For unique components. `Holder` returns the entity that has the component, and throws if there is none.
    /// `NewHolder` returns a new entity for the component, and throws if another one already has it.
    Entity& Holder(int slot);
    Entity& NewHolder(int slot);
    /// Makes an entity with the flag, or destroys the one that has it. Does nothing if the flag already has this value.
    void UniqueFlag(int slot, bool value);
    Subscription OnCreate(std::function<void(Entity&)> observer);

private:
    friend class Entity;
    friend class EntityIndexCore;
    friend class Holding;
    struct State;

    virtual Entity* Construct(void* memory, int id) = 0;

    std::string_view name_;
    std::span<const SlotType> types_;
    std::unique_ptr<State> state_;
};

/// While this object lives, components that are replaced or removed in the context can still be read.
class Holding {
public:
    explicit Holding(AContext& context);
    Holding(const Holding&) = delete;
    Holding& operator=(const Holding&) = delete;
    ~Holding();

private:
    AContext& context_;
};

template <class TEntity>
class Context : public AContext {
public:
    using AContext::AContext;

    TEntity& CreateEntity() { return static_cast<TEntity&>(NewEntity()); }
    Group<TEntity> GetGroup(Matcher<TEntity> matcher) { return Group<TEntity>(GroupOf(matcher.Slots())); }
    /// Called at once for each new entity, which is still empty.
    Subscription OnEntityCreated(std::function<void(TEntity&)> observer) {
        return OnCreate([observer = std::move(observer)](Entity& entity) { observer(static_cast<TEntity&>(entity)); });
    }

protected:
    TEntity* Single(int slot) const { return static_cast<TEntity*>(const_cast<Context*>(this)->SingleEntity(slot)); }
    TEntity& Holder(int slot) const {
        return static_cast<TEntity&>(const_cast<Context*>(this)->AContext::Holder(slot));
    }
    TEntity& NewHolder(int slot) { return static_cast<TEntity&>(AContext::NewHolder(slot)); }

private:
    Entity* Construct(void* memory, int id) override {
        static_assert(sizeof(TEntity) == sizeof(Entity), "an entity class has no fields of its own");
        return new (memory) TEntity(*this, id);
    }
};

/// The class of a context's entities: `EntityOf<TravelContext>` is `TravelEntity`.
template <class TContext>
using EntityOf = std::remove_reference_t<decltype(std::declval<TContext&>().CreateEntity())>;
