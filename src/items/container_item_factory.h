// New stacks of items.
#pragma once

#include "engine/container/service.h"
#include "model/records/keys.h"

class ContainerContext;
class ContainerItemContext;
class ContainerItemEntity;
class CraftStationContext;
class IConsumableObjectsBase;
class IImprovementBase;
class IObjectsSettingBase;
class IStationsSettingBase;
class IWeaponAvailableModuleBase;
class IWeaponBase;
class IWeaponModuleBase;
struct ObjectSettingVo;

/// Things, not places or creatures.
bool CanBeCarried(ObjectGroupType group);

class IContainerItemFactory {
public:
    virtual ~IContainerItemFactory() = default;
    /// Undamaged. Count, slot and container are the caller's to set. Throws for a kind that cannot be carried.
    virtual ContainerItemEntity& Create(EObjectType objectType) = 0;
    /// What follows from the kind: saves do not hold it.
    virtual void InitializeEntity(ContainerItemEntity& entity, const ObjectSettingVo& settings) = 0;
};

class ContainerItemFactory final : public Implements<IContainerItemFactory> {
public:
    ContainerItemEntity& Create(EObjectType objectType) override;
    void InitializeEntity(ContainerItemEntity& entity, const ObjectSettingVo& settings) override;

private:
    void InitializeByGroup(ContainerItemEntity& entity, const ObjectSettingVo& settings);

    ContainerContext& container_ = Need();
    ContainerItemContext& containerItem_ = Need();
    IObjectsSettingBase& objects_ = Need();
    IConsumableObjectsBase& consumables_ = Need();
    IStationsSettingBase& stations_ = Need();
    IWeaponBase& weapons_ = Need();
    IWeaponAvailableModuleBase& availableModules_ = Need();
    IWeaponModuleBase& modules_ = Need();
    IImprovementBase& improvements_ = Need();
};

class IContainerItemService {
public:
    virtual ~IContainerItemService() = default;
    /// In the inventory or the backpack, else of what lies finished in a station; null if there is none.
    virtual ContainerItemEntity* GetFirstItemFromInventoryOrChests(EObjectType objectType) = 0;
};

class ContainerItemService final : public Implements<IContainerItemService> {
public:
    ContainerItemEntity* GetFirstItemFromInventoryOrChests(EObjectType objectType) override;

private:
    ContainerContext& container_ = Need();
    ContainerItemContext& containerItem_ = Need();
    CraftStationContext& craftStation_ = Need();
};
