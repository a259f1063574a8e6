// What it takes to repair, improve and restore things.
#pragma once

#include "engine/interface.h"
#include "model/records/items.h"
#include "model/tables/rows.h"

// The position in `improvements` is the quality before the star is bought, so entry 0 takes an
// item from 0 stars to 1. Changing the order changes both costs and bonuses.
struct ImprovementSettings {
    /// One star of quality.
    struct ImprovementVo {
        // The cost of this star alone, not of all stars up to it.
        std::vector<ItemVo> resources;
        EImprovementBonus improvementBonusType{};
        float delta = 0; // percent for `CritChance`
        FIELDS(ImprovementVo, resources, improvementBonusType, delta)
    };

    EObjectType objectType{};
    std::vector<ImprovementVo> improvements;

    // Quality counts stars, so the maximum equals the number of entries, and an empty list means
    // 0.
    int MaxQuality() const { return static_cast<int>(improvements.size()); }
    FIELDS(ImprovementSettings, (objectType, Key()), improvements)
};

struct IImprovementBase : Interface {
    virtual const std::vector<::ImprovementSettings>& ImprovementSettings() const = 0;
    virtual bool HasImprovementSettings(EObjectType objectType) const = 0;
    virtual const ::ImprovementSettings* TryGetImprovementSettings(EObjectType objectType) const = 0;
};

// The list pays for a full repair, however much durability the item has left.
struct RepairSettings {
    EObjectType objectType{};
    std::vector<ItemVo> itemsToRepair;
    FIELDS(RepairSettings, (objectType, Key()), itemsToRepair)
};

// Offers no lookup by type, so users search the rows themselves.
struct IRepairBase : Interface {
    virtual const std::vector<::RepairSettings>& RepairSettings() const = 0;
};

/// A broken thing in a location that can be made to work again.
struct RestorableSettings {
    EObjectType type{};
    float restorationTimeS = 0;
    int coinsToSkipTime = 0;
    std::vector<ItemVo> itemsToRestore;
    FIELDS(RestorableSettings, (type, Key()), restorationTimeS, coinsToSkipTime, itemsToRestore)
};

struct IRestorableBase : Interface {
    virtual const RestorableSettings* GetNullable(EObjectType type) const = 0;
};
