/*
 * A plain record whose three members are all listed in `FIELDS`.
 */
#pragma once

#include "engine/data/fields.h"

struct BurningBuff {
    std::string buffName;
    float damage = 0; // per second
    int durationSec = 0;

    FIELDS(BurningBuff, buffName, damage, durationSec)
};
