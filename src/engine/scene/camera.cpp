/*
 * Converts points between the world, the viewport and the screen, using the current screen size
 * and the camera's transform. `Slope` gives the extent of the view at distance 1, which both
 * directions scale by depth; `ScreenToRay` builds on `ScreenToWorld`.
 */
#include "engine/scene/camera.h"

#include "engine/engine.h"

REGISTER_COMPONENT(Camera)

Vector2 Camera::ScreenSize() const {
    const ScreenInfo& screen = GetEngine().device.Screen();
    return {static_cast<float>(screen.width), static_cast<float>(screen.height)};
}

Vector2 Camera::Slope() const {
    // At 90 degrees this is 1, so a screen of 1600 by 800 gives a slope of (2, 1).
    float upright = std::tan(fieldOfView * Deg2Rad / 2);
    Vector2 size = ScreenSize();
    return {upright * size.x / size.y, upright};
}

std::optional<Vector3> Camera::WorldToViewport(const Vector3& point) const {
    Vector2 size = ScreenSize();
    if (size.x <= 0 || size.y <= 0) return std::nullopt;
    if (ofCanvas) return Vector3{point.x / size.x, point.y / size.y, point.z};
    Vector3 own = GetTransform().Rotation().Inverse() * (point - GetTransform().Position());
    if (std::abs(own.z) < 1e-6f) return std::nullopt;
    Vector2 slope = Slope();
    // Behind the camera `own.z` is negative, which mirrors the point about the centre, so callers
    // must look at z too.
    return Vector3{0.5f + own.x / (own.z * slope.x * 2), 0.5f + own.y / (own.z * slope.y * 2), own.z};
}

std::optional<Vector3> Camera::WorldToScreen(const Vector3& point) const {
    auto viewport = WorldToViewport(point);
    Vector2 size = ScreenSize();
    if (viewport) viewport = Vector3{viewport->x * size.x, viewport->y * size.y, viewport->z};
    return viewport;
}

std::optional<Vector3> Camera::ScreenToWorld(const Vector3& point) const {
    if (ofCanvas) return point;
    Vector2 size = ScreenSize();
    if (size.x <= 0 || size.y <= 0) return std::nullopt;
    Vector2 slope = Slope();
    Vector3 own{(point.x / size.x * 2 - 1) * slope.x * point.z, (point.y / size.y * 2 - 1) * slope.y * point.z,
                point.z};
    return GetTransform().Position() + GetTransform().Rotation() * own;
}

std::optional<Ray> Camera::ScreenToRay(Vector2 point) const {
    // Two points one unit apart in depth give the direction; on a canvas they differ only in z.
    auto from = ScreenToWorld({point.x, point.y, nearDistance}),
         to = ScreenToWorld({point.x, point.y, nearDistance + 1});
    if (!from || !to) return std::nullopt;
    return Ray{*from, (*to - *from).Normalized()};
}
