/*
 * Draws whole numbers and points in a circle from one 32-bit generator.
 */
#include "engine/math/random.h"

int SystemRandomProvider::Range(int min, int max) {
    if (max <= min) return min;
    // Unsigned, as `max - min` could overflow an `int`.
    uint64_t length = static_cast<uint32_t>(max) - static_cast<uint32_t>(min);
    // Keeps the upper 32 bits of the product: a draw of 2^31 with length 10 gives 5.
    return static_cast<int>(static_cast<uint32_t>(min) + static_cast<uint32_t>(generator_() * length >> 32));
}

Vector2 SystemRandomProvider::GetNormalizedVector2() {
    for (;;) {
        Vector2 point{Range(-1.f, 1.f), Range(-1.f, 1.f)};
        // Points in the corners of the square are drawn again, which keeps the circle evenly
        // filled.
        if (point.SqrMagnitude() <= 1) return point;
    }
}

float Range::Random(IRandomProvider& random) const { return random.Range(min, max); }
