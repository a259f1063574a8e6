// What the commands that craft say.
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

/// A craft whose missing ingredients are paid for.
struct FrictionlessCraftRequest {
    Uid StationUid;
    EObjectType CraftItemType{};
    int InitialCraftCount = 0;   // pieces that one craft gives
    int SelectedCraftAmount = 0; // crafts
    int AddedCountForAd = 0;     // extra pieces when an advertisement pays
    std::vector<ItemVo> ItemsToRemove;
    std::vector<LackingItem> LackingItems;
    int CoinsPrice = 0;
    bool IsBlueprint = false;
    std::function<void()> ExecuteAction;

    int TotalCraftCount() const { return InitialCraftCount * SelectedCraftAmount; }
};
