// Keeps panels clear of notches and rounded corners.
#pragma once

#include "engine/canvas/canvas.h"

/// Keeps its panel inside the safe area of the screen. A side that is false stays at the edge of the screen. The panel
/// should be directly on the canvas and fill it.
class SafeAreaUI final : public Widget, public IFrameHook {
public:
    struct Sides {
        bool xMin = true, xMax = true, yMin = true, yMax = true;
        FIELDS(Sides, xMin, xMax, yMin, yMax)
    };
    struct OrientationSettings {
        bool enabled = true;
        Sides sides;
        FIELDS(OrientationSettings, enabled, sides)
    };

    bool all = true; // uses `sides` in every orientation
    Sides sides;
    /// Portrait, upside down, landscape left, landscape right. An orientation that is not enabled uses the whole
    /// screen.
    std::array<OrientationSettings, 4> orientationSettings;

    void Refresh();
    void Frame() override { Refresh(); }
    DERIVED_FIELDS(SafeAreaUI, Widget, all, sides, orientationSettings)

protected:
    void OnCreated() override { Refresh(); }
};
