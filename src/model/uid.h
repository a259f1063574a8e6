// The identity of an entity.
#pragma once

#include "engine/data/fields.h"

/// Identifies an entity across frames, contexts and saves. Never reused.
struct Uid {
    uint32_t value = 0;

    static constexpr Uid Empty() { return {}; }
    /// Reads the format of `ToText`. Throws for anything else.
    static Uid Parse(std::string_view text);

    auto operator<=>(const Uid&) const = default;
    FIELDS(Uid, value)
};

/// "Uid #42"
std::string ToText(Uid uid);

template <>
struct std::hash<Uid> {
    size_t operator()(Uid uid) const { return uid.value; }
};
