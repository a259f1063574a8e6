// Signals that are fired after items were crafted or a craft was sped up.
#pragma once

#include "model/records/payment.h"
#include "model/signals/marks.h"
#include "model/uid.h"

struct CraftResponse {
    Uid SlotUid; // the slot with the crafted items
    EStationType StationType{};
    EObjectType ItemType{};
    int ItemCount = 0; // from one craft
    std::optional<CompleteActionSourceType> ActionSourceType;
    int Price = 0;
    bool Success = false;
    bool AllowFrictionless = false; // the player may pay for missing ingredients

    static CraftResponse Made(Uid slotUid, EStationType stationType, EObjectType itemType, int itemCount, int price) {
        return {slotUid, stationType, itemType, itemCount, {}, price, true, false};
    }
    static CraftResponse Fail() { return {.AllowFrictionless = true}; }
    static CraftResponse Invalid() { return {}; }
};

struct SpeedUpCraftingItemResponse {
    EStationType StationType{};
    EObjectType ItemType{};
    int ItemCount = 0;
    int SurvivalPointsPrice = 0;
    ::CompleteActionSourceType CompleteActionSourceType{};

    FIELDS(SpeedUpCraftingItemResponse, StationType, ItemType, ItemCount, SurvivalPointsPrice, CompleteActionSourceType)
    static SignalMarks Marks() {
        return Analytics("speedup_crafting_item").Rename("CompleteActionSourceType", "action_source_type");
    }
};
