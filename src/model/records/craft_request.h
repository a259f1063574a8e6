// The data of crafting commands.
#pragma once

#include "model/records/items.h"
#include "model/uid.h"

struct CraftRequest {
    Uid StationUid;
    EObjectType CraftItemType{};
    std::function<void()> ExecuteAction; // runs after a successful craft
    int SelectedCraftAmount = 0;
    bool IsBlueprint = false;

    static CraftRequest Station(Uid stationUid, EObjectType craftItemType, int craftAmount,
                                std::function<void()> executeAction) {
        return {stationUid, craftItemType, std::move(executeAction), craftAmount, false};
    }
    static CraftRequest Blueprint(Uid stationUid, EObjectType craftItemType, std::function<void()> executeAction) {
        return {stationUid, craftItemType, std::move(executeAction), 1, true};
    }
};

struct LackingItem {
    EObjectType Type{};
    int RequiredCount = 0, InventoryCount = 0;
};

/// A craft in which the player pays for the missing ingredients.
struct FrictionlessCraftRequest {
    Uid StationUid;
    EObjectType CraftItemType{};
    int InitialCraftCount = 0;   // items from one craft
    int SelectedCraftAmount = 0; // number of crafts
    int AddedCountForAd = 0;     // extra items if the player watches an advertisement
    std::vector<ItemVo> ItemsToRemove;
    std::vector<LackingItem> LackingItems;
    int CoinsPrice = 0;
    bool IsBlueprint = false;
    std::function<void()> ExecuteAction;

    int TotalCraftCount() const { return InitialCraftCount * SelectedCraftAmount; }
};
