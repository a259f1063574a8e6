#pragma once

#include "engine/interface.h"
#include "model/records/items.h"
#include "model/tables/rows.h"

struct StationUpgradeSettings {
    int level = 0; // reached by this upgrade
    int upgradeTimeS = 0;
    std::vector<ItemVo> itemsForUpgrade;
    FIELDS(StationUpgradeSettings, (level, Key()), upgradeTimeS, itemsForUpgrade)
};

struct IStationUpgradeBase : Interface {
    /// Throws if the station has no row.
    virtual int GetMaxLevel(EStationType type) const = 0;
    /// Returns the settings for the level after this one. Throws if there is none.
    virtual const StationUpgradeSettings& GetUpgradeSettings(EStationType type, int currentLevel) const = 0;
};

struct StationLevelBonus {
    int level = 0;
    int processingSpeedBuffPercent = 0;
    FIELDS(StationLevelBonus, (level, Key()), processingSpeedBuffPercent)
};

struct IStationLevelBonusBase : Interface {
    /// If the level has no bonus of its own, returns the last one. Throws if the station has no row.
    virtual StationLevelBonus GetBonus(EStationType type, int currentLevel) const = 0;
};

struct StationReceipt {
    EStationType stationType{};
    int watchAdToCountEquivalent = 0; // extra pieces if the player watches an advertisement
    int requiredStationLevel = 0;
    int processTimeS = 0;
    int skipTimePrice = 0; // coins
    std::vector<ItemVo> income;
    ItemVo outcome;
    FIELDS(StationReceipt, stationType, watchAdToCountEquivalent, requiredStationLevel, processTimeS, skipTimePrice,
           income, outcome)
};

struct IStationReceiptsBase : Interface {
    virtual const std::vector<StationReceipt>& Receipts() const = 0;
};
