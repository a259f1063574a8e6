/*
 * Restores worn items and raises their quality star by star, either for a list of resources or for
 * coins worth as much. Both services follow one path: find the item by uid, read its cost from the
 * settings, take the payment, then ask for the change and fire a signal. The resource path ends
 * quietly when resources are lacking, while the coin path may pause for a purchase and go on in a
 * callback. A third service turns the stars that an item has into changes of its weapon and
 * maximum durability.
 */
#include "items/upkeep.h"

#include "engine/container/named_services.h"
#include "engine/data/text.h"
#include "engine/log/log.h"
#include "engine/signals/signal_bus.h"
#include "items/container_actions.h"
#include "items/container_service.h"
#include "items/transaction_service.h"
#include "model/attribute.h"
#include "model/attribute_action.h"
#include "model/components/reward_vo.h"
#include "model/components/virtual_balance_source.h"
#include "model/components/weapon_vo.h"
#include "model/container_item.h"
#include "model/records/object_type.h"
#include "model/signal.h"
#include "model/signals/items.h"
#include "model/tables/rows.h"

ContainerItemEntity* AUpkeepService::Find(Uid itemUid) const {
    ContainerItemEntity* item = containerItem_.GetEntityWithUid(itemUid);
    // An item of type `None` counts as not found, so callers can read `objectType()` of the result
    // without a further check.
    return item && item->hasObjectType() && item->objectType() != EObjectType::None ? item : nullptr;
}

// An empty list gives true. Having exactly the needed count is enough: 3 of 3 passes, 2 of 3 does
// not.
bool AUpkeepService::HasAll(const std::vector<ItemVo>& items) const {
    return std::ranges::all_of(
        items, [&](const ItemVo& item) { return containers_.GetCurrentPlayerCountByType(item.Type) >= item.Count; });
}

void AUpkeepService::PayCoins(const ContainerItemEntity& item, int price, std::string name, EIapSourceType source,
                              std::function<void()> complete) {
    // Only the uid and the type are kept from `item`, because the entity may be gone when a
    // purchase ends.
    auto pay = [this, uid = item.uid(), type = item.objectType(), price, name, complete = std::move(complete)] {
        const AttributeEntity* player = attribute_.playerEntity();
        // Both are looked up again since time may have passed. If either is missing, neither the
        // work nor the charge happens.
        if (!player || !containerItem_.GetEntityWithUid(uid)) return;
        complete();
        attributeAction_.CreateEntity().AddChangeCoins({name, NameOf(type)}, player->uid(), -price);
    };
    const AttributeEntity* player = attribute_.playerEntity();
    // A player without a coin component is treated like one with too few coins. The signal carries
    // the whole price, not the difference: with 30 coins and a price of 50 it asks for 50.
    if (player && player->hasCoins() && player->coins() >= price) pay();
    else
        signal_.CreateEntity().AddSignalFrictionPurchase(
            {ERewardType::Coins, EObjectType::None, price}, [pay](int) { pay(); }, source);
}

// --- repair ---

namespace {

// Gives null for a type without a row, which `HasRepairSettings` turns into false and
// `GetItemsToRepair` into an exception.
const RepairSettings* FindRepair(const IRepairBase& repairs, EObjectType type) {
    return FindRow(repairs.RepairSettings(), &RepairSettings::objectType, type);
}

} // namespace

bool RepairService::HasRepairSettings(EObjectType objectType) const { return FindRepair(repairs_, objectType); }

const std::vector<ItemVo>& RepairService::GetItemsToRepair(EObjectType objectType) const {
    const RepairSettings* settings = FindRepair(repairs_, objectType);
    if (!settings)
        throw std::logic_error(Format("GetSettingsByType can't find settings for {0} ObjectType", objectType));
    return settings->itemsToRepair;
}

int RepairService::GetPriceToRepair(EObjectType objectType) const {
    return transactions_.ConvertItemsToCoins(GetItemsToRepair(objectType));
}
bool RepairService::HasAllItemsToRepair(EObjectType objectType) const { return HasAll(GetItemsToRepair(objectType)); }

// The last step of both ways of paying. It checks neither the item nor the payment, so callers
// must have done so.
void RepairService::Repair(Uid itemUid) {
    ContainerActionExtensions::RestoreItemDurability(containerAction_, itemUid);
    bus_.Fire(SignalItemRepaired());
}

void RepairService::RepairByResources(Uid itemUid) {
    const ContainerItemEntity* item = Find(itemUid);
    if (!item) return;
    const std::vector<ItemVo>& items = GetItemsToRepair(item->objectType());
    // This must come before the removal, so that a list that is only partly covered costs the
    // player nothing.
    if (!HasAll(items)) return;
    containers_.RemoveItemsFromPlayer(items, ItemFromContainerSource::Repair);
    Repair(itemUid);
}

// The price is worked out before any purchase starts and does not change while the player is
// buying coins.
void RepairService::RepairByCoins(Uid itemUid) {
    if (const ContainerItemEntity* item = Find(itemUid))
        PayCoins(*item, GetPriceToRepair(item->objectType()), "Repair", EIapSourceType::FrictionlessRepair,
                 [this, itemUid] { Repair(itemUid); });
}

// --- improvement ---

