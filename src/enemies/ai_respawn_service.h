// Removes or renews all enemies of the loaded location at once.
#pragma once

#include "engine/interface.h"
#include "engine/math/math.h"

struct IAiRespawnService : Interface {
    virtual void DestroyAll() = 0;
    virtual void RespawnEnemies() = 0;
};
