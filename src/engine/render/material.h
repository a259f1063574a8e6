// A colour and glow that replace those of a model for a while.
#pragma once

#include "engine/data/math_fields.h"

struct Material {
    ::Color color;
    float alpha = 1;
    float glow = 0; // as in `Model`
    FIELDS(Material, color, alpha, glow)
};
