// Says which entities a group or a system works on.
#pragma once

#include <array>
#include <concepts>
#include <cstddef>
#include <cstdint>

/// The slots that a matcher names. Equal matchers share one object, which lives as long as the process.
struct MatcherSlots;
enum class EMatch { All, Any, None };
const MatcherSlots* OneSlot(int slot);
/// Adds matchers that name one component each.
const MatcherSlots* Combine(const MatcherSlots* start, EMatch match, std::initializer_list<const MatcherSlots*> more);

enum class EGroupEvent : uint8_t { Added = 1, Removed = 2, AddedOrRemoved = 3 };

struct TriggerPart {
    const MatcherSlots* slots;
    EGroupEvent event;
    const MatcherSlots* condition = nullptr; // must hold when the system runs
};

template <class TEntity>
class Matcher;

/// What a system reacts to. `A().Added() | B().Removed()` is both.
template <class TEntity>
struct Trigger {
    std::array<TriggerPart, 8> parts; // used ones come first; the others have no slots

    /// Components that the entity must all have when the system runs: `A().Removed().If(B())`.
    template <std::same_as<Matcher<TEntity>>... More>
    Trigger If(More... more) const {
        return Under(EMatch::All, {&more.Slots()...});
    }
    /// Components of which the entity must have none when the system runs.
    template <std::same_as<Matcher<TEntity>>... More>
    Trigger Unless(More... more) const {
        return Under(EMatch::None, {&more.Slots()...});
    }

    friend Trigger operator|(Trigger a, const Trigger& b) {
        size_t count = 0;
        while (count < a.parts.size() && a.parts[count].slots) count++;
        for (const TriggerPart& part : b.parts)
            if (part.slots) a.parts.at(count++) = part;
        return a;
    }

private:
    Trigger Under(EMatch match, std::initializer_list<const MatcherSlots*> more) const {
        Trigger stricter = *this;
        for (TriggerPart& part : stricter.parts)
            if (part.slots) part.condition = Combine(part.condition, match, more);
        return stricter;
    }
};

/// `GameMatcher::AllOf(GameMatcher::Health(), GameMatcher::Player()).NoneOf(GameMatcher::Destroyed())`
template <class TEntity>
class Matcher {
public:
    template <std::same_as<Matcher>... More>
    Matcher AllOf(More... more) const {
        return Matcher(Combine(slots_, EMatch::All, {more.slots_...}));
    }
    template <std::same_as<Matcher>... More>
    Matcher AnyOf(More... more) const {
        return Matcher(Combine(slots_, EMatch::Any, {more.slots_...}));
    }
    template <std::same_as<Matcher>... More>
    Matcher NoneOf(More... more) const {
        return Matcher(Combine(slots_, EMatch::None, {more.slots_...}));
    }

    /// When an entity joins the group, or a component that the matcher names is replaced on one of its entities.
    Trigger<TEntity> Added() const { return {{{{slots_, EGroupEvent::Added}}}}; }
    /// When an entity leaves the group, or a component that the matcher names is replaced on one of its entities.
    Trigger<TEntity> Removed() const { return {{{{slots_, EGroupEvent::Removed}}}}; }
    Trigger<TEntity> AddedOrRemoved() const { return {{{{slots_, EGroupEvent::AddedOrRemoved}}}}; }

    const MatcherSlots& Slots() const { return *slots_; }
    bool operator==(const Matcher&) const = default;

private:
    template <class>
    friend struct Matchers;
    explicit Matcher(const MatcherSlots* slots) : slots_(slots) {}
    const MatcherSlots* slots_;
};

/// The base of a context's matcher class, which adds a function for each component.
template <class TEntity>
struct Matchers {
    template <std::same_as<Matcher<TEntity>>... More>
    static Matcher<TEntity> AllOf(More... more) {
        return Matcher<TEntity>(nullptr).AllOf(more...);
    }
    template <std::same_as<Matcher<TEntity>>... More>
    static Matcher<TEntity> AnyOf(More... more) {
        return Matcher<TEntity>(nullptr).AnyOf(more...);
    }

protected:
    static Matcher<TEntity> One(int slot) { return Matcher<TEntity>(OneSlot(slot)); }
};
