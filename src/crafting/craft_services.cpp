/*
 * Carries out crafts at stations and by hand, delivers their products, shortens running crafts and
 * answers questions about station levels. A craft writes the product's type and full count into
 * the outcome slot at its start; at a station it then runs until a timestamp, while by hand it is
 * completed at once. Finished portions are not stored anywhere: they follow from the countdown,
 * the slot's count and the receipt, so these have to agree. Delivery only creates container
 * actions tagged with the slot's uid, and the slot keeps its count until they succeed.
 */
#include "crafting/craft_services.h"

#include "crafting/receipts.h"
#include "crafting/station_setup.h"
#include "engine/container/named_services.h"
#include "engine/log/log.h"
#include "engine/time/date_time.h"
#include "items/container_actions.h"
#include "items/container_service.h"
#include "items/containers.h"
#include "items/object_settings.h"
#include "items/transaction_service.h"
#include "model/container.h"
#include "model/container_action.h"
#include "model/container_item.h"
#include "model/craft_station.h"
#include "model/screen/equipment_windows.h"
#include "model/tables/tables.h"

// --- both types of crafting ---

bool ACraftService::PlayerHasItems(const std::vector<ItemVo>& items, int multiplier) const {
    // The product is computed in 64 bits, as 100000 pieces times 30000 portions would overflow an
    // int. An empty list counts as available.
    return std::ranges::all_of(items, [&](const ItemVo& item) {
        return containers_.GetCurrentPlayerCountByType(item.Type) >= int64_t{item.Count} * multiplier;
    });
}

// Checks nothing itself: callers first pass the same list and multiplier to PlayerHasItems. The
// frictionless crafts call neither.
void ACraftService::DoRemovePlayerItems(const std::vector<ItemVo>& items, int multiplier) {
    for (const ItemVo& item : items)
        containers_.RemoveItemFromPlayer(item.Type, item.Count * multiplier, ItemFromContainerSource::Craft);
}

// Sends the product to the player: one piece to a free equipment slot of its type, the rest to the
// inventory. With 3 pieces and a free slot, 1 is put on and 2 are stored. The outcome slot is only
// read, as its count drops when the pieces arrive.
void ACraftService::DoTakeItem(Uid itemUid) {
    const ContainerItemEntity* slot = containerItem_.GetEntityWithUid(itemUid);
    // The inventory is required, but equipment may be missing; then everything is stored.
    const ContainerEntity *inventory = container_.inventoryEntity(), *equipment = container_.equipmentEntity();
    if (!slot || !slot->hasObjectType() || !slot->hasCount() || !inventory) return;
    EObjectType type = slot->objectType();
    int count = slot->count();
    bool isByHand = slot->isBlueprintSlot(); // such a product must leave its slot, which is neither visible nor saved
    EEquipmentType equipmentType = objects_.GetObject(type).equipmentType;
    // A piece is put on only if nothing of that equipment type is worn, so a craft never replaces
    // what the player wears.
    if (equipmentType != EEquipmentType::None && equipment && equipment_.HasSlotOfType(equipmentType) &&
        !EcsEquipmentUtils::FindEquippedItem(container_, containerItem_, equipmentType)) {
        Move(itemUid, isByHand,
             {.ObjectType = type,
              .Count = 1,
              .ContainerUid = equipment->uid(),
              .MaxItemCountInSlot = 1,
              .SlotIndex = equipment_.GetItem(equipmentType).Index});
        count--;
    }
    // A single piece that is put on leaves nothing to store or select.
    if (count < 1) return;
    Uid to = inventory->uid();
    Move(itemUid, isByHand, {.ObjectType = type, .Count = count, .ContainerUid = to});
    containerAction_.CreateEntity().AddSelectItemInContainer(type, to);
}

