// Looks at the world.
#pragma once

#include "engine/scene/scene_object.h"

/// Looks along its transform's forward axis. Points of the screen are in pixels from the lower left corner; points of
/// the viewport go from (0, 0) to (1, 1). Their z is the distance from the camera's plane, which is negative behind it.
/// Works without a display.
class Camera final : public Component {
public:
    float fieldOfView = 60; // degrees, from top to bottom
    float nearDistance = 0.07f, farDistance = 500;
    uint32_t cullingMask = Layers::All; // one bit for each layer that it sees
    /// Whether the camera looks at a canvas, where one unit of the world is one pixel.
    bool ofCanvas = false;

    /// In pixels.
    Vector2 ScreenSize() const;

    /// None for a point in the camera's own plane, because it has no place on the screen.
    std::optional<Vector3> WorldToViewport(const Vector3& point) const;
    std::optional<Vector3> WorldToScreen(const Vector3& point) const;
    /// None while the screen has no size.
    std::optional<Vector3> ScreenToWorld(const Vector3& point) const;
    std::optional<Ray> ScreenToRay(Vector2 point) const;

    DERIVED_FIELDS(Camera, Component, fieldOfView, nearDistance, farDistance, ofCanvas)

private:
    /// Returns half the width and half the height of the view at distance 1.
    Vector2 Slope() const;
};
