// Removes or renews all enemies of the loaded location at once.
#pragma once

#include "engine/interface.h"
#include "engine/math/math.h"

struct IAiRespawnService : Interface {
    virtual void DestroyAll() = 0;
    /// Gives the loaded location a new set of enemies.
    virtual void RespawnEnemies() = 0;
};
