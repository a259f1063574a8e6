#include "missions/mission_initializer.h"

#include "engine/container/named_services.h"
#include "engine/time/timers.h"
#include "model/game.h"
#include "model/signals/missions.h"
#include "train/locomotive_service.h"

void MissionInitializer::Initialize() {
    Disposables += bus_.Subscribe<SignalMissionCreated>([this](const SignalMissionCreated& signal) {
        if (signal.MissionId == MissionId()) OnCreated();
    });
    Disposables += bus_.Subscribe<SignalMissionCompleted>([this](const SignalMissionCompleted& signal) {
        if (signal.MissionId == MissionId()) OnCompleted();
    });
    if (missions_.IsMissionAvailable(MissionId())) OnCreated();
    if (missions_.IsMissionCompleted(MissionId())) OnCompleted();
}

/// Nobody drives away before the village is dealt with.
class FishermanVillageInitializer final : public MissionInitializer {
protected:
    EMissionId MissionId() const override { return EMissionId::FishermanVillage; }
    void OnCreated() override { LockThrottle(true); }
    void OnCompleted() override { LockThrottle(false); }

private:
    /// The train may be set up in this very frame.
    void LockThrottle(bool locked) {
        waiting_ = timers_.EndOfNextFrame([this, locked] {
            if (GameEntity* throttle = locomotive_.LocomotiveThrottleHandle()) throttle->isLocked(locked);
        });
    }

    Timers& timers_ = Need();
    ILocomotiveService& locomotive_ = Need();
    Subscription waiting_;
};
REGISTER_SERVICE(FishermanVillageInitializer)
