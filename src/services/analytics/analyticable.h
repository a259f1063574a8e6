// Controls whose use is reported.
#pragma once

#include "engine/canvas/controls.h"

/// A button, a toggle or, as a setting, a slider of a view.
struct AnalyticControl {
    Ref<Control> control;
    std::string Event;                  // what its use is called; empty: it is not reported
    std::string Setting{};              // which setting it shows; empty: none
    bool PublishEventWithDelay = false; // three frames later, when what it opens is open
    bool ApplyPreviousWindowsNames = true;
};

/// A view that is bound under it is asked once, when its scene starts:
///
///     std::vector<AnalyticControl> AnalyticControls() override { return {{MusicToggle.Get(), "music", "music"}}; }
class IAnalyticable {
public:
    virtual ~IAnalyticable() = default;
    virtual std::vector<AnalyticControl> AnalyticControls() { return {}; }
};
