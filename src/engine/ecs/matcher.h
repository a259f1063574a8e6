// Which entities a group or a system is about.
#pragma once

class Entity;

/// The slots that a matcher names. Equal ones are one object, which lives as long as the process.
struct MatcherSlots {
    std::vector<int> all, any, none;

    auto operator<=>(const MatcherSlots&) const = default;
    bool Match(const Entity& entity) const;

    static const MatcherSlots* One(int slot);
    static const MatcherSlots* Empty();
    /// Adds matchers of one component each to one of the three lists.
    const MatcherSlots* With(std::vector<int> MatcherSlots::*list, std::initializer_list<const MatcherSlots*> more) const;
};

enum class EGroupEvent : uint8_t { Added = 1, Removed = 2, AddedOrRemoved = 3 };

struct TriggerPart {
    const MatcherSlots* slots;
    EGroupEvent event;
};

/// What a system reacts to. `A().Added() | B().Removed()` is both.
template <class TEntity>
struct Trigger {
    std::vector<TriggerPart> parts;

    friend Trigger operator|(Trigger a, const Trigger& b) {
        a.parts.insert(a.parts.end(), b.parts.begin(), b.parts.end());
        return a;
    }
};

/// `GameMatcher::AllOf(GameMatcher::Health(), GameMatcher::Player()).NoneOf(GameMatcher::Destroyed())`
template <class TEntity>
class Matcher {
public:
    template <std::same_as<Matcher>... More>
    Matcher AllOf(More... more) const { return Matcher(slots_->With(&MatcherSlots::all, {more.slots_...})); }
    template <std::same_as<Matcher>... More>
    Matcher AnyOf(More... more) const { return Matcher(slots_->With(&MatcherSlots::any, {more.slots_...})); }
    template <std::same_as<Matcher>... More>
    Matcher NoneOf(More... more) const { return Matcher(slots_->With(&MatcherSlots::none, {more.slots_...})); }

    /// An entity joins the group, or one in it has a component replaced that the matcher names.
    Trigger<TEntity> Added() const { return {{{slots_, EGroupEvent::Added}}}; }
    /// An entity leaves the group, or one in it has a component replaced that the matcher names.
    Trigger<TEntity> Removed() const { return {{{slots_, EGroupEvent::Removed}}}; }
    Trigger<TEntity> AddedOrRemoved() const { return {{{slots_, EGroupEvent::AddedOrRemoved}}}; }

    const MatcherSlots& Slots() const { return *slots_; }
    bool operator==(const Matcher&) const = default;

private:
    template <class>
    friend struct Matchers;
    explicit Matcher(const MatcherSlots* slots) : slots_(slots) {}
    const MatcherSlots* slots_;
};

/// Base of a context's matcher class, whose own functions give the matcher of each component.
template <class TEntity>
struct Matchers {
    template <class... More>
    static Matcher<TEntity> AllOf(Matcher<TEntity> first, More... more) { return Start().AllOf(first, more...); }
    template <class... More>
    static Matcher<TEntity> AnyOf(Matcher<TEntity> first, More... more) { return Start().AnyOf(first, more...); }

protected:
    static Matcher<TEntity> One(int slot) { return Matcher<TEntity>(MatcherSlots::One(slot)); }

private:
    static Matcher<TEntity> Start() { return Matcher<TEntity>(MatcherSlots::Empty()); }
};
