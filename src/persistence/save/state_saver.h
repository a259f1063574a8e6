// Brings the game to the disk as it is.
#pragma once

#include "persistence/access/state_access.h"
#include "persistence/files/state_dao.h"
#include "world/location/state_saver.h"

/// One save at a time. Who asks during a save gets the next one, in which nothing is missing that was there when they
/// asked.
class StateSaver final : public Implements<IStateSaver> {
public:
    StateSaver(IGeneralStateAccess& generalAccess, ILocationStateAccess& locationAccess, IGeneralStateDao& general, ILocationStateDaoHolder& location)
        : generalAccess_(generalAccess), locationAccess_(locationAccess), general_(general), location_(location) {}

    /// With the location that is up, as one: what the player takes out of a chest there is neither lost nor doubled.
    void Save(bool withLocation, std::function<void(bool saved)> done);
    bool InProgress() const { return left_ > 0; }

    // Those who wait go on also if it fails; the reason is in the log.
    void SaveGeneral(std::function<void()> done) override { Save(false, [done](bool) { done(); }); }
    void SaveLocation(std::function<void()> done) override { Save(true, [done](bool) { done(); }); }

private:
    void Start();
    void Ended(bool saved);

    IGeneralStateAccess& generalAccess_;
    ILocationStateAccess& locationAccess_;
    IGeneralStateDao& general_;
    ILocationStateDaoHolder& location_;

    struct Request {
        bool withLocation = false;
        std::vector<std::function<void(bool saved)>> done;
    } next_, running_;
    int left_ = 0; // files of the save under way
    bool isSafe_ = true;
    std::shared_ptr<StateSaver*> self_ = std::make_shared<StateSaver*>(this); // a save may outlast the match
};
