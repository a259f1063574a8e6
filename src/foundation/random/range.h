/*
 * Pairs two bounds, 0 by default, which compare by exact value.
 */
#pragma once

#include "engine/data/fields.h"

struct Range {
    float min = 0, max = 0;

    bool operator==(const Range&) const = default;
    FIELDS(Range, min, max)
};
