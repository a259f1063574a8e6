// Making things: at a station, which takes its time, or by hand, at once.
#pragma once

#include "engine/container/service.h"
#include "inventory/crafting/craft_request.h"
#include "inventory/crafting/craft_response.h"

class CraftStationEntity;

class IStationCraftService {
public:
    virtual ~IStationCraftService() = default;
    /// For those who paid: takes no ingredients.
    virtual CraftResponse FrictionlessCraft(Uid stationUid, EObjectType craftedItemType, CompleteActionSourceType sourceType, int price,
                                            int craftAmount) = 0;
    virtual CraftResponse Craft(const CraftRequest& request) = 0;
    /// Hands what lies in the slot to the player.
    virtual void TakeItem(Uid itemUid) = 0;
    /// Neither busy nor waiting for its product to be taken.
    virtual bool CraftSlotIsEmpty(Uid stationUid) const = 0;
    /// What it costs to speed a running craft up.
    virtual void InitSpeedUpCoins(CraftStationEntity& station) = 0;
    /// How many crafts lie in the slot.
    virtual int GetStationCraftingAmount(Uid stationUid) const = 0;
    /// Seconds of one craft at the station's present level.
    virtual int GetTimeForSingleItem(Uid stationUid, EObjectType craftedItemType) const = 0;
};

class IBlueprintCraftService {
public:
    virtual ~IBlueprintCraftService() = default;
    virtual void TakeItem() = 0;
    /// For those who paid: takes no ingredients.
    virtual CraftResponse FrictionlessCraft(EObjectType craftItemType, CompleteActionSourceType sourceType, int price) = 0;
    virtual CraftResponse Craft(const CraftRequest& request) = 0;
};

class IStationCraftSpeedUpService {
public:
    virtual ~IStationCraftSpeedUpService() = default;
    // The player has paid already.
    virtual SpeedUpCraftingItemResponse SpeedUpAllItems(Uid stationUid, CompleteActionSourceType sourceType) = 0;
    virtual SpeedUpCraftingItemResponse SpeedUpSingleItem(Uid stationUid, CompleteActionSourceType sourceType) = 0;
};

class IStationUpgradeService {
public:
    virtual ~IStationUpgradeService() = default;
    virtual bool HasNextUpgrade(Uid stationUid) const = 0;
    /// Whether the station's level is high enough to make it.
    virtual bool IsUnlocked(Uid stationUid, EObjectType objectType) const = 0;
    virtual int GetRequiredLevel(Uid stationUid, EObjectType objectType) const = 0;
    /// What comes next when the station rises; none if it can make everything.
    virtual std::optional<EObjectType> GetNextUnlockedReceipt(Uid stationUid) const = 0;
};
