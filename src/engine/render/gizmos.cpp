/*
 * Collects dots for three circles around a centre, one in each plane of two axes: 64 angles give
 * 192 points per call.
 */
#include "engine/render/gizmos.h"

void Gizmos::WireSphere(const Vector3& center, float radius, const Color& color) {
    if (!shown) return;
    constexpr int Dots = 64;
    for (int i = 0; i < Dots; i++) {
        float angle = 2 * Pi * static_cast<float>(i) / Dots, a = std::cos(angle) * radius, b = std::sin(angle) * radius;
        for (const Vector3& point : {Vector3{a, b, 0}, Vector3{a, 0, b}, Vector3{0, a, b}})
            points_.push_back({center + point, 0.02f + radius * 0.02f, 0, color});
    }
}
