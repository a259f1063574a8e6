// Survival points shorten the work of a station.
#include "crafting/craft_services.h"
#include "crafting/station_setup.h"
#include "engine/signals/signal_bus.h"
#include "items/transaction_service.h"
#include "model/components/standard.h"
#include "model/container_item.h"
#include "model/craft_station.h"
#include "model/craft_station_action.h"
#include "model/game_ecs_systems.h"
#include "model/systems/command_system.h"

namespace {

/// The price for the rest falls with the time that is left.
struct RecalculateCraftSpeedUpCoinsSystem final : IExecuteSystem {
    using M = CraftStationMatcher;

    // Each station's total is worked out afresh from its price per item, so it cannot drift: at 3
    // coins per item with 4 unfinished, `Coins` becomes 12, and 9 once another is done. With
    // nothing left the old total stays as it is.
    void Execute() override {
        for (CraftStationEntity* station : running_) {
            if (int left = crafts_.GetUnfinishedAmount(station->uid()))
                station->ReplaceCoins(station->coinsPerOne() * left);
        }
    }

    // Must be declared before `running_`, as members are initialised in this order and the group
    // is made from this context.
    CraftStationContext& craftStation_ = Need();
    // A station without `Coins` or `CoinsPerOne` is not in the group, so this system only updates
    // a price that was set up before.
    Group<CraftStationEntity> running_ = craftStation_.GetGroup(M::AllOf(
        M::Uid(), M::Station(), M::OutcomeSlot(), M::InProcessing(), M::Countdown(), M::Coins(), M::CoinsPerOne()));
    IStationCraftService& crafts_ = Need();
};
REGISTER_GAME_SYSTEM(RecalculateCraftSpeedUpCoinsSystem)

// --- paying ---

template <auto* Command>
class ASpeedUpSystem : public ACommandSystem<Command> {
protected:
    /// `complete` creates the command that speeds up the work.
    void Pay(Uid stationUid, auto coinsOf, const char* source, void (*complete)(CraftStationActionEntity&, Uid)) {
        // Only a running craft can be sped up, so without one no payment is started.
        const CraftStationEntity* station = craftStation_.GetEntityWithUid(stationUid);
        if (!station || !station->isInProcessing()) return;
        // The callback may run much later, so it keeps the `Uid` instead of the pointer and looks
        // the station up again.
        auto speedUp = [this, stationUid, complete] {
            const CraftStationEntity* station = craftStation_.GetEntityWithUid(stationUid);
            if (!station || !station->isInProcessing()) return false; // the work ended before the player paid
            // This only queues the command. The work itself is shortened when a system derived
            // from `ACompleteSpeedUpSystem` handles it.
            complete(craftStationAction_.CreateEntity(), stationUid);
            return true;
        };
        // The price is fixed when the player asks, not when the callback runs. At 12 coins and 2
        // points per coin, 24 points are asked for, even if an item is finished in the meantime.
        transactions_.SpendSurvivalPoints(coinsOf(*station) * prices_.SurvivalPointsPerCoins(), speedUp, source);
    }

private:
    CraftStationActionContext& craftStationAction_ = Need();
    CraftStationContext& craftStation_ = Need();
    ITransactionService& transactions_ = Need();
    ITransactionBase& prices_ = Need();
};

// Charges for one item, whatever the amount left, so it reads `coinsPerOne` and not the total.
struct SpeedUpSingleSystem final : ASpeedUpSystem<CraftStationActionMatcher::SpeedUpSingle> {
    void CarryOut(CraftStationActionEntity& command) override {
        Pay(
            command.speedUpSingle().StationUid, [](auto& station) { return station.coinsPerOne(); },
            "CraftStationSpeedUpSingle",
            [](CraftStationActionEntity& next, Uid station) {
                next.AddCompleteSpeedUpSingle(station, CompleteActionSourceType::SurvivalPoints);
            });
    }
};
REGISTER_GAME_SYSTEM(SpeedUpSingleSystem)

struct SpeedUpAllSystem final : ASpeedUpSystem<CraftStationActionMatcher::SpeedUpAll> {
    // Charges the total that `RecalculateCraftSpeedUpCoinsSystem` keeps in step with the
    // unfinished amount.
    void CarryOut(CraftStationActionEntity& command) override {
        Pay(
            command.speedUpAll().StationUid, [](auto& station) { return station.coins(); }, "CraftStationSpeedUpAll",
            [](CraftStationActionEntity& next, Uid station) {
                next.AddCompleteSpeedUpAll(station, CompleteActionSourceType::SurvivalPoints);
            });
    }
};
REGISTER_GAME_SYSTEM(SpeedUpAllSystem)

// --- paid ---

template <auto* Command>
class ACompleteSpeedUpSystem : public ACommandSystem<Command> {
protected:
    // `speedUp` is called only after the station has been checked, and its result becomes the
    // content of the signal. If the work has ended by now, neither the service is called nor a
    // signal sent.
    void Complete(Uid stationUid, auto speedUp) {
        const CraftStationEntity* station = craftStation_.GetEntityWithUid(stationUid);
        if (station && station->isInProcessing()) bus_.Fire(SpeedUpCraftingItemResponse(speedUp()));
    }

    IStationCraftSpeedUpService& speedUps_ = Need();

private:
    CraftStationContext& craftStation_ = Need();
    SignalBus& bus_ = Need();
};

struct CompleteSpeedUpSingleSystem final : ACompleteSpeedUpSystem<CraftStationActionMatcher::CompleteSpeedUpSingle> {
    void CarryOut(CraftStationActionEntity& command) override {
        auto& paid = command.completeSpeedUpSingle();
        // The source is handed on from the command, so the service learns how the speed-up was
        // paid for. Capturing by reference is enough, as `Complete` calls the lambda before it
        // returns.
        Complete(paid.StationUid, [&] { return speedUps_.SpeedUpSingleItem(paid.StationUid, paid.SourceType); });
    }
};
REGISTER_GAME_SYSTEM(CompleteSpeedUpSingleSystem)

struct CompleteSpeedUpAllSystem final : ACompleteSpeedUpSystem<CraftStationActionMatcher::CompleteSpeedUpAll> {
    void CarryOut(CraftStationActionEntity& command) override {
        auto& paid = command.completeSpeedUpAll();
        Complete(paid.StationUid, [&] { return speedUps_.SpeedUpAllItems(paid.StationUid, paid.SourceType); });
    }
};
REGISTER_GAME_SYSTEM(CompleteSpeedUpAllSystem)

} // namespace
