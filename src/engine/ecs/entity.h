// What every entity class stands on: numbered slots for components, and who is told of a change.
//
// The entity class of a context adds names to the slots and no fields. A context with the components Health (data),
// Player (flag, at most one holder) and HealthListener looks like this; `ecs_sample.h` has all of it, as the tests use it:
//
//     struct HealthComponent;                                    // complete in the source file only
//
//     class GameEntity final : public Entity {
//     public:
//         using Entity::Entity;
//         bool hasHealth() const { return Has(0); }
//         const HealthComponent& health() const { return *static_cast<const HealthComponent*>(Get(0)); }
//         void AddHealth(float newValue);                        // Add(0, HealthComponent{newValue});
//         void ReplaceHealth(float newValue);                    // Replace(0, HealthComponent{newValue});
//         void RemoveHealth() { Remove(0); }
//
//         bool isPlayer() const { return Has(1); }
//         void isPlayer(bool value) { Flag(1, value); }
//
//         const ListenerComponent& healthListener() const { return *static_cast<const ListenerComponent*>(Get(2)); }
//         void AddHealthListener(IHealthListener& listener) { AddListener(2, &listener); }
//         void RemoveHealthListener(IHealthListener& listener, bool removeComponentWhenEmpty = true) { … }
//     };
//
//     struct GameMatcher : Matchers<GameEntity> {                // matcher.h
//         static Matcher<GameEntity> Health() { return Matcher<GameEntity>(0); }
//     };
//
//     class GameContext final : public Context<GameEntity> {     // context.h; indices: entity_index.h
//     public:
//         GameContext();                                         // : Context("Game", componentTypes)
//         GameEntity* playerEntity() const { return Single(1); }
//     };
//
// Event systems are rows of a table: events.h. Systems and their groups: system.h, reactive_system.h.
#pragma once

#include "engine/streams/subscription.h"

class AContext;
class Entity;

/// What a context knows of the components in one slot.
struct ComponentType {
    std::string_view name;      // "Health"
    std::string_view className; // as errors write it out
    const std::type_info* type = nullptr;
    uint32_t size = 0;          // 0 for a flag
    uint32_t alignment = 1;
    void (*end)(void* component) = nullptr; // null where nothing is to be done

    /// `T` is complete here. A flag is an empty class.
    template <class T>
    static constexpr ComponentType Of(std::string_view name, std::string_view className) {
        static_assert(alignof(T) <= alignof(std::max_align_t));
        ComponentType type{name, className, &typeid(T)};
        if constexpr (!std::is_empty_v<T>) {
            type.size = sizeof(T);
            type.alignment = alignof(T);
            if constexpr (!std::is_trivially_destructible_v<T>) type.end = [](void* component) { static_cast<T*>(component)->~T(); };
        }
        return type;
    }
};

/// Writes into an attached component: nobody is told, later readers see it. `Silently(player.position()).Value = p;`
template <class T>
T& Silently(const T& component) { return const_cast<T&>(component); }

/// One component was added (`before` is null), removed (`after` is null) or replaced. Of a flag both are meaningless
/// but for being null.
struct ComponentChange {
    int slot;
    const void* before;
    const void* after;
};

class Entity {
public:
    Entity(AContext& context, int id) : context_(&context), id_(id) {}
    Entity(const Entity&) = delete;
    Entity& operator=(const Entity&) = delete;

    bool Has(int slot) const { return Word(slot).filled >> (slot & 63) & 1; }
    /// The component in a slot; throws if there is none. It stays where it is until it is replaced or removed.
    const void* Get(int slot) const {
        const SlotWord& word = Word(slot);
        uint64_t bit = uint64_t{1} << (slot & 63);
        if (!(word.filled & bit)) [[unlikely]] ThrowEmpty(slot, "read");
        return components_[word.before + std::popcount(word.filled & (bit - 1))];
    }

    /// Removes every component and tells everybody. The empty entity can still be read while somebody holds it.
    /// Destroying it again does nothing.
    void Destroy();
    bool IsDestroyed() const { return creationIndex_ < 0; }

    /// Who keeps an entity beyond the present call holds it, so that the object is not used for another one.
    void Retain() { holders_++; }
    void Release() {
        if (--holders_ == 0) Recycle();
    }

    /// Called at once for each change of a component, after groups and indices know of it.
    Subscription OnChange(std::function<void(Entity&, const ComponentChange&)> observer);
    /// Called at once when the entity was destroyed; it is empty by then.
    Subscription OnDestroy(std::function<void(Entity&)> observer);

    AContext& Owner() const { return *context_; }
    /// Counts the entities of a context in order of creation, from 0.
    int CreationIndex() const { return creationIndex_; }
    /// Small, and the same for the whole life of the object, whichever entity it is.
    int Id() const { return id_; }

protected:
    ~Entity() = default;

    /// Throws if the slot is filled.
    template <class T>
    void Add(int slot, T component) {
        new (Room(slot, false)) T(std::move(component));
        Attach(slot);
    }
    /// Always counts as a change. Adds if the slot is empty.
    template <class T>
    void Replace(int slot, T component) {
        new (Room(slot, true)) T(std::move(component));
        Attach(slot);
    }
    /// Throws if the slot is empty.
    void Remove(int slot);
    /// Does nothing if the flag is already so.
    void Flag(int slot, bool value);

    void AddListener(int slot, void* listener);
    void RemoveListener(int slot, void* listener, bool removeComponentWhenEmpty);

private:
    friend class AContext;
    struct Observing;

    /// 64 slots. These stand right behind the object, as many as its context needs.
    struct SlotWord {
        uint64_t filled;
        uint64_t before; // how many slots before these are filled
    };
    SlotWord* Words() { return reinterpret_cast<SlotWord*>(this + 1); }
    const SlotWord& Word(int slot) const { return reinterpret_cast<const SlotWord*>(this + 1)[slot >> 6]; }

    [[noreturn]] void ThrowEmpty(int slot, const char* what) const;
    /// Memory for a new component. It is still in its pool, so that nothing is lost if the component cannot be made.
    void* Room(int slot, bool mayBeFilled);
    /// Takes the component that was just made in `Room`.
    void Attach(int slot);
    void*& Place(int slot);
    void Insert(int slot, void* component);
    void* Detach(int slot);
    void Recycle();

    AContext* context_;
    void** components_ = nullptr; // those of the filled slots, in order of slots
    Observing* observing_ = nullptr;
    int id_;
    int creationIndex_ = -1; // -1: destroyed
    int holders_ = 0;
    uint16_t count_ = 0, room_ = 0; // of `components_`
};

/// "Game #12 (Health, Player)"
std::string ToText(const Entity& entity);
