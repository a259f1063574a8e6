#pragma once

#include "engine/interface.h"

/// Gives an entity its scene object, or returns null if it gets none. Throws if nothing says what the entity looks
/// like.
template <class TEntity, class TObject>
struct ISpawnService : Interface {
    virtual TObject* Spawn(TEntity& entity) = 0;
};