// Creates one delivery. With goesOn, a failure leads to the next container: from the equipment to
// the inventory, and from there to the inbox. Without it, a failure leaves the pieces in their
// slot, which suits a station, where they can be taken later.
void ACraftService::Move(Uid itemUid, bool goesOn, AddItemToContainerData data) {
    data.Source = ItemToContainerSource::Craft;
    if (goesOn)
        data.FailAction = [=, this, type = data.ObjectType, count = data.Count, full = data.ContainerUid] {
            Uid inventory = container_.inventoryEntity()->uid();
            // If the inventory was the one that failed, the inbox is next, and that delivery gets
            // no fail action. This ends the chain.
            bool isLast = full == inventory;
            Move(itemUid, !isLast,
                 {.ObjectType = type,
                  .Count = count,
                  .ContainerUid = isLast ? container_.inboxEntity()->uid() : inventory});
        };
    // The tag ties the delivery to its slot. IsOnItsWay uses it to prevent a second delivery, and
    // CraftItemOverSystem to lower the right count.
    ContainerActionExtensions::CreateAddItemInContainer(containerAction_, std::move(data)).AddCraftItemOver(itemUid);
}

// --- at a station ---

bool StationCraftService::CraftSlotIsEmpty(Uid stationUid) const {
    const CraftStationEntity* station = craftStation_.GetEntityWithUid(stationUid);
    // Judges by the station's flags, not by the slot's contents. An unknown station counts as
    // empty, so callers must check separately that it exists.
    return !station || (!station->isCompleted() && !station->isInProcessing());
}

/// Returns 0, as for a new station, if the table no longer has the station's level.
static int FasterByPercent(const IStationLevelBonusBase& bonuses, const CraftStationEntity& station) {
    try {
        return bonuses.GetBonus(station.station().Type, station.level()).processingSpeedBuffPercent;
    } catch (const TableError&) {
        return 0;
    }
}

// Returns whole seconds for one portion, or 0 without a station or receipt.
int StationCraftService::GetTimeForSingleItem(Uid stationUid, EObjectType craftedItemType) const {
    const CraftStationEntity* station = craftStation_.GetEntityWithUid(stationUid);
    const StationReceipt* receipt =
        station ? receipts_.GetReceiptNullable(station->station().Type, craftedItemType) : nullptr;
    if (!receipt) return 0;
    // The bonus raises the speed and does not cut the time by that percentage: with 50 the factor
    // is 1.5, so 90 seconds become 60, not 45. Fractions are dropped, so 100 seconds become 66.
    float factor = (static_cast<float>(FasterByPercent(bonuses_, *station)) + 100) / 100;
    return static_cast<int>(static_cast<float>(receipt->processTimeS) / factor);
}

int StationCraftService::GetStationCraftingAmount(Uid stationUid) const {
    const CraftStationEntity* station = craftStation_.GetEntityWithUid(stationUid);
    const ContainerItemEntity* slot = slots_.GetStationSlot(stationUid);
    if (!station || !slot || !slot->hasObjectType() || !slot->hasCount()) return 0;
    const StationReceipt* receipt = receipts_.GetReceiptNullable(station->station().Type, slot->objectType());
    // Converts pieces to portions: 10 pieces at 2 per portion are 5. The test for a count above 0
    // prevents a division by zero.
    return receipt && receipt->outcome.Count > 0 ? slot->count() / receipt->outcome.Count : 0;
}

// Counts the portions not yet finished, including the one in work. Broken stations rely on it to
// split the slot's count into products and ingredients.
int StationCraftService::GetUnfinishedAmount(Uid stationUid) const {
    const CraftStationEntity* station = craftStation_.GetEntityWithUid(stationUid);
    const ContainerItemEntity* slot = slots_.GetStationSlot(stationUid);
    if (!station || !station->isInProcessing() || !slot || !slot->hasObjectType()) return 0;
    if (!station->hasCountdown()) return GetStationCraftingAmount(stationUid); // the work began in this frame
    int time = GetTimeForSingleItem(stationUid, slot->objectType());
    if (time < 1) return 0; // such a craft is finished at once
    // Rounds up, because a portion that has begun is still unfinished: 70 seconds left at 30 each
    // give 3. A countdown below 0 is treated as 0 and gives 0.
    return static_cast<int>(std::ceil(std::max(station->countdown().CurrentTimeS, 0.f) / static_cast<float>(time)));
}

