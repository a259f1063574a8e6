/*
 * Answers recipe lookups by searching the recipe tables from the start on each call, with no cache
 * or index. Station recipes are identified by station type and outcome, blueprint recipes by
 * outcome alone. The returned pointers refer to table rows, so callers must neither delete them
 * nor keep them longer than the table.
 */
#include "crafting/receipts.h"

#include "engine/container/named_services.h"
#include "engine/log/log.h"

std::vector<const StationReceipt*> StationReceiptService::GetAllReceiptsSortedByLevel(EStationType stationType) const {
    std::vector<const StationReceipt*> found;
    for (const StationReceipt& receipt : receipts_.Receipts())
        if (receipt.stationType == stationType) found.push_back(&receipt);
    // A stable sort, so recipes that need the same station level keep their table order. Levels 2,
    // 1, 2 come out as 1, then the two 2s as listed.
    std::ranges::stable_sort(found, {}, &StationReceipt::requiredStationLevel);
    return found;
}

// The first matching row wins, so a later row with the same station type and outcome is not
// reached.
const StationReceipt* StationReceiptService::GetReceiptNullable(EStationType stationType,
                                                                EObjectType outcomeType) const {
    for (const StationReceipt& receipt : receipts_.Receipts())
        if (receipt.stationType == stationType && receipt.outcome.Type == outcomeType) return &receipt;
    Log::Error("[StationReceiptService] No vo for {0}/{1}", stationType, outcomeType);
    return nullptr;
}

std::vector<ItemVo> StationReceiptService::GetAllOutcomeItemsSortedByLevel(EStationType stationType) const {
    std::vector<ItemVo> outcomes;
    for (const StationReceipt* receipt : GetAllReceiptsSortedByLevel(stationType)) outcomes.push_back(receipt->outcome);
    return outcomes;
}

const BlueprintReceipt* BlueprintReceiptService::GetReceiptNullable(EObjectType outcomeType) const {
    for (const BlueprintReceipt& receipt : receipts_.Receipts())
        if (receipt.outcome.Type == outcomeType) return &receipt;
    return nullptr;
}

// For callers that expect the recipe to exist: a miss is logged, but the result is still null and
// must be checked.
const BlueprintReceipt* BlueprintReceiptService::GetReceipt(EObjectType outcomeType) const {
    const BlueprintReceipt* receipt = GetReceiptNullable(outcomeType);
    if (!receipt) Log::Error("[BlueprintReceiptService] No receipt for outcomeType {0}", outcomeType);
    return receipt;
}

std::vector<ItemVo> BlueprintReceiptService::GetAllOutcomeItems() const {
    std::vector<ItemVo> outcomes;
    for (const BlueprintReceipt& receipt : receipts_.Receipts()) outcomes.push_back(receipt.outcome);
    return outcomes;
}

REGISTER_MATCH_SERVICE(BlueprintReceiptService)
REGISTER_MATCH_SERVICE(StationReceiptService)
