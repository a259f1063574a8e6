/*
 * Holds the wave mode's totals, which start at zero and compare by value.
 */
#pragma once

#include "engine/data/fields.h"

struct WaveModeStats {
    int wavesCompleted = 0, damageDealt = 0, zomsKilled = 0;

    bool operator==(const WaveModeStats&) const = default;
    FIELDS(WaveModeStats, wavesCompleted, damageDealt, zomsKilled)
};