// Sets the prices for skipping the time, for one portion and for all. It reads the product and its
// count from the slot, so the slot must be filled first.
void StationCraftService::InitSpeedUpCoins(CraftStationEntity& station) {
    Uid uid = station.uid();
    const ContainerItemEntity* slot = slots_.GetStationSlot(uid);
    if (!slot || !slot->hasObjectType()) return Log::Error("[StationCraftService] Can't init coins without slot item");
    const StationReceipt* receipt = receipts_.GetReceiptNullable(station.station().Type, slot->objectType());
    if (!receipt) return;
    station.ReplaceCoinsPerOne(receipt->skipTimePrice);
    // With 5 portions at 3 coins each, the total is 15.
    station.ReplaceCoins(GetStationCraftingAmount(uid) * receipt->skipTimePrice);
}

// All checks come before the ingredients are removed, as nothing here gives them back. A busy
// station or missing ingredients give Fail; a request that cannot be carried out at all gives
// Invalid.
CraftResponse StationCraftService::Craft(const CraftRequest& request) {
    CraftStationEntity* station = craftStation_.GetEntityWithUid(request.StationUid);
    // An upgrade also uses the station's clock.
    if (!station || station->isUpgrading() || request.SelectedCraftAmount < 1) return CraftResponse::Invalid();
    if (!CraftSlotIsEmpty(request.StationUid)) return CraftResponse::Fail();
    const StationReceipt* receipt = receipts_.GetReceiptNullable(station->station().Type, request.CraftItemType);
    // InternalCraft uses the slot without a test, so its existence has to be settled here.
    if (!receipt || !slots_.GetStationSlot(request.StationUid)) return CraftResponse::Invalid();
    if (!PlayerHasItems(receipt->income, request.SelectedCraftAmount)) return CraftResponse::Fail();
    DoRemovePlayerItems(receipt->income, request.SelectedCraftAmount);
    return InternalCraft(*station, *receipt, 0, request.SelectedCraftAmount);
}

// Starts a craft without asking for or removing ingredients. The price is only reported in the
// response; nothing is charged here.
CraftResponse StationCraftService::FrictionlessCraft(Uid stationUid, EObjectType craftedItemType,
                                                     CompleteActionSourceType sourceType, int price, int craftAmount) {
    CraftStationEntity* station = craftStation_.GetEntityWithUid(stationUid);
    if (!station || station->isUpgrading() || !CraftSlotIsEmpty(stationUid) || !slots_.GetStationSlot(stationUid))
        return CraftResponse::Fail();
    const StationReceipt* receipt = receipts_.GetReceiptNullable(station->station().Type, craftedItemType);
    if (!receipt) return CraftResponse::Invalid();
    CraftResponse response = InternalCraft(*station, *receipt, price, craftAmount);
    response.ActionSourceType = sourceType;
    return response;
}

// Starts the work for both ways of crafting at a station. The caller has made sure that the
// station is free and has a slot.
CraftResponse StationCraftService::InternalCraft(CraftStationEntity& station, const StationReceipt& receipt, int price,
                                                 int craftAmount) {
    Uid uid = station.uid();
    EObjectType type = receipt.outcome.Type;
    ContainerItemEntity& slot = *slots_.GetStationSlot(uid);
    slot.ReplaceObjectType(type);
    // The full count is written at once, although nothing is finished yet: 5 portions of 2 give
    // 10. Whoever needs the finished part has to subtract GetUnfinishedAmount.
    slot.ReplaceCount(craftAmount * receipt.outcome.Count);
    InitSpeedUpCoins(station);
    // The end is stored as UTC seconds: 5 portions of 60 seconds end 300 seconds from now. No
    // countdown is set here, which is why other methods handle a craft in processing without one.
    station.ReplaceTimestamp(dateTime_.UtcNow().ToUnixTimeSeconds() +
                             int64_t{craftAmount} * GetTimeForSingleItem(uid, type));
    station.isInProcessing(true);
    return CraftResponse::Made(slot.uid(), station.station().Type, type, receipt.outcome.Count, price);
}

