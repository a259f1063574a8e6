#pragma once

#include "engine/data/fields.h"

struct BurningBuff {
    std::string buffName;
    float damage = 0; // each second
    int durationSec = 0;

    FIELDS(BurningBuff, buffName, damage, durationSec)
};
