// Saves the present state of the game.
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
    /// Saves the state of this moment. With the location, both states are written as one, so that an item from a chest
    /// is neither lost nor doubled. The save continues if the match ends, but then `done` is not called.
    void Save(bool withLocation, std::function<void(bool saved)> done);
    bool InProgress() const { return *running_ > 0; }
    /// Call the returned object in each frame, and save when it returns true: then all rewards have reached the player.
    AllArrived UntilWhole() const { return AllArrived(debts_); }

    // `done` also runs if the save fails. The reason is in the log.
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