// --- by hand ---

ContainerItemEntity* BlueprintCraftService::Slot() const {
    // Returns null until both the blueprint station and its outcome slot exist.
    const CraftStationEntity* station = craftStation_.blueprintEntity();
    return station && station->hasOutcomeSlot() ? containerItem_.GetEntityWithUid(station->outcomeSlot().SlotUid)
                                                : nullptr;
}

void BlueprintCraftService::TakeItem() {
    if (const ContainerItemEntity* slot = Slot()) DoTakeItem(slot->uid());
}

// Makes exactly one portion per request; the selected amount is not used.
CraftResponse BlueprintCraftService::Craft(const CraftRequest& request) {
    const BlueprintReceipt* receipt = receipts_.GetReceipt(request.CraftItemType);
    if (!receipt) return CraftResponse::Invalid();
    if (!PlayerHasItems(receipt->income, 1)) return CraftResponse::Fail();
    DoRemovePlayerItems(receipt->income, 1);
    return InternalCraft(request.CraftItemType, receipt->outcome.Count, 0);
}

// Like the craft above, but without looking at the ingredients. The price only goes into the
// response.
CraftResponse BlueprintCraftService::FrictionlessCraft(EObjectType craftItemType, CompleteActionSourceType sourceType,
                                                       int price) {
    const BlueprintReceipt* receipt = receipts_.GetReceipt(craftItemType);
    if (!receipt) return CraftResponse::Invalid();
    CraftResponse response = InternalCraft(craftItemType, receipt->outcome.Count, price);
    response.ActionSourceType = sourceType;
    return response;
}

// Overwrites whatever the slot holds, so an earlier product must have been delivered before.
// BlueprintCraftSystem sees to that with IsWaiting.
CraftResponse BlueprintCraftService::InternalCraft(EObjectType craftItemType, int count, int price) {
    ContainerItemEntity* slot = Slot();
    if (!slot) return CraftResponse::Invalid();
    slot->ReplaceObjectType(craftItemType);
    slot->ReplaceCount(count);
    // The entity exists here, because Slot found the slot through it. The craft takes no time, so
    // neither a timestamp nor isInProcessing is set.
    craftStation_.blueprintEntity()->isCompleted(true);
    return CraftResponse::Made(slot->uid(), EStationType::Blueprint, craftItemType, count, price);
}

// --- speeding up ---

SpeedUpCraftingItemResponse StationCraftSpeedUpService::Response(const CraftStationEntity& station, int coins,
                                                                 CompleteActionSourceType sourceType) const {
    // Needs a slot with a product in it, so it may only be called while a craft is running.
    const ContainerItemEntity& slot = *slots_.GetStationSlot(station.uid());
    // Only survival points have a price here: 12 coins at a rate of 5 make 60. Any other source
    // reports 0.
    int price = sourceType == CompleteActionSourceType::SurvivalPoints ? coins * prices_.SurvivalPointsPerCoins() : 0;
    return {station.station().Type, slot.objectType(), slot.count(), price, sourceType};
}

SpeedUpCraftingItemResponse StationCraftSpeedUpService::SpeedUpAllItems(Uid stationUid,
                                                                        CompleteActionSourceType sourceType) {
    CraftStationEntity& station = *craftStation_.GetEntityWithUid(stationUid);
    // Built first, while the station still has its coins; they are removed when the craft ends.
    auto response = Response(station, station.coins(), sourceType);
    // The craft ends when its countdown is removed, so there must be one.
    if (!station.hasCountdown()) station.AddCountdown(0);
    // The removal itself is the signal: CraftingSlotProcessOverSystem reacts to it and completes
    // the craft.
    station.RemoveCountdown();
    if (station.hasTimestamp()) station.RemoveTimestamp();
    return response;
}

