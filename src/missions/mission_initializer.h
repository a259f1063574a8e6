// What a mission changes in the world while it lasts, or when it is completed.
#pragma once

#include "engine/container/service.h"
#include "engine/signals/signal_bus.h"
#include "missions/mission_service.h"

struct IMissionInitializer : Interface {
    /// Called at the start of a match, when the save has been loaded.
    virtual void Initialize() = 0;
};

/// A hook for one mission. At the start of a match, `OnCreated` and `OnCompleted` are also called if the save already
/// has the mission as created or completed.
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
