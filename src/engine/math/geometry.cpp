#include "engine/math/geometry.h"

bool Ellipse::Contains(Vector2 point) const {
    float dx = (point.x - x) / (width / 2), dy = (point.y - y) / (height / 2);
    return dx * dx + dy * dy <= 1;
}

float Ellipse::Circumference() const {
    float a = width / 2, b = height / 2;
    return Pi * (3 * (a + b) - std::sqrt((3 * a + b) * (a + 3 * b))); // Ramanujan's first approximation
}

float AngleUtils::ClampAngle(float angle, float min, float max) {
    float toMin = DeltaAngle(angle, min), toMax = DeltaAngle(angle, max);
    if (toMin <= 0 && toMax >= 0) return angle;
    return std::abs(toMin) < std::abs(toMax) ? min : max;
}
