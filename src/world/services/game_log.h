#pragma once

/// Writes what happens on the player's screen.
class IGameLog {
public:
    virtual ~IGameLog() = default;
    /// Starts to listen.
    virtual void Configure() = 0;
};
