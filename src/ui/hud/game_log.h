// What signals say to the player by themselves. Their marks tell which, and with what words.
#pragma once

#include "engine/container/service.h"
#include "engine/streams/subscription.h"

/// Writes what happens on the player's screen.
class IGameLog {
public:
    virtual ~IGameLog() = default;
    /// Starts to listen.
    virtual void Configure() = 0;
};

class IGameLogsBase;
class IIconsDatabase;
class IObjectLocalizer;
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
