// Finds recipes.
#pragma once

#include "crafting/crafting_settings.h"
#include "engine/container/service.h"
#include "model/records/blueprint_receipts.h"

struct IStationReceiptService : Interface {
    // Lowest required station level first. The list is empty if the station type has no recipes,
    // and nothing is logged then.
    virtual std::vector<const StationReceipt*> GetAllReceiptsSortedByLevel(EStationType stationType) const = 0;
    /// Logs an error and returns null if there is none.
    virtual const StationReceipt* GetReceiptNullable(EStationType stationType, EObjectType outcomeType) const = 0;
    // In the same order as GetAllReceiptsSortedByLevel, one entry per recipe, so an item made by
    // two recipes appears twice.
    virtual std::vector<ItemVo> GetAllOutcomeItemsSortedByLevel(EStationType stationType) const = 0;
};

class StationReceiptService final : public Implements<IStationReceiptService> {
public:
    std::vector<const StationReceipt*> GetAllReceiptsSortedByLevel(EStationType stationType) const override;
    const StationReceipt* GetReceiptNullable(EStationType stationType, EObjectType outcomeType) const override;
    std::vector<ItemVo> GetAllOutcomeItemsSortedByLevel(EStationType stationType) const override;

private:
    IStationReceiptsBase& receipts_ = Need();
};

class BlueprintReceiptService final : public Implements<IBlueprintReceiptService> {
public:
    const BlueprintReceipt* GetReceiptNullable(EObjectType outcomeType) const override;
    // Differs from GetReceiptNullable just in logging an error on a miss. Both return null then.
    const BlueprintReceipt* GetReceipt(EObjectType outcomeType) const override;
    std::vector<ItemVo> GetAllOutcomeItems() const override;
    // True if a blueprint recipe yields the item. It uses the lookup that does not log, because
    // "no" is an ordinary answer here.
    bool CanStationCraftItem(EObjectType objectType) const override { return GetReceiptNullable(objectType); }

private:
    IBlueprintReceiptsBase& receipts_ = Need();
};
