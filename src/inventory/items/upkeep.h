// Repairing things and making them better, for resources or for what these are worth in coins.
#pragma once

#include "engine/container/service.h"
#include "inventory/items/upkeep_settings.h"
#include "model/uid.h"
#include "persistence/tables/weapon_vo.h"

class ContainerItemEntity;

class IRepairService {
public:
    virtual ~IRepairService() = default;
    virtual bool HasRepairSettings(EObjectType objectType) const = 0;
    // An error for a kind that cannot be repaired.
    virtual int GetPriceToRepair(EObjectType objectType) const = 0;
    virtual const std::vector<ItemVo>& GetItemsToRepair(EObjectType objectType) const = 0;
    virtual bool HasAllItemsToRepair(EObjectType objectType) const = 0;
    /// Nothing happens while items are missing.
    virtual void RepairByResources(Uid itemUid) = 0;
    /// Offers to buy coins if there are too few.
    virtual void RepairByCoins(Uid itemUid) = 0;
};

/// `quality` is how many stars the thing has; asking for the next one beyond the last is an error.
class IImprovementService {
public:
    virtual ~IImprovementService() = default;
    /// An error for a kind that cannot be improved.
    virtual const ImprovementSettings& GetImprovementSettings(EObjectType objectType) const = 0;
    virtual bool HasImprovementSettings(EObjectType objectType) const = 0;
    virtual bool HasAllItemsToImprovement(EObjectType objectType, int quality) const = 0;
    virtual const std::vector<ItemVo>& GetItemsToImprovement(EObjectType objectType, int quality) const = 0;
    virtual int GetPriceToImprovement(EObjectType objectType, int quality) const = 0;
    virtual void ResourceImprovement(Uid itemUid) = 0;
    virtual void CoinsImprovement(Uid itemUid) = 0;
    virtual bool HasMaxQuality(Uid itemEntityUid) const = 0;
    virtual int GetMaxItemQuality(EObjectType objectType) const = 0;
};

/// What the stars of a weapon are good for.
class IImprovementBonusService {
public:
    virtual ~IImprovementBonusService() = default;
    virtual void ApplyBonusByQuality(ContainerItemEntity& entity) = 0;
    virtual void ApplyBonus(ContainerItemEntity& entity, const WeaponVo& weaponVo, const ImprovementSettings::ImprovementVo& improvement) = 0;
    virtual WeaponVo ApplyBonusToWeapon(WeaponVo weaponVo, const ImprovementSettings::ImprovementVo& improvement) const = 0;
};
