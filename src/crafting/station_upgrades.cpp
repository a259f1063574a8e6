// Raises stations to the next level: for items and time, or at once for survival points.
#include "crafting/crafting_settings.h"
#include "engine/log/log.h"
#include "engine/signals/signal_bus.h"
#include "engine/time/date_time.h"
#include "items/transaction_service.h"
#include "model/components/standard.h"
#include "model/craft_station.h"
#include "model/craft_station_action.h"
#include "model/game_ecs_systems.h"
#include "model/signals/items.h"
#include "model/systems/command_system.h"

namespace {

/// A craft also uses the station's clock.
bool CanUpgrade(const CraftStationEntity* station, const IStationUpgradeBase& upgrades) {
    // Accepts null and then returns false. With a highest level of 3, stations at 1 and 2 pass. An
    // upgrade in progress is not checked, so callers have to decide what to do about one.
    return station && !station->isInProcessing() && station->level() < upgrades.GetMaxLevel(station->station().Type);
}

struct UpgradeForItemsSystem final : ACommandSystem<CraftStationActionMatcher::UpgradeForItems> {
    void CarryOut(CraftStationActionEntity& command) override {
        CraftStationEntity* station = craftStation_.GetEntityWithUid(command.upgradeForItems().StationUid);
        // `CanUpgrade` would let this station through, and the player would pay the items a second
        // time and restart the clock.
        if (station && station->isUpgrading())
            return Log::Error("[UpgradeForItemsSystem] Upgrade for upgrading station");
        if (!CanUpgrade(station, upgrades_)) return;
        // Settings are stored under the level to leave: the step from 1 to 2 is found under 1. The
        // check above keeps the highest level from being looked up.
        const StationUpgradeSettings& settings =
            upgrades_.GetUpgradeSettings(station->station().Type, station->level());
        if (!transactions_.HasItemsForTransaction(settings.itemsForUpgrade)) return;
        // The callback refers to local variables of this method, so it has to run before
        // `TransactItems` returns.
        transactions_.TransactItems(settings.itemsForUpgrade, [&] {
            // Stores the moment of the end in Unix seconds, not a duration: begun at 1000 with 60
            // seconds to go, it is 1060.
            station->ReplaceTimestamp(dateTime_.UtcNow().ToUnixTimeSeconds() + settings.upgradeTimeS);
            station->isUpgrading(true);
        });
    }

    CraftStationContext& craftStation_ = Need();
    IStationUpgradeBase& upgrades_ = Need();
    ITransactionService& transactions_ = Need();
    IDateTimeService& dateTime_ = Need();
};
REGISTER_GAME_SYSTEM(UpgradeForItemsSystem)

struct CountdownRemovedUpgradeSystem final : AEachReactiveSystem<CraftStationEntity> {
    // The end of a countdown completes the upgrade. Crafts use the same component, so the filter
    // lets through only stations that are upgrading.
    Trigger GetTrigger() const override { return CraftStationMatcher::Countdown().Removed(); }
    bool Filter(const CraftStationEntity& station) const override {
        // A countdown that is present again with time left means that the upgrade is still going
        // on.
        return station.isUpgrading() && (!station.hasCountdown() || station.countdown().CurrentTimeS <= 0) &&
               !station.isDestroyed();
    }
    void ExecuteOne(CraftStationEntity& station) override {
        // The level is raised by `CompleteUpgradeSystem`, which serves both the timed and the
        // immediate way.
        craftStationAction_.CreateEntity().AddCompleteUpgrade(station.uid());
    }

    CraftStationActionContext& craftStationAction_ = Need();
};
REGISTER_GAME_SYSTEM(CountdownRemovedUpgradeSystem)

/// Also ends an upgrade that is in progress.
struct UpgradeForSurvivalPointsSystem final : ACommandSystem<CraftStationActionMatcher::UpgradeForSurvivalPoints> {
    void CarryOut(CraftStationActionEntity& command) override {
        Uid uid = command.upgradeForSurvivalPoints().StationUid;
        const CraftStationEntity* station = craftStation_.GetEntityWithUid(uid);
        // Unlike the way with items, a station that is already upgrading is accepted here.
        if (!CanUpgrade(station, upgrades_)) return;
        // Remembered to notice an upgrade that ends while the player pays. Asked for at level 1,
        // the callback does nothing if the station has reached 2 by then, instead of raising it to
        // 3 at the price of the earlier step.
        int level = station->level();
        const StationUpgradeSettings& settings = upgrades_.GetUpgradeSettings(station->station().Type, level);
        auto upgrade = [this, uid, level] {
            CraftStationEntity* station = craftStation_.GetEntityWithUid(uid);
            // Checked again, as the player may have taken a while to pay.
            if (!CanUpgrade(station, upgrades_) || station->level() != level) return false;
            // Needed even if no timed upgrade was running, as `CompleteUpgradeSystem` ignores
            // stations without this flag.
            station->isUpgrading(true);
            craftStationAction_.CreateEntity().AddCompleteUpgrade(uid);
            return true;
        };
        // The price is the value of the required items: items worth 50 coins at 2 points per coin
        // cost 100 points. The time left in a running upgrade does not change it.
        transactions_.SpendSurvivalPoints(transactions_.ConvertItemsToCoins(settings.itemsForUpgrade) *
                                              prices_.SurvivalPointsPerCoins(),
                                          upgrade, "CraftStationUpgrade");
    }

    CraftStationActionContext& craftStationAction_ = Need();
    CraftStationContext& craftStation_ = Need();
    IStationUpgradeBase& upgrades_ = Need();
    ITransactionService& transactions_ = Need();
    ITransactionBase& prices_ = Need();
};
REGISTER_GAME_SYSTEM(UpgradeForSurvivalPointsSystem)

struct CompleteUpgradeSystem final : ACommandSystem<CraftStationActionMatcher::CompleteUpgrade> {
    void CarryOut(CraftStationActionEntity& command) override {
        Uid uid = command.completeUpgrade().StationUid;
        CraftStationEntity* station = craftStation_.GetEntityWithUid(uid);
        // If two commands arrive for one upgrade, the second finds the flag cleared, so the level
        // rises only once.
        if (!station || !station->isUpgrading()) return;
        // With the flag cleared, removing the countdown below does not make
        // `CountdownRemovedUpgradeSystem` ask for another completion.
        station->isUpgrading(false);
        // Either component may be missing: an immediate upgrade starts no clock, and a timed one
        // may have lost its countdown by ending.
        if (station->hasCountdown()) station->RemoveCountdown();
        if (station->hasTimestamp()) station->RemoveTimestamp();
        station->ReplaceLevel(station->level() + 1);
        // Sent last, so listeners find the new level and a station that is free again.
        bus_.Fire(SignalStationUpgraded{uid});
    }

    CraftStationContext& craftStation_ = Need();
    SignalBus& bus_ = Need();
};
REGISTER_GAME_SYSTEM(CompleteUpgradeSystem)

} // namespace
