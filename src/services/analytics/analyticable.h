// Controls whose use is reported to analytics.
#pragma once

#include "engine/canvas/controls.h"
#include "engine/interface.h"

/// A button or a toggle of a view. A slider can only be a setting.
struct AnalyticControl {
    Ref<Control> control;
    std::string Event;                  // name of the event; empty: not reported
    std::string Setting{};              // name of the setting; empty: none
    bool PublishEventWithDelay = false; // three frames later, when the new window is open
    bool ApplyPreviousWindowsNames = true;
};

/// A view with such controls. If it is bound under this interface, `AnalyticControls` is called once, when the scene
/// starts:
///
///     std::vector<AnalyticControl> AnalyticControls() override { return {{MusicToggle.Get(), "music", "music"}}; }
struct IAnalyticable : Interface {
    virtual std::vector<AnalyticControl> AnalyticControls() { return {}; }
};
