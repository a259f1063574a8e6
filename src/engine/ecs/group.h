// The live list of entities that fit a matcher, and collectors of its changes.
#pragma once

#include "engine/ecs/due_flag.h"
#include "engine/ecs/entity_list.h"
#include "engine/ecs/matcher.h"

class Collector;

/// The core of a group. Its context owns it and keeps it up to date.
class EntityGroup {
public:
    EntityGroup(AContext& context, const MatcherSlots& slots) : context_(context), slots_(slots) {}

    const EntityList& List() const { return list_; }
    bool Contains(const Entity& entity) const;
    /// Null if the group is empty; throws if it has more than one.
    Entity* Single() const;
    const MatcherSlots& Slots() const { return slots_; }

private:
    friend class AContext;
    friend class Collector;
    friend class Entity;

    /// Call these when a slot that the matcher names was filled or emptied, or when its component was replaced.
    void Changed(Entity& entity);
    void Replaced(Entity& entity);
    void Leave(Entity& entity);

    AContext& context_;
    const MatcherSlots& slots_;
    EntityList list_;
    EntityList::Positions positions_;
    std::vector<Collector*> added_, removed_;
};

/// Made by `Context::GetGroup`. Cheap to copy.
template <class TEntity>
class Group : public Entities<TEntity> {
public:
    explicit Group(const EntityGroup& group) : Entities<TEntity>(group.List()), group_(&group) {}

    /// Null if the group is empty; throws if it has more than one.
    TEntity* GetSingleEntity() const { return static_cast<TEntity*>(group_->Single()); }
    bool Contains(const TEntity& entity) const { return group_->Contains(entity); }

private:
    const EntityGroup* group_;
};

/// Gathers entities from the changes of groups. Each entity is listed once, in order of its first change, and is
/// retained until `Take`.
class Collector {
public:
    /// Starts gathering at once.
    Collector(AContext& context, std::span<const TriggerPart> trigger);
    template <class TEntity>
    Collector(AContext& context, const Trigger<TEntity>& trigger) : Collector(context, trigger.parts) {}
    Collector(const Collector&) = delete;
    Collector& operator=(const Collector&) = delete;
    ~Collector();

    void Activate() { active_ = true; }
    /// Stops gathering and drops what was gathered.
    void Deactivate();
    void Clear() { Take(); }
    /// From now on, the flag is set while there is something to take.
    void KeepFlag(const DueFlag& flag);

    bool IsEmpty() const { return entities_.empty(); }
    /// Whether at least one part of the trigger still holds for the entity.
    bool Matches(const Entity& entity) const;
    /// Returns what was gathered and starts again.
    PooledEntityList Take();

private:
    friend class EntityGroup;
    void Gather(Entity& entity);

    bool active_ = true;
    DueFlag due_;
    PooledEntityList entities_;
    std::vector<uint64_t> gathered_; // one bit for each entity object
    struct Part {
        EntityGroup* group;
        EGroupEvent event;
        const MatcherSlots* condition;
    };
    std::vector<Part> parts_;
};
