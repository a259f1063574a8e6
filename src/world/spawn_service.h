#pragma once

/// Gives an entity its scene object, or returns null if it gets none. Throws if nothing says what the entity looks
/// like.
template <class TEntity, class TObject>
class ISpawnService {
public:
    virtual ~ISpawnService() = default;
    virtual TObject* Spawn(TEntity& entity) = 0;
};
