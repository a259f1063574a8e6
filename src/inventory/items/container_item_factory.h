// New stacks of items.
#pragma once

#include "engine/container/service.h"
#include "persistence/tables/keys.h"

class ContainerItemEntity;
struct ObjectSettingVo;

class IContainerItemFactory {
public:
    virtual ~IContainerItemFactory() = default;
    /// Undamaged. Count, slot and container are the caller's to set. Throws for a kind that cannot be carried.
    virtual ContainerItemEntity& Create(EObjectType objectType) = 0;
    /// What follows from the kind: saves do not hold it.
    virtual void InitializeEntity(ContainerItemEntity& entity, const ObjectSettingVo& settings) = 0;
};

class IContainerItemService {
public:
    virtual ~IContainerItemService() = default;
    /// In the inventory, else in the stations; null if there is none.
    virtual ContainerItemEntity* GetFirstItemFromInventoryOrChests(EObjectType objectType) = 0;
};
