/*
 * Tests and measures ellipses, turns a grid of heights into triangles and limits angles.
 */
#include "engine/math/geometry.h"

// Scales the ellipse to a circle of radius 1: with a width of 4, a point 2 to the right of the
// centre has dx = 1 and lies on the edge.
bool Ellipse::Contains(Vector2 point) const {
    float dx = (point.x - x) / (width / 2), dy = (point.y - y) / (height / 2);
    return dx * dx + dy * dy <= 1;
}

float Ellipse::Circumference() const {
    float a = width / 2, b = height / 2;
    return Pi * (3 * (a + b) - std::sqrt((3 * a + b) * (a + 3 * b))); // Ramanujan's first approximation
}

std::vector<Vector3> TerrainTriangles(std::span<const float> heights, int columns, Vector2 size) {
    // Rounds down, so heights that do not fill a last row are ignored.
    int rows = columns > 0 ? static_cast<int>(heights.size()) / columns : 0;
    if (columns < 2 || rows < 2)
        throw std::invalid_argument("A terrain needs at least two rows and two columns of heights");
    auto point = [&](int column, int row) -> Vector3 {
        // With 3 columns and a size of 10, x is -5, 0 and 5.
        return {(column / (columns - 1.f) - 0.5f) * size.x, heights[static_cast<size_t>(row) * columns + column],
                (row / (rows - 1.f) - 0.5f) * size.y};
    };
    std::vector<Vector3> corners;
    for (int row = 0; row + 1 < rows; row++)
        for (int column = 0; column + 1 < columns; column++) {
            Vector3 a = point(column, row), b = point(column, row + 1), c = point(column + 1, row + 1),
                    d = point(column + 1, row);
            // Cuts along the flatter diagonal, so that ridges and ditches keep their shape.
            if (std::abs(a.y - c.y) <= std::abs(b.y - d.y)) corners.insert(corners.end(), {a, b, c, a, c, d});
            else corners.insert(corners.end(), {a, b, d, b, c, d});
        }
    return corners;
}

// Compares the shortest ways to both limits, so angles may be given in any turn. For -20 to 20,
// 350 is 10 past `min` and 30 before `max`, and is returned unchanged. 90 is nearer to `max` and
// gives 20.
float AngleUtils::ClampAngle(float angle, float min, float max) {
    float toMin = DeltaAngle(angle, min), toMax = DeltaAngle(angle, max);
    if (toMin <= 0 && toMax >= 0) return angle;
    return std::abs(toMin) < std::abs(toMax) ? min : max;
}
