// Shows some signals to the player. The marks of a signal decide whether it is shown, and with which text.
#pragma once

#include "engine/container/service.h"
#include "engine/streams/subscription.h"

/// Writes events on the player's screen.
struct IGameLog : Interface {
    /// Starts to listen.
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
