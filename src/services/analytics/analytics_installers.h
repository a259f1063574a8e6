// The two that report what happens in a scene. The installers of the menu and of the game call both.
#pragma once

#include "engine/container/container.h"

/// To the maker's own server.
struct VzAnalyticsServiceInstaller {
    static void Install(Container& container);
};

/// To the analytics SDK.
struct MobileAnalyticsServiceInstaller {
    static void Install(Container& container);
};
