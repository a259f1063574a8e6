/*
 * Saves the general state and, if asked, the location with it, one save at a time. Requests made
 * meanwhile gather in next_ and share the following save.
 */
#include "persistence/save/state_saver.h"

#include "engine/container/named_services.h"
#include "engine/log/log.h"

void StateSaver::Save(bool withLocation, std::function<void(bool)> done) {
    // One request with the location is enough to include it for all that wait.
    next_.withLocation |= withLocation;
    next_.done.push_back(std::move(done));
    if (!InProgress()) Start();
}

void StateSaver::Start() {
    running_ = std::exchange(next_, {});
    isSafe_ = true;
    auto ended = [self = std::weak_ptr(self_)](bool saved) {
        if (auto alive = self.lock()) (*alive)->Ended(saved);
    };
    auto location = running_.withLocation ? location_.Value() : nullptr;
    // Set before either file is handed over, so that a first report cannot end a save of two.
    left_ = location ? 2 : 1;
    auto generalState = std::make_shared<GeneralState>();
    auto locationState = std::make_shared<LocationState>();
    try {
        // Both states are taken before either is handed over, so a failure in one writes neither.
        generalAccess_.WriteState(*generalState);
        if (location) locationAccess_.WriteState(*locationState);
    } catch (const std::exception& error) {
        Log::Error("[StateSaver] {0}", error.what());
        left_ = 1;
        return Ended(false);
    }
    general_.Save(generalState, ended);
    if (location) location->Save(locationState, ended);
}

void StateSaver::Ended(bool saved) {
    isSafe_ &= saved;
    if (--left_ > 0) return;
    auto self = self_; // the last one told may end the match
    for (auto& done : std::exchange(running_.done, {}))
        if (done) done(isSafe_);
    if (self.use_count() > 1 && !InProgress() && !next_.done.empty()) Start();
}

REGISTER_SERVICE(StateSaver)
