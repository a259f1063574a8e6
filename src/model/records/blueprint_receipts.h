#pragma once

#include "engine/interface.h"
#include "model/records/items.h"

/// A recipe for crafting by hand, anywhere and at once.
struct BlueprintReceipt {
    int watchAdToCountEquivalent = 0;
    std::vector<ItemVo> income;
    ItemVo outcome;
    FIELDS(BlueprintReceipt, watchAdToCountEquivalent, income, outcome)
};

struct IBlueprintReceiptsBase : Interface {
    virtual const std::vector<BlueprintReceipt>& Receipts() const = 0;
};

struct IBlueprintReceiptService : Interface {
    virtual const BlueprintReceipt* GetReceiptNullable(EObjectType outcomeType) const = 0;
    /// Returns null and logs an error if there is no such recipe.
    virtual const BlueprintReceipt* GetReceipt(EObjectType outcomeType) const = 0;
    virtual std::vector<ItemVo> GetAllOutcomeItems() const = 0;
    virtual bool CanStationCraftItem(EObjectType objectType) const = 0;
};
