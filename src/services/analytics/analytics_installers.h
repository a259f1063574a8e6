// The two analytics services of a scene. The installers of the menu and of the game call both.
#pragma once

#include "engine/container/container.h"

/// Reports to the maker's own server.
struct VzAnalyticsServiceInstaller {
    static void Install(Container& container);
};

/// Reports to the analytics SDK.
struct MobileAnalyticsServiceInstaller {
    static void Install(Container& container);
};
