// What lights and hides the points in each part of the screen. Where no graphics card draws, an `if` is worked out for
// every point; so each part has a program without what it doesn't need.
#pragma once

#include "engine/display/clearing.h"
#include "engine/display/picture.h"

struct ScreenNeeds {
    enum Water { None, FromAbove, FromBelow };

    bool lamp = false, lanterns = false;
    Water water = None;
    bool torch = false;
    auto operator<=>(const ScreenNeeds&) const = default;
};

struct ScreenPart {
    int left, bottom, width, height; // pixels
    ScreenNeeds needs;
};

/// From the eye to the middle of the screen, and from there to its edges.
struct ScreenRays {
    Vector3 forward, side, top;
    ScreenRays(const Picture::View& view, float aspect);
    /// -1 to 1 from the left and from below. 1 m ahead.
    Vector3 At(float x, float y) const { return forward + side * x + top * y; }
};

std::vector<ScreenPart> PartsOfScreen(const Picture& picture, const Water& water, float aspect, int width, int height);
