// The saved state of one entity.
#pragma once

#include "model/encoding/layout.h"
#include "model/property_access.h"

/// Copies an entity to its state and back, component by component.
template <class... Copiers>
struct StateCopiers {
    /// The entity must not have any of these components yet.
    static void SetState(auto& entity, const auto& state) { (..., Copiers::SetObjectValue(entity, state)); }
    /// The state must be new.
    static void GetState(const auto& entity, auto& state) { (..., Copiers::SetPropertyValue(entity, state)); }
};

/// `FIELDS` for the state of an entity. Each field has the name of a component and is saved. It is a `std::optional`
/// with the component's value, absent if the entity has no such component, or a `bool` for a flag.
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
