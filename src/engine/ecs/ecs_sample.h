// A small context for tests and benchmarks, written by hand in the form of the generated ones.
#pragma once

#include "engine/ecs/context.h"
#include "engine/ecs/entity_index.h"
#include "engine/ecs/events.h"

// Declared early, because the listeners below take references to it.
class SampleEntity;

struct HealthComponent {
    float Value;
};
struct NameComponent {
    std::string Value;
};
// The key of `uidIndex`, so two entities of a context cannot have the same value.
struct UidComponent {
    uint32_t Value;
};
// The key of `ownerIndex`, where many entities may share one value.
struct OwnerComponent {
    uint32_t Uid;
};
// Components without fields are flags. No object is made for them: all entities point to one
// shared object, and only the slot's bit matters.
struct PlayerComponent {};
struct DestroyedComponent {};
// Listeners are stored as `void*` and cast back to this type by the matching row of
// `SampleEvents`.
struct IHealthListener {
    virtual void OnHealth(SampleEntity& entity, float Value) = 0;
};
struct IHealthRemovedListener {
    virtual void OnHealthRemoved(SampleEntity& entity) = 0;
};
struct IAnyNameListener {
    virtual void OnName(SampleEntity& entity, const std::string& Value) = 0;
};

// Slot numbers and the types that belong to them. The two lists must have the same order, as a
// slot number is the index into `componentTypes`. Data and flags come first, then the slots that
// hold listeners.
struct SampleComponentsLookup {
    enum : int {
        Destroyed,
        Health,
        Name,
        Owner,
        Player,
        Uid,
        HealthListener,
        HealthRemovedListener,
        AnyNameListener,
        // Equals the number of slots, 9, because counting starts at 0.
        TotalComponents
    };
    static constexpr SlotType componentTypes[] = {
        SlotType::Of<DestroyedComponent>("Destroyed", "Ecs.Sample.DestroyedComponent"),
        SlotType::Of<HealthComponent>("Health", "Ecs.Sample.HealthComponent"),
        SlotType::Of<NameComponent>("Name", "Ecs.Sample.NameComponent"),
        SlotType::Of<OwnerComponent>("Owner", "Ecs.Sample.OwnerComponent"),
        SlotType::Of<PlayerComponent>("Player", "Ecs.Sample.PlayerComponent"),
        SlotType::Of<UidComponent>("Uid", "Ecs.Sample.UidComponent"),
        SlotType::Of<ListenerComponent>("HealthListener", "HealthListenerComponent"),
        SlotType::Of<ListenerComponent>("HealthRemovedListener", "HealthRemovedListenerComponent"),
        SlotType::Of<ListenerComponent>("AnyNameListener", "AnyNameListenerComponent"),
    };
};

// Gives typed names to the slots of `Entity`. It must not get fields of its own:
// `Context::Construct` places it in memory measured for a plain `Entity` and checks this when
// compiling. The casts in the getters are right only as long as each slot is filled with the type
// that `componentTypes` lists for it.
class SampleEntity final : public Entity {
    using Slot = SampleComponentsLookup;

public:
    using Entity::Entity;

    bool isDestroyed() const { return Has(Slot::Destroyed); }
    void isDestroyed(bool value) { Flag(Slot::Destroyed, value); }

    // The reference is good until the component is replaced or removed, or longer while a
    // `Holding` lives. Copy the value if it must outlast that.
    const HealthComponent& health() const { return *static_cast<const HealthComponent*>(Get(Slot::Health)); }
    bool hasHealth() const { return Has(Slot::Health); }
    // Throws if the entity already has the component; `ReplaceHealth` is for both cases.
    void AddHealth(float newValue) { Add(Slot::Health, HealthComponent{newValue}); }
    // Puts a new object in the slot instead of changing the old one, so that observers can compare
    // both.
    void ReplaceHealth(float newValue) { Replace(Slot::Health, HealthComponent{newValue}); }
    void RemoveHealth() { Remove(Slot::Health); }

    const NameComponent& name() const { return *static_cast<const NameComponent*>(Get(Slot::Name)); }
    bool hasName() const { return Has(Slot::Name); }
    void AddName(std::string newValue) { Add(Slot::Name, NameComponent{std::move(newValue)}); }
    void ReplaceName(std::string newValue) { Replace(Slot::Name, NameComponent{std::move(newValue)}); }
    void RemoveName() { Remove(Slot::Name); }

    const OwnerComponent& owner() const { return *static_cast<const OwnerComponent*>(Get(Slot::Owner)); }
    bool hasOwner() const { return Has(Slot::Owner); }
    // Also moves the entity to the new key in `ownerIndex`, which would miss a change made
    // directly in the component.
    void ReplaceOwner(uint32_t newUid) { Replace(Slot::Owner, OwnerComponent{newUid}); }
    void RemoveOwner() { Remove(Slot::Owner); }

    bool isPlayer() const { return Has(Slot::Player); }
    void isPlayer(bool value) { Flag(Slot::Player, value); }

    const UidComponent& uid() const { return *static_cast<const UidComponent*>(Get(Slot::Uid)); }
    bool hasUid() const { return Has(Slot::Uid); }
    // Throws if another entity has this uid, and then leaves this one as it was.
    void AddUid(uint32_t newValue) { Add(Slot::Uid, UidComponent{newValue}); }
    void ReplaceUid(uint32_t newValue) { Replace(Slot::Uid, UidComponent{newValue}); }
    void RemoveUid() { Remove(Slot::Uid); }

