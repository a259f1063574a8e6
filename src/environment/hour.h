#pragma once

#include "model/environment.h"

/// Moves the clock to that hour. It can only go forward.
inline void SetHour(EnvironmentEntity& world, float hour) {
    constexpr int Hour = 3600, Day = 24 * Hour;
    int now = world.timeTotalSeconds(), wanted = static_cast<int>(hour * Hour) % Day;
    world.ReplaceTimeTotalSeconds(now + ((wanted - now) % Day + Day) % Day);
}
