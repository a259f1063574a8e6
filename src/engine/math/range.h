#pragma once

#include "engine/data/fields.h"

struct IRandomProvider;

struct Range {
    float min = 0, max = 0;

    /// A random value between them.
    float Random(IRandomProvider& random) const;
    bool operator==(const Range&) const = default;
    FIELDS(Range, min, max)
};
