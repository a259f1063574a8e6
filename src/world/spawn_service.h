#pragma once

/// Gives an entity its scene object. None if its pool is empty; throws if nothing says what it should look like.
template <class TEntity, class TObject>
class ISpawnService {
public:
    virtual ~ISpawnService() = default;
    virtual TObject* Spawn(TEntity& entity) = 0;
};