// Shortens the running craft by the time of one portion and leaves the slot's count alone, since
// the full count is already there.
SpeedUpCraftingItemResponse StationCraftSpeedUpService::SpeedUpSingleItem(Uid stationUid,
                                                                          CompleteActionSourceType sourceType) {
    CraftStationEntity& station = *craftStation_.GetEntityWithUid(stationUid);
    auto response = Response(station, station.coinsPerOne(), sourceType);
    if (!station.hasTimestamp()) return response;
    int time = crafts_.GetTimeForSingleItem(stationUid, response.ItemType);
    if (!station.hasCountdown()) { // the work began in this frame
        station.ReplaceTimestamp(station.timestamp() - time);
    } else { // uses the time left, as the clock may have been corrected since the end was set
        // With 70 seconds left and 30 per portion, 40 remain, and the unfinished portions drop
        // from 3 to 2. The result may be below 0 when less than one portion's time was left.
        float left = station.countdown().CurrentTimeS - static_cast<float>(time);
        station.ReplaceCountdown(left);
        // Countdown and timestamp describe the same end, one as time left and one as a moment, so
        // they are changed together.
        station.ReplaceTimestamp(dateTime_.UtcNow().ToUnixTimeSeconds() + std::llround(left));
    }
    return response;
}

// --- upgrades ---

bool StationUpgradeService::HasNextUpgrade(Uid stationUid) const {
    const CraftStationEntity* station = craftStation_.GetEntityWithUid(stationUid);
    // Level and station are tested first, as either may be missing. A station at the maximum level
    // has no next upgrade.
    return station && station->hasLevel() && station->hasStation() &&
           station->level() < upgrades_.GetMaxLevel(station->station().Type);
}

// Searches all receipts for the one that makes this object at this type of station. If none is
// found, an error is logged and 0 returned.
int StationUpgradeService::GetRequiredLevel(Uid stationUid, EObjectType objectType) const {
    const CraftStationEntity* station = craftStation_.GetEntityWithUid(stationUid);
    EStationType type = station ? station->station().Type : EStationType::None;
    for (const StationReceipt& receipt : allReceipts_.Receipts())
        if (receipt.stationType == type && receipt.outcome.Type == objectType) return receipt.requiredStationLevel;
    Log::Error("[StationUpgradeService] Receipt wasn't found {0}/{1}", type, objectType);
    return 0;
}

bool StationUpgradeService::IsUnlocked(Uid stationUid, EObjectType objectType) const {
    const CraftStationEntity* station = craftStation_.GetEntityWithUid(stationUid);
    // The station is tested first, so a missing one gives false without the search and its error
    // message.
    return station && station->level() >= GetRequiredLevel(stationUid, objectType);
}

// Relies on the receipts being sorted by level: the first one above the station's level is the
// nearest. With required levels 1, 2 and 4 and a station at 2, it is the one for 4. The result is
// empty if nothing is left to unlock or the station does not exist.
std::optional<EObjectType> StationUpgradeService::GetNextUnlockedReceipt(Uid stationUid) const {
    if (const CraftStationEntity* station = craftStation_.GetEntityWithUid(stationUid))
        for (const StationReceipt* receipt : receipts_.GetAllReceiptsSortedByLevel(station->station().Type))
            if (receipt->requiredStationLevel > station->level()) return receipt->outcome.Type;
    return {};
}

REGISTER_MATCH_SERVICE(BlueprintCraftService)
REGISTER_MATCH_SERVICE(StationCraftService)
REGISTER_MATCH_SERVICE(StationCraftSpeedUpService)
REGISTER_MATCH_SERVICE(StationUpgradeService)
