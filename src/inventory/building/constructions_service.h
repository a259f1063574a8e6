// What the player builds stands on the grids of construction containers.
#pragma once

#include "engine/container/service.h"
#include "engine/math/math.h"
#include "inventory/building/constructions_map.h"
#include "persistence/tables/keys.h"

class GameEntity;

struct FindContainerResult {
    GameEntity* ContainerEntity = nullptr;
    ConstructionPlace LocalPlace;
};

class IConstructionsService {
public:
    virtual ~IConstructionsService() = default;
    /// The one in which the player is; null if there is none.
    virtual GameEntity* GetClosestContainer() const = 0;
    virtual bool IsFloor(const GameEntity& entity) const = 0;
    /// `result` says whose cell it would take. Of a construction that is being moved its own cell counts as free.
    virtual bool CanBuild(GameEntity& containerEntity, EObjectType objectType, const ConstructionPlace& place, int rotationPlace,
                          FindContainerResult& result, std::optional<Uid> selfObjectUid) const = 0;
    /// Not while it carries something.
    virtual bool CanMove(GameEntity& containerEntity, EObjectType objectType, const ConstructionPlace& place, const Quaternion& rotation) const = 0;
    /// Takes it off the grid; what stood on nothing else falls.
    virtual void ConstructionDestroyed(GameEntity& constructionEntity) = 0;
};

/// Finds the cell of another container that a cell beyond the border of this one means.
class IAttachedContainerService {
public:
    virtual ~IAttachedContainerService() = default;
    virtual std::optional<FindContainerResult> Find(const GameEntity& fromContainerEntity, const ConstructionPlace& placePosition) = 0;
};

class IFurnitureFactory {
public:
    virtual ~IFurnitureFactory() = default;
    /// Throws for a kind that cannot be built.
    virtual GameEntity& Create(GameEntity& containerEntity, EObjectType objectType, const ConstructionPlace& place, const Quaternion& rotation) = 0;
};
