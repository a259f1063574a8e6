/*
 * Tests entities against a matcher and keeps each distinct set of slots once, so that matchers can
 * be compared by pointer. `Combine` works on a copy of its start and leaves shared objects
 * unchanged.
 */
#include "engine/ecs/context_state.h"

bool MatcherSlots::Match(const Entity& entity) const {
    auto has = [&](int slot) { return entity.Has(slot); };
    return std::ranges::all_of(all, has) && (any.empty() || std::ranges::any_of(any, has)) &&
           std::ranges::none_of(none, has);
}

const MatcherSlots* OneSlot(int slot) {
    // A deque, because its elements stay in place when more are added at the end. Pointers that
    // were returned earlier remain valid.
    static std::deque<MatcherSlots> known;
    while (known.size() <= static_cast<size_t>(slot)) known.push_back({{static_cast<int>(known.size())}, {}, {}});
    return &known[slot];
}

const MatcherSlots* Combine(const MatcherSlots* start, EMatch match, std::initializer_list<const MatcherSlots*> more) {
    static std::set<MatcherSlots> known;
    MatcherSlots slots = start ? *start : MatcherSlots{};
    std::vector<int>& named = match == EMatch::All ? slots.all : match == EMatch::Any ? slots.any : slots.none;
    for (const MatcherSlots* one : more) {
        if (one->Single() < 0) throw std::logic_error("A matcher is combined from matchers of one component each");
        named.push_back(one->Single());
    }
    // Sorted and without duplicates, so that naming B, A, A finds the same entry as naming A, B.
    std::ranges::sort(named);
    named.erase(std::unique(named.begin(), named.end()), named.end());
    return slots.Single() < 0 ? &*known.insert(std::move(slots)).first : OneSlot(slots.Single());
}
