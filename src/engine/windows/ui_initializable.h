#pragma once

#include "engine/interface.h"

/// For controllers that have something to do when a match starts.
struct IUiInitializable : Interface {
    /// Not called `Initialize`, because most controllers also have that hook, which runs earlier, with their container.
    virtual void InitializeUi() = 0;
};
