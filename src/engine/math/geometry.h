// Shapes and angles.
#pragma once

#include "engine/data/math_fields.h"

/// An ellipse with its centre at x, y.
struct Ellipse {
    float x = 0, y = 0, width = 0, height = 0;

    Ellipse() = default;
    Ellipse(float x, float y, float width, float height) : x(x), y(y), width(width), height(height) {}
    Ellipse(Vector2 center, Vector2 size) : Ellipse(center.x, center.y, size.x, size.y) {}
    /// Takes x and y of the rectangle as the centre, not as a corner.
    explicit Ellipse(const Rect& rect) : Ellipse(rect.x, rect.y, rect.width, rect.height) {}

    bool operator==(const Ellipse&) const = default;
    /// Points on the edge count as inside.
    bool Contains(Vector2 point) const;
    float Area() const { return Pi * width * height / 4; }
    float Circumference() const;
    /// The point on the edge in the direction of `normalized`, a vector of length 1.
    Vector2 NormalizedToPointOnEllipse(Vector2 normalized) const {
        return Vector2{x, y} + normalized * Vector2{width / 2, height / 2};
    }
};

/// Returns the three corners of each triangle of a terrain, clockwise as seen from above. Each row has `columns`
/// heights, starting at the corner with the lowest x and z. The middle of the terrain is at the origin.
std::vector<Vector3> TerrainTriangles(std::span<const float> heights, int columns, Vector2 size);

namespace AngleUtils {
/// Limits an angle to the range from `min` up to `max`, which is at most 180° wide. All angles are in degrees.
float ClampAngle(float angle, float min, float max);
} // namespace AngleUtils

/// Edges that touch count as inside.
inline bool IsInside(const Rect& inside, const Rect& outer) {
    return inside.x >= outer.x && inside.x + inside.width <= outer.x + outer.width && inside.y >= outer.y &&
           inside.y + inside.height <= outer.y + outer.height;
}
