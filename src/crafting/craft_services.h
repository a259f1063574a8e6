// Crafting: at a station, which takes time, or by hand, at once.
#pragma once

#include "engine/container/service.h"
#include "model/records/craft_request.h"
#include "model/signals/crafts.h"

class ContainerActionContext;
class ContainerContext;
class ContainerItemContext;
class ContainerItemEntity;
class CraftStationContext;
class CraftStationEntity;
struct IBlueprintReceiptService;
struct IContainerService;
struct IDateTimeService;
struct IEquipmentView;
struct IObjectsSettingBase;
struct IStationLevelBonusBase;
struct IStationReceiptService;
struct IStationReceiptsBase;
struct IStationSlotService;
struct IStationUpgradeBase;
struct ITransactionBase;
struct AddItemToContainerData;
struct StationReceipt;

struct IStationCraftService : Interface {
    /// Takes no ingredients, as the player has paid for them.
    virtual CraftResponse FrictionlessCraft(Uid stationUid, EObjectType craftedItemType,
                                            CompleteActionSourceType sourceType, int price, int craftAmount) = 0;
    virtual CraftResponse Craft(const CraftRequest& request) = 0;
    /// Gives the items in the slot to the player.
    virtual void TakeItem(Uid itemUid) = 0;
    /// Whether the station is neither busy nor waiting for the player to take a product.
    virtual bool CraftSlotIsEmpty(Uid stationUid) const = 0;
    /// Sets the price for speeding up the current craft.
    virtual void InitSpeedUpCoins(CraftStationEntity& station) = 0;
    /// Returns the number of crafts in the slot.
    virtual int GetStationCraftingAmount(Uid stationUid) const = 0;
    /// Returns how many crafts in the slot are not finished. Crafts are made one after another.
    virtual int GetUnfinishedAmount(Uid stationUid) const = 0;
    /// Returns the seconds for one craft at the station's present level.
    virtual int GetTimeForSingleItem(Uid stationUid, EObjectType craftedItemType) const = 0;
};

struct IBlueprintCraftService : Interface {
    virtual void TakeItem() = 0;
    /// Takes no ingredients, as the player has paid for them.
    virtual CraftResponse FrictionlessCraft(EObjectType craftItemType, CompleteActionSourceType sourceType,
                                            int price) = 0;
    virtual CraftResponse Craft(const CraftRequest& request) = 0;
};

/// The base class for crafting at a station and by hand.
class ACraftService {
protected:
    bool PlayerHasItems(const std::vector<ItemVo>& items, int multiplier) const;
    void DoRemovePlayerItems(const std::vector<ItemVo>& items, int multiplier);
    /// Gives the items in the slot to the player, who wears one of them at once if they wear nothing of its type.
    void DoTakeItem(Uid itemUid);

    ContainerContext& container_ = Need();
    ContainerActionContext& containerAction_ = Need();
    ContainerItemContext& containerItem_ = Need();
    IObjectsSettingBase& objects_ = Need();
    IEquipmentView& equipment_ = Need();
    IContainerService& containers_ = Need();

private:
    /// If there is no room in the container that `data` names, the item stays at the station. With `goesOn`, it goes to
    /// the inventory instead, or else to the inbox.
    void Move(Uid itemUid, bool goesOn, AddItemToContainerData data);
};

class StationCraftService final : public ACraftService, public Implements<IStationCraftService> {
public:
    CraftResponse FrictionlessCraft(Uid stationUid, EObjectType craftedItemType, CompleteActionSourceType sourceType,
                                    int price, int craftAmount) override;
    CraftResponse Craft(const CraftRequest& request) override;
    void TakeItem(Uid itemUid) override { DoTakeItem(itemUid); }
    bool CraftSlotIsEmpty(Uid stationUid) const override;
    void InitSpeedUpCoins(CraftStationEntity& station) override;
    int GetStationCraftingAmount(Uid stationUid) const override;
    int GetUnfinishedAmount(Uid stationUid) const override;
    int GetTimeForSingleItem(Uid stationUid, EObjectType craftedItemType) const override;

private:
    CraftResponse InternalCraft(CraftStationEntity& station, const StationReceipt& receipt, int price, int craftAmount);

    CraftStationContext& craftStation_ = Need();
    IDateTimeService& dateTime_ = Need();
    IStationSlotService& slots_ = Need();
    IStationLevelBonusBase& bonuses_ = Need();
    IStationReceiptService& receipts_ = Need();
};

class BlueprintCraftService final : public ACraftService, public Implements<IBlueprintCraftService> {
public:
    void TakeItem() override;
    CraftResponse FrictionlessCraft(EObjectType craftItemType, CompleteActionSourceType sourceType, int price) override;
    CraftResponse Craft(const CraftRequest& request) override;

private:
    CraftResponse InternalCraft(EObjectType craftItemType, int count, int price);
    ContainerItemEntity* Slot() const;

    CraftStationContext& craftStation_ = Need();
    IBlueprintReceiptService& receipts_ = Need();
};

struct IStationCraftSpeedUpService : Interface {
    // The player has already paid.
    virtual SpeedUpCraftingItemResponse SpeedUpAllItems(Uid stationUid, CompleteActionSourceType sourceType) = 0;
    virtual SpeedUpCraftingItemResponse SpeedUpSingleItem(Uid stationUid, CompleteActionSourceType sourceType) = 0;
};

class StationCraftSpeedUpService final : public Implements<IStationCraftSpeedUpService> {
public:
    SpeedUpCraftingItemResponse SpeedUpAllItems(Uid stationUid, CompleteActionSourceType sourceType) override;
    SpeedUpCraftingItemResponse SpeedUpSingleItem(Uid stationUid, CompleteActionSourceType sourceType) override;

private:
    SpeedUpCraftingItemResponse Response(const CraftStationEntity& station, int coins,
                                         CompleteActionSourceType sourceType) const;

    CraftStationContext& craftStation_ = Need();
    IStationSlotService& slots_ = Need();
    IStationCraftService& crafts_ = Need();
    ITransactionBase& prices_ = Need();
    IDateTimeService& dateTime_ = Need();
};

struct IStationUpgradeService : Interface {
    virtual bool HasNextUpgrade(Uid stationUid) const = 0;
    /// Whether the station's level is high enough for the product.
    virtual bool IsUnlocked(Uid stationUid, EObjectType objectType) const = 0;
    virtual int GetRequiredLevel(Uid stationUid, EObjectType objectType) const = 0;
    /// Returns what the station can make when it reaches the next level that adds a recipe. None if it can already make
    /// everything.
    virtual std::optional<EObjectType> GetNextUnlockedReceipt(Uid stationUid) const = 0;
};

class StationUpgradeService final : public Implements<IStationUpgradeService> {
public:
    bool HasNextUpgrade(Uid stationUid) const override;
    bool IsUnlocked(Uid stationUid, EObjectType objectType) const override;
    int GetRequiredLevel(Uid stationUid, EObjectType objectType) const override;
    std::optional<EObjectType> GetNextUnlockedReceipt(Uid stationUid) const override;

private:
    CraftStationContext& craftStation_ = Need();
    IStationReceiptsBase& allReceipts_ = Need();
    IStationReceiptService& receipts_ = Need();
    IStationUpgradeBase& upgrades_ = Need();
};
