#pragma once

#include "engine/interface.h"

struct IOpenHudService : Interface {
    /// Opens the HUD of the current match mode.
    virtual void OpenGameHud() = 0;
};
