// Pools, which reuse views instead of creating and destroying them each time.
#pragma once

#include "engine/container/service.h"
#include "engine/math/math.h"
#include "model/records/keys.h"

class AModelView;
class FxView;
struct ILinkable;
class InteractableView;
class ObjectView;
class Transform;

/// Views by object type. `GetItem` throws if the type has no pool.
struct IItemRepository : Interface {
    virtual bool HasItem(EObjectType type) const = 0;
    virtual InteractableView& GetItem(EObjectType type) = 0;
};

struct IAiRepository : Interface {
    virtual bool HasItem(EEnemyType type) const = 0;
    virtual ObjectView& GetItem(EEnemyType type) = 0;
};

struct IFxRepository : Interface {
    virtual bool HasItem(FxType type) const = 0;
    /// Returns an effect that is already playing.
    virtual FxView& GetItem(FxType type) = 0;
    /// Effects call this themselves when they have finished.
    virtual void Despawn(FxView& view, FxType type) = 0;
    /// Ends all effects that are playing, because their location is unloaded.
    virtual void EndAll() = 0;
};

struct IPrefabPoolService : Interface {
    /// Null if there is no pool of that template.
    virtual ILinkable* Spawn(std::string_view prefab, const Vector3& position, const Quaternion& rotation) = 0;
};

/// Hands out the bodies of enemies.
struct IModelViewService : Interface {
    /// Null if there is no pool for that type.
    virtual AModelView* Spawn(EEnemyType enemyType) = 0;
};
