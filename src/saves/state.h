// What a save keeps of one entity.
#pragma once

#include "model/encoding/layout.h"
#include "model/property_access.h"

/// The way between an entity and its state, component by component.
template <class... Copiers>
struct StateCopiers {
    /// Into an entity that has none of these components yet.
    static void SetState(auto& entity, const auto& state) { (..., Copiers::SetObjectValue(entity, state)); }
    /// Into a new state.
    static void GetState(const auto& entity, auto& state) { (..., Copiers::SetPropertyValue(entity, state)); }
};

/// FIELDS for the state of an entity. Each field has the name of the component that it holds the value of: a
/// `std::optional`, absent if the entity has no such component, or a `bool` for a flag. What is named here is saved.
#define STATE_FIELDS(Type, ...)                                                                                        \
    using Copiers = StateCopiers<STATE_EACH(__VA_ARGS__)>;                                                             \
    FIELDS(Type, __VA_ARGS__)

#define STATE_EACH(...) FIELDS_AGAIN1(STATE_STEP(__VA_ARGS__))
#define STATE_STEP(field, ...) STATE_COPIER(field) __VA_OPT__(, STATE_NEXT FIELDS_PARENS(__VA_ARGS__))
#define STATE_NEXT() STATE_STEP
#define STATE_COPIER(field) FIELDS_PICK(STATE_PROBE field, STATE_PLAIN, ~)(field)
#define STATE_PROBE(...) ~, STATE_MARKED
#define STATE_PLAIN(field) field##PropertyAccess
#define STATE_MARKED(field) STATE_FIRST field
#define STATE_FIRST(field, ...) field##PropertyAccess
