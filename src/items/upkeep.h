// Repairs and improves things, for resources or for their value in coins.
#pragma once

#include "engine/container/service.h"
#include "items/upkeep_settings.h"
#include "model/records/purchase_types.h"
#include "model/records/weapon_vo.h"
#include "model/uid.h"

class AttributeActionContext;
class AttributeContext;
class ContainerActionContext;
class ContainerItemContext;
class ContainerItemEntity;
struct IContainerService;
struct ITransactionService;
class SignalBus;
class SignalContext;

struct IRepairService : Interface {
    virtual bool HasRepairSettings(EObjectType objectType) const = 0;
    // These three throw if the type cannot be repaired.
    virtual int GetPriceToRepair(EObjectType objectType) const = 0;
    virtual const std::vector<ItemVo>& GetItemsToRepair(EObjectType objectType) const = 0;
    virtual bool HasAllItemsToRepair(EObjectType objectType) const = 0;
    /// Does nothing while items are missing.
    virtual void RepairByResources(Uid itemUid) = 0;
    /// Offers to buy coins if there are too few.
    virtual void RepairByCoins(Uid itemUid) = 0;
};

/// `quality` is the number of stars that the item has. The functions throw if there is no further star.
struct IImprovementService : Interface {
    /// Throws if the type cannot be improved.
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

/// Applies the bonuses that stars give to weapons.
struct IImprovementBonusService : Interface {
    virtual void ApplyBonusByQuality(ContainerItemEntity& entity) = 0;
    virtual void ApplyBonus(ContainerItemEntity& entity, const WeaponVo& weaponVo,
                            const ImprovementSettings::ImprovementVo& improvement) = 0;
    virtual WeaponVo ApplyBonusToWeapon(WeaponVo weaponVo,
                                        const ImprovementSettings::ImprovementVo& improvement) const = 0;
};

/// The base class of both services. Finds the item, and takes resources or coins.
class AUpkeepService {
protected:
    /// Returns null if the item no longer exists, or if it has no type.
    ContainerItemEntity* Find(Uid itemUid) const;
    bool HasAll(const std::vector<ItemVo>& items) const;
    /// `complete` runs at once, or after the player has bought enough coins, but only if the thing still exists.
    void PayCoins(const ContainerItemEntity& item, int price, std::string name, EIapSourceType source,
                  std::function<void()> complete);

    AttributeContext& attribute_ = Need();
    AttributeActionContext& attributeAction_ = Need();
    ContainerActionContext& containerAction_ = Need();
    ContainerItemContext& containerItem_ = Need();
    SignalContext& signal_ = Need();
    SignalBus& bus_ = Need();
    IContainerService& containers_ = Need();
    ITransactionService& transactions_ = Need();
};

class RepairService final : public AUpkeepService, public Implements<IRepairService> {
public:
    bool HasRepairSettings(EObjectType objectType) const override;
    int GetPriceToRepair(EObjectType objectType) const override;
    const std::vector<ItemVo>& GetItemsToRepair(EObjectType objectType) const override;
    bool HasAllItemsToRepair(EObjectType objectType) const override;
    void RepairByResources(Uid itemUid) override;
    void RepairByCoins(Uid itemUid) override;

private:
    void Repair(Uid itemUid);
    IRepairBase& repairs_ = Need();
};

class ImprovementService final : public AUpkeepService, public Implements<IImprovementService> {
public:
    const ImprovementSettings& GetImprovementSettings(EObjectType objectType) const override;
    bool HasImprovementSettings(EObjectType objectType) const override;
    bool HasAllItemsToImprovement(EObjectType objectType, int quality) const override;
    const std::vector<ItemVo>& GetItemsToImprovement(EObjectType objectType, int quality) const override;
    int GetPriceToImprovement(EObjectType objectType, int quality) const override;
    void ResourceImprovement(Uid itemUid) override;
    void CoinsImprovement(Uid itemUid) override;
    bool HasMaxQuality(Uid itemEntityUid) const override;
    int GetMaxItemQuality(EObjectType objectType) const override;

private:
    void Improve(Uid itemUid);
    IImprovementBase& improvements_ = Need();
};

class ImprovementBonusService final : public Implements<IImprovementBonusService> {
public:
    void ApplyBonusByQuality(ContainerItemEntity& entity) override;
    void ApplyBonus(ContainerItemEntity& entity, const WeaponVo& weaponVo,
                    const ImprovementSettings::ImprovementVo& improvement) override;
    WeaponVo ApplyBonusToWeapon(WeaponVo weaponVo,
                                const ImprovementSettings::ImprovementVo& improvement) const override;

private:
    IImprovementService& improvements_ = Need();
};
