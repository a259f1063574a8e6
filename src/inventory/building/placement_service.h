// Placing and moving what the player builds.
#pragma once

#include "engine/container/service.h"
#include "engine/math/math.h"
#include "inventory/building/constructions_map.h"
#include "persistence/tables/keys.h"

class GameEntity;

/// The translucent copy that shows where a thing would stand.
class IConstructionPreviewService {
public:
    virtual ~IConstructionPreviewService() = default;
    virtual bool IsValidPlacement() const = 0;
    /// Null while the player looks at no place for it.
    virtual GameEntity* ContainerEntity() const = 0;
    virtual ConstructionPlace Place() const = 0;
    virtual Quaternion Rotation() const = 0;
    /// Each frame. A kind that was not shown before starts from the given rotation.
    virtual void Show(EObjectType type, const Quaternion& objectRotation, std::optional<Uid> ignoreAttachedObjectUid) = 0;
    virtual void RotateLeft() = 0;
    virtual void RotateRight() = 0;
    virtual void Hide() = 0;
};

struct DoPlacementResponse {
    EObjectType ObjectType{};
    int PlaceX = 0, PlaceY = 0, PlaceZ = 0;
    bool Success = false;

    static DoPlacementResponse Fail() { return {}; }
    FIELDS(DoPlacementResponse, ObjectType, PlaceX, PlaceY, PlaceZ, Success)
};

class IPlacementService {
public:
    virtual ~IPlacementService() = default;
    /// `None` while no new thing is being placed.
    virtual EObjectType PlacementObject() const = 0;
    /// The one that is being moved.
    virtual std::optional<Uid> ChangePlaceObjectUid() const = 0;
    virtual bool CanPlace() const = 0;
    virtual void BeginPlacementItem(EObjectType objectType) = 0;
    /// Hides it until it stands in its new place.
    virtual void BeginPlacementItemById(Uid changePlaceObjectUid) = 0;
    virtual DoPlacementResponse DoPlacement() = 0;
    virtual void EndPlacement() = 0;
};
