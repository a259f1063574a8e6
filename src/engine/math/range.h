/*
 * Holds two float bounds and draws a number between them from a provider.
 */
#pragma once

#include "engine/data/fields.h"

struct IRandomProvider;

struct Range {
    float min = 0, max = 0;

    float Random(IRandomProvider& random) const;
    bool operator==(const Range&) const = default;
    FIELDS(Range, min, max)
};
