// Shapes and angles.
#pragma once

#include "engine/data/math_fields.h"

/// By its centre and its whole extents along x and y.
struct Ellipse {
    float x = 0, y = 0, width = 0, height = 0;

    Ellipse() = default;
    Ellipse(float x, float y, float width, float height) : x(x), y(y), width(width), height(height) {}
    Ellipse(Vector2 center, Vector2 size) : Ellipse(center.x, center.y, size.x, size.y) {}
    /// Takes the four numbers as they are.
    explicit Ellipse(const Rect& rect) : Ellipse(rect.x, rect.y, rect.width, rect.height) {}

    bool operator==(const Ellipse&) const = default;
    /// Its edge belongs to it.
    bool Contains(Vector2 point) const;
    float Area() const { return Pi * width * height / 4; }
    float Circumference() const;
    /// The point of its edge in the direction of a vector of length 1.
    Vector2 NormalizedToPointOnEllipse(Vector2 normalized) const {
        return Vector2{x, y} + normalized * Vector2{width / 2, height / 2};
    }
};

/// The triangles of a piece of ground, three corners each, that run clockwise for who looks from above. It has
/// `columns` heights a row, from the corner with the lowest x and z on, and is centred on the origin.
std::vector<Vector3> TerrainTriangles(std::span<const float> heights, int columns, Vector2 size);

namespace AngleUtils {
/// The angle itself if it lies on the way up from `min` to `max`, else the nearer of the two. In degrees.
float ClampAngle(float angle, float min, float max);
} // namespace AngleUtils

/// Edges that touch count as inside.
inline bool IsInside(const Rect& inside, const Rect& outer) {
    return inside.x >= outer.x && inside.x + inside.width <= outer.x + outer.width && inside.y >= outer.y &&
           inside.y + inside.height <= outer.y + outer.height;
}
