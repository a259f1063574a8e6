#pragma once

#include "engine/interface.h"

/// Creates the scene object of an entity. Returns null if the entity gets none, and throws if its look is unknown.
template <class TEntity, class TObject>
struct ISpawnService : Interface {
    virtual TObject* Spawn(TEntity& entity) = 0;
};
