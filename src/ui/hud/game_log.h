// Shows some signals as messages. The `SignalMarks` of a signal say whether it is shown, and with which text.
#pragma once

#include "engine/container/service.h"
#include "engine/streams/subscription.h"

/// Writes events on the player's screen.
struct IGameLog : Interface {
    /// Subscribes to the signals.
    virtual void Configure() = 0;
};

struct IGameLogsBase;
struct IIconsDatabase;
struct IObjectLocalizer;
class SignalBus;
class SignalMarks;

class GameLog final : public Implements<IGameLog> {
public:
    GameLog(IGameLogsBase& logs, IIconsDatabase& icons, IObjectLocalizer& localizer, SignalBus& bus)
        : logs_(logs), icons_(icons), texts_(localizer), bus_(bus) {}
    void Configure() override;

private:
    IGameLogsBase& logs_;
    IIconsDatabase& icons_;
    IObjectLocalizer& texts_;
    SignalBus& bus_;
    Subscriptions listening_;
};
