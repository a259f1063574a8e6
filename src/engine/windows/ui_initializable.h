#pragma once

#include "engine/interface.h"

/// A controller of a window that has work to do when a match starts.
struct IUiInitializable : Interface {
    /// Not called `Initialize`, because most controllers also have that hook, which runs earlier, with their container.
    virtual void InitializeUi() = 0;
};
