// Containers that lie about in locations, and what is found in them.
#pragma once

#include "engine/container/service.h"
#include "engine/math/math.h"
#include "engine/scene/ref.h"
#include "inventory/items/drop_container_settings.h"
#include "model/uid.h"

class FurnitureDropContainerView;
class GameEntity;
class InteractableView;

struct ItemData {
    ::Uid Uid;
    EObjectType ObjectType{};
    int Count = 0;
    ::Uid ContainerUid;
    int Capacity = 0, Index = 0;
    ::Uid OwnerUid;
};
struct DropContainerContent {
    std::vector<ItemData> Items;
};

/// Draws what a container holds.
class IDropContainerService {
public:
    virtual ~IDropContainerService() = default;
    /// A draw for each unit of the row's capacity; some of them give nothing.
    virtual DropContainerContent GenerateItems(Uid dropContainerUid, const ADropContainerVo& containerVo) = 0;
    /// Everything that the row names, once.
    virtual DropContainerContent CreateItems(Uid dropContainerUid, const ADropContainerVo& containerVo) = 0;
    virtual DropContainerContent GenerateItemsForInner(Uid dropContainerUid, const ComplexDropContainerVo& containerVo) = 0;
};

class IDropContainerFactory {
public:
    virtual ~IDropContainerFactory() = default;
    /// With what the tables say of that kind and ID.
    virtual GameEntity& CreateFromView(EDropContainerType containerType, EContainerID containerID, InteractableView& view) = 0;
    virtual GameEntity& CreateEmptyFromView(EDropContainerType containerType, EContainerID containerID, InteractableView& view) = 0;
    // These get a view of their own.
    virtual GameEntity& CreateSimple(const Vector3& position, const Quaternion& rotation, const SimpleDropContainerVo& containerVo) = 0;
    virtual GameEntity& CreateSimpleWithAllResources(const Vector3& position, const Quaternion& rotation, const SimpleDropContainerVo& containerVo) = 0;
    virtual GameEntity& CreateSimpleFromView(InteractableView& view, const SimpleDropContainerVo& containerVo) = 0;
    virtual GameEntity& CreateSimpleFromViewWithAllResources(InteractableView& view, const SimpleDropContainerVo& containerVo) = 0;
};

struct ContainerViewWithId {
    Ref<FurnitureDropContainerView> View;
    EContainerID ContainerID = EContainerID::None;
    EDropContainerType ContainerType{};
};
struct HouseContainerPlaces {
    std::vector<ContainerViewWithId> FilledContainers, EmptyContainers;
};

/// Which pieces of a house's furniture hold something.
class IHouseContainerPlacesCalculator {
public:
    virtual ~IHouseContainerPlacesCalculator() = default;
    virtual HouseContainerPlaces Calculate(const std::vector<Ref<FurnitureDropContainerView>>& containerViews, EContainerID mainContainerId,
                                           EDropContainerType mainContainerType) = 0;
};

class IContainerIdService {
public:
    virtual ~IContainerIdService() = default;
    /// Of locked and complex containers; none of simple ones.
    virtual const std::vector<EContainerID>& GetAvailableIds(EDropContainerType containerType) const = 0;
};
