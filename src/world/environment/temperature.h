#pragma once

#include "engine/data/enums.h"

ENUM(ETimeOfDay, Night, Day)
ENUM(EWeatherStatusType, Heat, Cold)

/// How warm or cold it is, outside or to the player.
struct Temperature {
    int Multiplier = 0;
    EWeatherStatusType WeatherStatusType{};

    bool operator==(const Temperature&) const = default;
};