const ImprovementSettings& ImprovementService::GetImprovementSettings(EObjectType objectType) const {
    const ImprovementSettings* settings = improvements_.TryGetImprovementSettings(objectType);
    if (!settings)
        throw std::logic_error(Format("GetImprovementSettings can't find settings for {0} ObjectType", objectType));
    return *settings;
}

bool ImprovementService::HasImprovementSettings(EObjectType objectType) const {
    return improvements_.HasImprovementSettings(objectType);
}

// `quality` doubles as the index of the next star: an item with 2 stars pays for
// `improvements[2]`, its third. If the settings have 5 stars, 0 to 4 are valid and 5 throws.
const std::vector<ItemVo>& ImprovementService::GetItemsToImprovement(EObjectType objectType, int quality) const {
    const ImprovementSettings& settings = GetImprovementSettings(objectType);
    if (quality < 0 || quality >= settings.MaxQuality())
        throw std::invalid_argument(Format("Quality {0} more than StarCount with {1} ObjectType", quality, objectType));
    return settings.improvements[quality].resources;
}

bool ImprovementService::HasAllItemsToImprovement(EObjectType objectType, int quality) const {
    return HasAll(GetItemsToImprovement(objectType, quality));
}
int ImprovementService::GetPriceToImprovement(EObjectType objectType, int quality) const {
    return transactions_.ConvertItemsToCoins(GetItemsToImprovement(objectType, quality));
}
// Gives 0 for a type without settings, where `GetImprovementSettings` would throw.
int ImprovementService::GetMaxItemQuality(EObjectType objectType) const {
    const ImprovementSettings* settings = improvements_.TryGetImprovementSettings(objectType);
    return settings ? settings->MaxQuality() : 0;
}

// The settings are checked as well because the maximum of an unknown type is 0, and a quality of 0
// would then count as the highest.
bool ImprovementService::HasMaxQuality(Uid itemEntityUid) const {
    const ContainerItemEntity* item = Find(itemEntityUid);
    return item && item->hasQuality() && HasImprovementSettings(item->objectType()) &&
           item->quality() >= GetMaxItemQuality(item->objectType());
}

void ImprovementService::Improve(Uid itemUid) {
    ContainerActionExtensions::ImproveItem(containerAction_, itemUid);
    bus_.Fire(SignalItemImproved());
}

void ImprovementService::ResourceImprovement(Uid itemUid) {
    const ContainerItemEntity* item = Find(itemUid);
    if (!item || !item->hasQuality()) return;
    const std::vector<ItemVo>& items = GetItemsToImprovement(item->objectType(), item->quality());
    if (!HasAll(items)) return;
    containers_.RemoveItemsFromPlayer(items, ItemFromContainerSource::Improvement);
    Improve(itemUid);
}

void ImprovementService::CoinsImprovement(Uid itemUid) {
    const ContainerItemEntity* item = Find(itemUid);
    if (!item || !item->hasQuality()) return;
    int price = GetPriceToImprovement(item->objectType(), item->quality());
    PayCoins(*item, price, "Improve", EIapSourceType::FrictionlessImprovement, [this, itemUid] { Improve(itemUid); });
}

// --- bonuses ---

void ImprovementBonusService::ApplyBonusByQuality(ContainerItemEntity& entity) {
    // The last check also guards the lookup below, which throws for a type without settings.
    if (!entity.hasQuality() || !entity.hasObjectType() || !entity.hasWeapon() ||
        !improvements_.HasImprovementSettings(entity.objectType()))
        return;
    const auto& stars = improvements_.GetImprovementSettings(entity.objectType()).improvements;
    // Clamps at both ends: with 5 stars in the settings a quality of 7 gives 5, and -1 gives 0.
    // The negative value must go before the cast, which would make it huge.
    size_t reached = std::min(static_cast<size_t>(std::max(entity.quality(), 0)), stars.size());
    // The weapon is read anew for each star, so the bonuses add up. Calling the method again on
    // the same entity would add them once more.
    for (size_t star = 0; star < reached; star++) ApplyBonus(entity, entity.weapon(), stars[star]);
}

void ImprovementBonusService::ApplyBonus(ContainerItemEntity& entity, const WeaponVo& weaponVo,
                                         const ImprovementSettings::ImprovementVo& improvement) {
    // Maximum durability is a component of its own, not part of the weapon. Its delta is added as
    // it is, and an item without that component stays unchanged.
    if (improvement.improvementBonusType != EImprovementBonus::Durability)
        entity.ReplaceWeapon(ApplyBonusToWeapon(weaponVo, improvement));
    else if (entity.hasMaxDurability()) entity.ReplaceMaxDurability(entity.maxDurability() + improvement.delta);
}

WeaponVo ImprovementBonusService::ApplyBonusToWeapon(WeaponVo weaponVo,
                                                     const ImprovementSettings::ImprovementVo& improvement) const {
    switch (improvement.improvementBonusType) {
    // The probability is a fraction, so a delta of 5 adds 0.05.
    case EImprovementBonus::CritChance: weaponVo.criticalStrikeProbability += improvement.delta / 100; break;
    case EImprovementBonus::Durability: break;
    default: Log::Error("{0} not handled", improvement.improvementBonusType);
    }
    return weaponVo;
}

REGISTER_MATCH_SERVICE(ImprovementBonusService)
REGISTER_MATCH_SERVICE(ImprovementService)
REGISTER_MATCH_SERVICE(RepairService)
