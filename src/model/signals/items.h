// Signals about containers, items and stations.
#pragma once

#include "model/records/add_item_response.h"
#include "model/records/constructions_map.h"
#include "model/records/container_sources.h"
#include "model/records/drop_containers.h"
#include "model/records/items.h"
#include "model/records/payment.h"
#include "model/signals/marks.h"

struct SignalAddItemInContainer {
    EObjectType ObjectType{};
    int AddedCount = 0;
    std::optional<ItemToContainerSource> Source;
    bool IsInventoryOrInbox = false;
    std::string ToContainerName, LocationName;
    Uid FromContainerUid;
    std::optional<EContainerID> DropContainerID;
    bool WasCarried = false; // only moved between the player's own containers
    // Brings its own leading comma, so an empty value leaves no stray separator in the log line.
    std::string Aside;       // the place of the item if not the inventory: ", in your inbox"

    // `Marks` refers to these fields by string, which the compiler does not check. Whoever renames
    // a field has to change the string too.
    FIELDS(SignalAddItemInContainer, ObjectType, AddedCount, Source, IsInventoryOrInbox, ToContainerName, LocationName,
           FromContainerUid, DropContainerID, WasCarried, Aside)
    static SignalMarks Marks() {
        // The two forms of `LogUnless` fill separate members, `logIfNot` and `logUnless`, so both
        // conditions are kept. A second call of the same form would replace the first.
        return SignalMarks()
            .GameLog(GameLogType::AddItemToContainer, {"AddedCount", "ObjectType", "Aside"})
            .LogIf("IsInventoryOrInbox")
            .LogUnless("WasCarried")
            .LogUnless("Source", ItemToContainerSource::DiaryReward);
    }
};

struct SignalRemoveItemFromContainer {
    EObjectType ObjectType{};
    Uid SourceUid;
    int RemovedCount = 0;
    Uid ContainerUid;
    bool IsInventory = false;
    std::optional<ItemFromContainerSource> Source;

    FIELDS(SignalRemoveItemFromContainer, ObjectType, SourceUid, RemovedCount, ContainerUid, IsInventory, Source)
    static SignalMarks Marks() {
        // Starts from `SignalMarks()` and not from `Analytics()`, so `analytics` stays false and
        // the marks ask only for a log line. That line needs `IsInventory` to be true and a source
        // other than `DiaryReward`.
        return SignalMarks()
            .GameLog(GameLogType::RemoveItemFromContainer, {"RemovedCount", "ObjectType"})
            .LogIf("IsInventory")
            .LogUnless("Source", ItemFromContainerSource::DiaryReward);
    }
};

struct SignalFailAddItemToContainer {
    EObjectType ObjectType{};
    int Count = 0;
    AddItemResponse::ErrorType Error{};
    bool IsInventory = false;

    // The log pattern gets no arguments, so its text cannot name the item, the count or the error.
    FIELDS(SignalFailAddItemToContainer, ObjectType, Count, Error, IsInventory)
    static SignalMarks Marks() { return SignalMarks().GameLog(GameLogType::FailAddItem).LogIf("IsInventory"); }
};

/// Items that the player wanted to take, but had no room for.
struct SignalNoRoom {
    std::vector<ItemVo> Left;
};

struct SignalSplitItemInContainer {
    Uid ItemUid, ContainerUid;
    bool Success = false;
};

// Differs from `SignalEquipItem` despite the similar name: this one identifies the item by its uid
// and has no marks, while the other is marked for analytics.
struct SignalItemEquipped {
    Uid ItemUid;
    EObjectType ObjectType{};
    bool IsBackpack = false;
};
struct SignalItemUnequipped {
    EObjectType ObjectType{};
    bool IsBackpack = false;
};

// Both services name the event after the type, "equip_item", so renaming the struct would also
// rename the event in the reports.
struct SignalEquipItem {
    EObjectType ItemType{};
    EEquipmentType EquipmentType{};

    FIELDS(SignalEquipItem, ItemType, EquipmentType)
    static SignalMarks Marks() { return Analytics(); }
};

struct SignalContainerExpand {
    Uid ContainerUid;
    int AddedSlots = 0, TotalSlots = 0;
    bool IsInventory = false;
    CompleteActionSourceType SourceType{};
    int Price = 0;

    FIELDS(SignalContainerExpand, ContainerUid, AddedSlots, TotalSlots, IsInventory, SourceType, Price)
    static SignalMarks Marks() {
        // `LogIf` affects only the log line. An expansion of another container is still reported
        // to analytics, where the flag is sent as "inventory" and tells the two cases apart.
        return Analytics()
            .Rename("IsInventory", "inventory")
            .GameLog(GameLogType::ExpandInventory, {"AddedSlots"})
            .LogIf("IsInventory");
    }
};

// The condition is set for `Maker` alone. With `IsDropContainer` false, the SDK still gets the
// event and `Maker` does not.
struct SignalTakeAllItemsFromContainer {
    Uid ContainerUid;
    bool IsDropContainer = false, RewardX2 = false;

    FIELDS(SignalTakeAllItemsFromContainer, ContainerUid, IsDropContainer, RewardX2)
    static SignalMarks Marks() { return Analytics().SendIf("IsDropContainer", EAnalyst::Maker); }
};

struct SignalOpenDropContainer {
    Uid DropContainerUid;
};
struct SignalOpenComplexContainer {
    Uid InnerContainerUid, MainContainerUid;
};

struct SignalOpenRestorableWindow {
    Uid RestorableUid;
};

struct SignalUnlockDropContainer {
    CompleteActionSourceType SourceType{};
    int Price = 0;

    FIELDS(SignalUnlockDropContainer, SourceType, Price)
    static SignalMarks Marks() { return Analytics(); }
};

// Marked for the log only, with the tool as the single argument of the pattern.
struct SignalToolRequired {
    EObjectType ToolType{};

    FIELDS(SignalToolRequired, ToolType)
    static SignalMarks Marks() { return SignalMarks().GameLog(GameLogType::ToolRequired, {"ToolType"}); }
};

// `Analytics()` enables the signal for both services, and `Ignore` then takes `Maker` out, which
// leaves the SDK.
struct SignalTakeCraftedItem {
    EStationType StationType{};
    EObjectType ItemType{};
    int ItemCount = 0;

    FIELDS(SignalTakeCraftedItem, StationType, ItemType, ItemCount)
    static SignalMarks Marks() { return Analytics().Ignore(EAnalyst::Maker); }
};

struct SignalStationUpgraded {
    Uid StationUid;
};
// These two carry no data: a subscriber learns that it happened, but not to which item.
struct SignalItemRepaired {};
struct SignalItemImproved {};

struct SignalPlaceObject {
    EObjectType ObjectType{};
    ConstructionPlace Place;
};

struct SignalOpenStation {
    EStationType StationType{};

    FIELDS(SignalOpenStation, StationType)
    static SignalMarks Marks() { return Analytics().Ignore(EAnalyst::Maker); }
};
