/*
 * A row of noise settings; patches match rows by Type.
 */
#pragma once

#include "engine/data/fields.h"
#include "persistence/tables/keys.h"

struct NoiseVo {
    ENoiseType Type{};
    float Radius = 0;
    float TimerLengthS = 0;

    FIELDS(NoiseVo, Type, Radius, TimerLengthS)
};
