// Creates stacks of items.
#pragma once

#include "engine/container/service.h"
#include "model/records/keys.h"

class ContainerContext;
class ContainerItemContext;
class ContainerItemEntity;
class CraftStationContext;
struct IConsumableObjectsBase;
struct IImprovementBase;
struct IObjectsSettingBase;
struct IStationsSettingBase;
struct IWeaponAvailableModuleBase;
struct IWeaponBase;
struct IWeaponModuleBase;
struct ObjectSettingVo;

/// Whether the group consists of items, not of places or creatures.
bool CanBeCarried(ObjectGroupType group);

struct IContainerItemFactory : Interface {
    /// Creates an undamaged stack. The caller sets its count, slot and container. Throws if the type cannot be carried.
    virtual ContainerItemEntity& Create(EObjectType objectType) = 0;
    /// Sets everything that follows from the type, as saves do not contain it.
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

struct IContainerItemService : Interface {
    /// Searches the inventory and the backpack, then the finished items in stations. Null if there is none.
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
