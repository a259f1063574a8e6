// Views that come and go are used again instead of being made and destroyed each time.
#pragma once

#include "engine/container/service.h"
#include "engine/math/math.h"
#include "model/records/keys.h"

class AModelView;
class FxView;
class ILinkable;
class InteractableView;
class ObjectView;
class Transform;

/// Things by their kind. `GetItem` throws for a kind without a pool.
class IItemRepository {
public:
    virtual ~IItemRepository() = default;
    virtual bool HasItem(EObjectType type) const = 0;
    virtual InteractableView& GetItem(EObjectType type) = 0;
};

class IAiRepository {
public:
    virtual ~IAiRepository() = default;
    virtual bool HasItem(EEnemyType type) const = 0;
    virtual ObjectView& GetItem(EEnemyType type) = 0;
};

class IFxRepository {
public:
    virtual ~IFxRepository() = default;
    virtual bool HasItem(FxType type) const = 0;
    /// The effect plays already.
    virtual FxView& GetItem(FxType type) = 0;
    /// An effect gives itself back when it has played.
    virtual void Despawn(FxView& view, FxType type) = 0;
    /// All that play: their place goes.
    virtual void EndAll() = 0;
};

class IPrefabPoolService {
public:
    virtual ~IPrefabPoolService() = default;
    /// Null if there is no pool of that template.
    virtual ILinkable* Spawn(std::string_view prefab, const Vector3& position, const Quaternion& rotation) = 0;
};

/// What an enemy looks like.
class IModelViewService {
public:
    virtual ~IModelViewService() = default;
    /// Null if there is no pool for that type.
    virtual AModelView* Spawn(EEnemyType enemyType) = 0;
};
