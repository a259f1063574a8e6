/*
 * Ties the hooks of single missions to the mission signals. Initialize() subscribes and then
 * replays the state from the save, so a hook reacts the same way in a new and in a loaded match.
 * The hook for the fishermen's village turns this into a lock on the throttle, which it sets again
 * after a location has loaded.
 */
#include "missions/mission_initializer.h"

#include "engine/container/named_services.h"
#include "engine/time/timers.h"
#include "model/game.h"
#include "model/records/keys.h"
#include "model/records/mission_id.h"
#include "model/signals/missions.h"
#include "places/location_service.h"
#include "train/locomotive_service.h"
#include "world/location_parts.h"

void MissionInitializer::Initialize() {
    // The handlers capture `this`, so the subscriptions are kept in Disposables, which Dispose()
    // clears.
    Disposables += bus_.Subscribe<SignalMissionCreated>([this](const SignalMissionCreated& signal) {
        if (signal.MissionId == MissionId()) OnCreated();
    });
    Disposables += bus_.Subscribe<SignalMissionCompleted>([this](const SignalMissionCompleted& signal) {
        if (signal.MissionId == MissionId()) OnCompleted();
    });
    if (missions_.IsMissionAvailable(MissionId())) OnCreated();
    // Comes after OnCreated(), so that the completed state has the last word if both apply.
    if (missions_.IsMissionCompleted(MissionId())) OnCompleted();
}

namespace {

/// The train cannot leave the fishermen's village while the mission there is open.
class FishermanVillageInitializer final : public Extends<MissionInitializer, IOnLoadLocationHandler> {
public:
    void OnLoadLocation() override {
        if (isOpen_) LockThrottle(true);
    }

protected:
    EMissionId MissionId() const override { return EMissionId::FishermanVillage; }
    void OnCreated() override { LockThrottle(true); }
    void OnCompleted() override { LockThrottle(false); }

private:
    /// The train may be set up in this same frame.
    void LockThrottle(bool isOpen) {
        isOpen_ = isOpen;
        // The callback reads isOpen_ when it runs, not when it is scheduled. If the mission is
        // created and completed in one frame, the throttle ends up unlocked.
        waiting_ = timers_.EndOfNextFrame([this] {
            auto here = location_.Value();
            // Without a throttle there is nothing to set. With no location, or in another one, the
            // lock is released even if the mission is open.
            if (GameEntity* throttle = locomotive_.LocomotiveThrottleHandle())
                throttle->isLocked(isOpen_ && here && here->LocationType() == ELocationType::FishermanVillage);
        });
    }

    Timers& timers_ = Need();
    ILocomotiveService& locomotive_ = Need();
    ILocationViewHolder& location_ = Need();
    bool isOpen_ = false;
    Subscription waiting_;
};
REGISTER_SERVICE(FishermanVillageInitializer)

} // namespace