    const ListenerComponent& healthListener() const {
        return *static_cast<const ListenerComponent*>(Get(Slot::HealthListener));
    }
    bool hasHealthListener() const { return Has(Slot::HealthListener); }
    // Keeps only the address, so the listener must stay alive until it is removed. The first
    // listener creates the component, later ones join its list.
    void AddHealthListener(IHealthListener& value) { AddListener(Slot::HealthListener, &value); }
    // Throws if the entity has no listeners at all, but accepts one that is not in the list. With
    // `removeComponentWhenEmpty` false, an empty list stays on the entity.
    void RemoveHealthListener(IHealthListener& value, bool removeComponentWhenEmpty = true) {
        RemoveListener(Slot::HealthListener, &value, removeComponentWhenEmpty);
    }
    void AddHealthRemovedListener(IHealthRemovedListener& value) { AddListener(Slot::HealthRemovedListener, &value); }
    void AddAnyNameListener(IAnyNameListener& value) { AddListener(Slot::AnyNameListener, &value); }
};

struct SampleMatcher : Matchers<SampleEntity> {
    static Matcher<SampleEntity> Destroyed() { return One(SampleComponentsLookup::Destroyed); }
    static Matcher<SampleEntity> Health() { return One(SampleComponentsLookup::Health); }
    static Matcher<SampleEntity> Name() { return One(SampleComponentsLookup::Name); }
    static Matcher<SampleEntity> Player() { return One(SampleComponentsLookup::Player); }
    static Matcher<SampleEntity> Uid() { return One(SampleComponentsLookup::Uid); }
};

// Adds the indices and the unique components to the general context. Uniqueness is checked by the
// methods here and not by the entities: `CreateEntity` followed by `AddName` can make a second
// name, after which `nameEntity` throws.
class SampleContext final : public Context<SampleEntity> {
    using Slot = SampleComponentsLookup;

public:
    // The base class is built first, so the indices can already use its slots. Each function tells
    // an index how to read the key, widened from 32 to 64 bits without change of value.
    SampleContext()
        : Context("Sample", Slot::componentTypes),
          uidIndex(*this, Slot::Uid,
                   [](const void* c) -> int64_t { return static_cast<const UidComponent*>(c)->Value; }),
          ownerIndex(*this, Slot::Owner,
                     [](const void* c) -> int64_t { return static_cast<const OwnerComponent*>(c)->Uid; }) {}

    PrimaryEntityIndex<SampleEntity> uidIndex;
    EntityIndex<SampleEntity> ownerIndex;

    // Unique components: Name as data, Player as a flag.
    SampleEntity* nameEntity() const { return Single(Slot::Name); }
    // Throws if an entity already has a name, before a new one is made.
    SampleEntity& SetName(std::string newValue) {
        SampleEntity& entity = NewHolder(Slot::Name);
        entity.AddName(std::move(newValue));
        return entity;
    }
    // Keeps the entity and its other components if there is one, and makes one otherwise.
    void ReplaceName(std::string newValue) {
        if (auto entity = nameEntity()) entity->ReplaceName(std::move(newValue));
        else SetName(std::move(newValue));
    }
    // Destroys the entity that has the name, not just the component. Throws if there is none.
    void RemoveName() { Holder(Slot::Name).Destroy(); }

    SampleEntity* playerEntity() const { return Single(Slot::Player); }
    bool isPlayer() const { return playerEntity(); }
    // Setting true twice keeps the first entity, as `UniqueFlag` acts only on a difference.
    void isPlayer(bool value) { UniqueFlag(Slot::Player, value); }
};

// Each row names the slot to watch, the slot with the listeners, whether adding or removing
// counts, the scope, and a function that turns the untyped pointers back into a typed call. The
// types in that function must fit the two slots of its row, as the compiler cannot check the
// casts.
constexpr EventType SampleEvents[] = {
    {SampleComponentsLookup::Health, SampleComponentsLookup::HealthListener, EGroupEvent::Added, EEventScope::Entity,
     [](void* listener, Entity& entity, const void* component) {
         auto& health = *static_cast<const HealthComponent*>(component);
         static_cast<IHealthListener*>(listener)->OnHealth(static_cast<SampleEntity&>(entity), health.Value);
     }},
    {SampleComponentsLookup::Health, SampleComponentsLookup::HealthRemovedListener, EGroupEvent::Removed,
     EEventScope::Entity,
     [](void* listener, Entity& entity, const void*) {
         // Takes no value, since the component is gone from the entity by then.
         static_cast<IHealthRemovedListener*>(listener)->OnHealthRemoved(static_cast<SampleEntity&>(entity));
     }},
    {SampleComponentsLookup::Name, SampleComponentsLookup::AnyNameListener, EGroupEvent::Added, EEventScope::Context,
     [](void* listener, Entity& entity, const void* component) {
         auto& name = *static_cast<const NameComponent*>(component);
         static_cast<IAnyNameListener*>(listener)->OnName(static_cast<SampleEntity&>(entity), name.Value);
     }},
};
