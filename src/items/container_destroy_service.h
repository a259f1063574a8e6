#pragma once

#include "engine/interface.h"

class GameEntity;

struct IContainerDestroyService : Interface {
    /// Destroys the container and everything in it.
    virtual void DestroyContainer(GameEntity& container) = 0;
};
