#pragma once

#include "engine/container/service.h"

/// Saves the game as it is now. `done` is called when it is safe on the disk, or when it could not be saved.
struct IStateSaver : Interface {
    /// Saves what travels with the player.
    virtual void SaveGeneral(std::function<void()> done) = 0;
    /// Saves the loaded location.
    virtual void SaveLocation(std::function<void()> done) = 0;
};
