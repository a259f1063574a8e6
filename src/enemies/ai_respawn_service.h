// All enemies of the loaded location at once.
#pragma once

#include "engine/math/math.h"

class IAiRespawnService {
public:
    virtual ~IAiRespawnService() = default;
    /// Flags every enemy as destroyed.
    virtual void DestroyAll() = 0;
    /// Gives the loaded location its enemies anew.
    virtual void RespawnEnemies() = 0;
};
