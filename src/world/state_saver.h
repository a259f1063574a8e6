#pragma once

#include "engine/container/service.h"

/// Brings the game to the disk as it is now. `done` is called when it is safe, or when it could not be saved.
class IStateSaver {
public:
    virtual ~IStateSaver() = default;
    /// What goes with the player.
    virtual void SaveGeneral(std::function<void()> done) = 0;
    /// The location that is up.
    virtual void SaveLocation(std::function<void()> done) = 0;
};
