/*
 * Anchors the panel to the safe part of the screen, again in every frame, so it follows when the
 * screen turns.
 */
#include "engine/canvas/safe_area_ui.h"

#include "engine/engine.h"

REGISTER_COMPONENT(SafeAreaUI)

void SafeAreaUI::Refresh() {
    const ScreenInfo& screen = GetEngine().device.Screen();
    const Sides* kept = &sides;
    if (!all) {
        auto orientation = static_cast<size_t>(screen.orientation);
        // Without settings to apply, kept is null and the anchors below stay at the whole screen.
        if (screen.orientation == EScreenOrientation::AutoRotation) kept = nullptr;
        else if (const OrientationSettings& settings = orientationSettings.at(orientation); settings.enabled)
            kept = &settings.sides;
        else kept = nullptr;
    }
    Vector2 min, max{1, 1};
    if (kept) {
        Rect area = screen.SafeArea();
        auto width = static_cast<float>(screen.width), height = static_cast<float>(screen.height);
        // Anchors are fractions: an area that starts at 100 on a screen 2000 wide gives 0.05.
        if (kept->xMin) min.x = area.x / width;
        if (kept->xMax) max.x = (area.x + area.width) / width;
        if (kept->yMin) min.y = area.y / height;
        if (kept->yMax) max.y = (area.y + area.height) / height;
    }
    Rectangle().Anchors(min, max);
}
