/*
 * Copies the entities into new states, hands these to one or two stores, and joins the answers
 * into one result. All copying ends before the first store is called, so an exception there saves
 * nothing.
 */
#include "saves/saver.h"

#include "engine/container/named_services.h"
#include "engine/log/log.h"
#include "model/signals/prompts.h"

void StateSaver::Save(bool withLocation, std::function<void(bool)> done) {
    auto location = withLocation ? location_.Value() : nullptr;
    auto generalState = std::make_shared<GeneralState>();
    auto locationState = std::make_shared<LocationState>();
    try {
        generalAccess_.WriteState(*generalState);
        if (location) locationAccess_.WriteState(*locationState);
    } catch (const std::exception& error) {
        Log::Error("[GeneralStateDao] {0}", error.what());
        if (done) done(false);
        return;
    }
    generalState->Purchases = purchases_.Held(!debts_.IsAnyDue());

    struct Stores {
        int left;
        bool isSafe = true;
    };
    // Each store gets a copy of this callback, so the count is shared: with a location it goes
    // from 2 to 1 to 0, and the last answer continues.
    auto ended = [this, stores = std::make_shared<Stores>(Stores{location ? 2 : 1}), running = std::weak_ptr(running_),
                  done](bool saved) {
        stores->isSafe &= saved;
        auto alive = running.lock();
        if (--stores->left > 0 || !alive) return;
        --*alive;
        for (auto& text : news_.Take())
            if (!bus_.FireIfDeclared(SignalShowNotification{text})) news_.Add(text); // tried again after the next save
        if (done) done(stores->isSafe);
    };
    // Raised before the stores are called, as a store may answer at once.
    ++*running_;
    general_.Save(generalState, ended);
    if (location) location->Save(locationState, ended);
}

REGISTER_MATCH_SERVICE(StateSaver)
