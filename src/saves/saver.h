// Brings the game to the disk as it is.
#pragma once

#include "engine/signals/signal_bus.h"
#include "model/systems/reward_debts.h"
#include "saves/save_news.h"
#include "saves/state_access.h"
#include "services/purchases/purchase_ledger.h"
#include "world/state_dao.h"
#include "world/state_saver.h"

class StateSaver final : public Implements<IStateSaver> {
public:
    /// Takes the state of this moment. With the location that is up, both are one: what the player takes out of a chest
    /// there is neither lost nor doubled. The save outlasts the match; only `done` is not called any more.
    void Save(bool withLocation, std::function<void(bool saved)> done);
    bool InProgress() const { return *running_ > 0; }
    /// For whoever can wait with it until nothing is on its way to the player.
    AllArrived UntilWhole() const { return AllArrived(debts_); }

    // Those who wait go on also if it fails; the reason is in the log.
    void SaveGeneral(std::function<void()> done) override {
        Save(false, [done](bool) { done(); });
    }
    void SaveLocation(std::function<void()> done) override {
        Save(true, [done](bool) { done(); });
    }

private:
    IGeneralStateAccess& generalAccess_ = Need();
    ILocationStateAccess& locationAccess_ = Need();
    IGeneralStateDao& general_ = Need();
    ILocationStateDaoHolder& location_ = Need();
    RewardDebts& debts_ = Need();
    PurchaseLedger& purchases_ = Need();
    SaveNews& news_ = Need();
    SignalBus& bus_ = Need();
    std::shared_ptr<int> running_ = std::make_shared<int>(0);
};
