// The base of every entity class: numbered slots for components, and observers of their changes.
//
// The generated class of a context adds names for the slots, but no fields. Its header only declares the component
// classes, so that including it costs little. Code that needs them complete is in a source file:
//
//     class GameEntity final : public Entity {
//     public:
//         using Entity::Entity;
//
//         bool hasHealth() const { return Has(19); }
//         const HealthComponent& health() const { return *static_cast<const HealthComponent*>(Get(19)); }
//         void AddHealth(float newValue);                       // { Add(19, HealthComponent{newValue}); }
//         void ReplaceHealth(float newValue);                   // { Replace(19, HealthComponent{newValue}); }
//         void RemoveHealth() { Remove(19); }
//
//         bool isPlayer() const { return Has(186); }
//         void isPlayer(bool value) { Flag(186, value); }
//
//         void AddGameHealthListener(IGameHealthListener& value); // { AddListener(259, &value); }
//
// `ecs_sample.h` is a whole context in this form, with its matchers (matcher.h), unique components (context.h), indices
// (entity_index.h) and events (events.h).
#pragma once

#include "engine/streams/subscription.h"

#include <bit>
#include <cstdint>
#include <span>
#include <string>
#include <type_traits>
#include <typeinfo>
#include <utility>

class AContext;
class Object;
struct EventType;

/// Describes the components in one slot.
struct SlotType {
    std::string_view name;      // "Health"
    std::string_view className; // as written in errors
    const std::type_info* type = nullptr;
    uint32_t size = 0;                                    // 0 for a flag
    void (*end)(void* component) = nullptr;               // null if the destructor does nothing
    std::string (*text)(const void* component) = nullptr; // its text in logs; null: just its name

    /// `T` must be complete here. A flag is an empty class.
    template <class T>
    static constexpr SlotType Of(std::string_view name, std::string_view className,
                                 std::string (*text)(const void*) = nullptr) {
        static_assert(alignof(T) <= alignof(std::max_align_t));
        SlotType slot{name, className, &typeid(T)};
        slot.text = text;
        if constexpr (!std::is_empty_v<T>) slot.size = sizeof(T);
        if constexpr (!std::is_trivially_destructible_v<T>)
            slot.end = [](void* component) { static_cast<T*>(component)->~T(); };
        return slot;
    }
};

/// Writes to an attached component without calling its observers. `Silently(player.position()).Value = p;`
template <class T>
T& Silently(const T& component) {
    return const_cast<T&>(component);
}

/// One component was added (`before` is null), removed (`after` is null) or replaced. For a flag, use `before` and
/// `after` only to compare them with null.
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
    /// The component in a slot. Throws if there is none. It keeps its address until it is replaced or removed.
    const void* Get(int slot) const {
        const SlotWord& word = Word(slot);
        if (!(word.filled & Bit(slot))) [[unlikely]]
            ThrowEmpty(slot);
        return components_[word.before + std::popcount(word.filled & (Bit(slot) - 1))];
    }

    /// Removes every component and calls all observers. The empty entity can still be read while something holds it.
    /// Destroying it again does nothing.
    void Destroy();
    /// False once it has been destroyed. (The component Destroyed only says that it will be.)
    bool Exists() const { return creationIndex_ >= 0; }

    /// Call this to keep an entity beyond the current call, so that its object is not reused for another entity.
    void Retain() { holders_++; }
    void Release() {
        if (--holders_ == 0) Recycle();
    }

    /// Called at once for each change of a component, after groups and indices have been updated.
    Subscription OnChange(std::function<void(Entity&, const ComponentChange&)> observer);
    /// Called at once when the entity has been destroyed. It is empty by then.
    Subscription OnDestroy(std::function<void(Entity&)> observer);

    AContext& ItsContext() const { return *context_; }
    /// The number of the entity in its context, in order of creation, from 0.
    int CreationIndex() const { return creationIndex_; }
    /// A small number that belongs to the object, and stays the same when the object is reused for another entity.
    int ObjectId() const { return id_; }

protected:
    ~Entity() = default;

    /// Throws if the slot is filled.
    template <class T>
    void Add(int slot, T component) {
        new (Room(slot, false)) T(std::move(component));
        Attach(slot);
    }
    /// Always counts as a change. If the slot is empty, the component is added.
    template <class T>
    void Replace(int slot, T component) {
        new (Room(slot, true)) T(std::move(component));
        Attach(slot);
    }
    /// Throws if the slot is empty.
    void Remove(int slot);
    /// Does nothing if the flag already has this value.
    void Flag(int slot, bool value);

    /// Registers the listener for every event whose listener interface it has.
    Subscription Listen(std::span<const EventType> events, Object& listener);
    void AddListener(int slot, void* listener);
    void RemoveListener(int slot, void* listener, bool removeComponentWhenEmpty);

private:
    friend class AContext;
    struct Observing;
    struct Retiring;

    /// The state of 64 slots. These words are right behind the object in memory, as many as its context needs.
    struct SlotWord {
        uint64_t filled;
        uint64_t before; // number of filled slots in the words before this one
    };
    SlotWord* Words() { return reinterpret_cast<SlotWord*>(this + 1); }
    const SlotWord& Word(int slot) const { return reinterpret_cast<const SlotWord*>(this + 1)[slot >> 6]; }

    [[noreturn]] void Throw(const char* what, int slot, const char* why) const;
    [[noreturn]] void ThrowEmpty(int slot) const;
    /// Returns memory for a new component. The pool keeps this memory until `Attach`, so nothing leaks if the
    /// constructor throws.
    void* Room(int slot, bool mayBeFilled);
    /// Takes the component that was just made in `Room`.
    void Attach(int slot);
    void Fill(int slot, void* component);
    void Replaced(int slot, const void* before, const void* after);
    void Tell(int slot, const void* before, const void* after);
    void*& Place(int slot) {
        return components_[Word(slot).before + std::popcount(Word(slot).filled & (Bit(slot) - 1))];
    }
    static uint64_t Bit(int slot) { return uint64_t{1} << (slot & 63); }
    void Recycle();
    /// Called when the context itself ends. Calls no observers.
    void End();

    AContext* context_;
    void** components_ = nullptr; // of the filled slots, in order of slots
    Observing* observing_ = nullptr;
    int id_;
    int creationIndex_ = -1; // -1: destroyed
    int holders_ = 0;
    uint16_t count_ = 0, room_ = 0; // of `components_`
};

/// Keeps an entity's object from being reused, for as long as this `Held` exists.
template <class TEntity>
class Held {
public:
    Held() = default;
    explicit Held(TEntity& entity) : entity_(&entity) { entity.Retain(); }
    Held(Held&& other) noexcept : entity_(std::exchange(other.entity_, nullptr)) {}
    Held& operator=(Held other) noexcept {
        std::swap(entity_, other.entity_);
        return *this;
    }
    ~Held() {
        if (entity_) entity_->Release();
    }

    /// Null if it holds no entity.
    TEntity* Get() const { return entity_; }
    TEntity* operator->() const { return entity_; }
    TEntity& operator*() const { return *entity_; }
    explicit operator bool() const { return entity_; }

private:
    TEntity* entity_ = nullptr;
};

/// "Game #12 (Health, Player)"
std::string ToText(const Entity& entity);
