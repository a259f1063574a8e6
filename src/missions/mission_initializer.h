// What a certain mission changes in the world as long as it lasts, or once it is done.
#pragma once

#include "engine/container/service.h"
#include "engine/signals/signal_bus.h"
#include "missions/mission_service.h"

class IMissionInitializer {
public:
    virtual ~IMissionInitializer() = default;
    /// When a match starts; the saved game is there.
    virtual void Initialize() = 0;
};

/// A hook for one mission. Its `OnCreated` and `OnCompleted` also come at the start of a match for what happened
/// before.
class MissionInitializer : public Implements<IMissionInitializer, IDisposable> {
public:
    void Initialize() override;
    void Dispose() override { Disposables.Clear(); }

protected:
    virtual EMissionId MissionId() const = 0;
    virtual void OnCreated() {}
    virtual void OnCompleted() {}

    Subscriptions Disposables;

private:
    SignalBus& bus_ = Need();
    IMissionService& missions_ = Need();
};
