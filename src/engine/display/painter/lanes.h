// Eight numbers at once, compiled for each kind of processor. Only for the loops over points.
#pragma once

#include "engine/math/math.h"

#include <cstdint>
#include <cstring>

namespace {

constexpr int Lanes = 8;
using Floats = float __attribute__((vector_size(32)));
using Ints = int32_t __attribute__((vector_size(32)));
using UInts = uint32_t __attribute__((vector_size(32)));

// Lane i holds i, so All(x) + Count gives eight neighbouring values starting at x.
constexpr Floats Count{0, 1, 2, 3, 4, 5, 6, 7};

inline Floats All(float v) { return Floats{v, v, v, v, v, v, v, v}; }
// The argument's type decides the lane type. All(-1) sets every bit, which makes it a mask that is
// true in all lanes, as LightOnGround needs.
inline Ints All(int v) { return Ints{v, v, v, v, v, v, v, v}; }
inline UInts All(uint32_t v) { return UInts{v, v, v, v, v, v, v, v}; }

template <class Vector>
Vector Pick(const Ints& where, const Vector& a, const Vector& b) {
    // Comparisons give -1 or 0 per lane. Both `a` and `b` are already calculated for all lanes, so
    // this picks results but skips no work.
    return where ? a : b;
}
inline Floats Min(const Floats& a, const Floats& b) { return a < b ? a : b; }
inline Floats Max(const Floats& a, const Floats& b) { return a > b ? a : b; }
inline Floats Min(const Floats& a, float b) { return Min(a, All(b)); }
inline Floats Max(const Floats& a, float b) { return Max(a, All(b)); }
inline Floats Clamp(const Floats& v, float least, float most) { return Min(Max(v, least), most); }
inline Floats Abs(const Floats& v) { return Max(v, -v); }
// `part` is not limited here: 0 gives `a`, 1 gives `b`, and values outside that range overshoot.
inline Floats Mix(const Floats& a, const Floats& b, const Floats& part) { return a + (b - a) * part; }

inline Ints ToInts(const Floats& v) { return __builtin_convertvector(v, Ints); } // towards 0
inline Floats ToFloats(const Ints& v) { return __builtin_convertvector(v, Floats); }
inline Ints Signed(const UInts& v) { return reinterpret_cast<Ints>(v); }
inline UInts Unsigned(const Ints& v) { return reinterpret_cast<UInts>(v); }

inline Floats Sqrt(const Floats& v) {
    Floats root;
    // Negative lanes give NaN, so callers that may go slightly below 0 through rounding clamp
    // first, as InSun does.
    for (int i = 0; i < Lanes; i++) root[i] = std::sqrt(v[i]);
    return root;
}
inline Floats Smoothstep(float from, float to, const Floats& v) {
    Floats part = Clamp((v - from) * (1 / (to - from)), 0, 1);
    return part * part * (3.f - 2.f * part);
}
/// e to the power of `v`, which must not be above 0.
inline Floats Power(const Floats& v) {
    // Turns e to the power of `v` into a power of two, split into a whole number and a remainder.
    // For v = -1, `two` is about -1.443, the whole part -1 and `part` -0.443. The limit of -126
    // keeps the exponent below from dropping under 1.
    Floats two = Max(v * 1.442695f, -126), part = two - ToFloats(ToInts(two)); // -1 to 0
    Floats rest = 1.f + part * (0.693147f + part * (0.240226f + part * (0.0555f + part * (0.0096f + part * 0.0013f))));
    // Builds the whole power directly as a float's exponent, which is stored with 127 added, above
    // 23 bits of fraction. For -1 that is 126, or 0.5, and 0.736 * 0.5 gives 0.368.
    Ints bits = (ToInts(two) + 127) << 23;
    return rest * reinterpret_cast<Floats>(bits);
}
/// Exact enough for ripples.
inline Floats Sine(const Floats& v) {
    // Adding half with the sign of `turns` makes the cut towards 0 round to the nearest whole
    // turn: 1.75 becomes 2, leaving -0.25.
    Floats turns = v * (0.5f / Pi), part = turns - ToFloats(ToInts(turns + Pick(turns > 0.f, All(0.5f), All(-0.5f))));
    Floats wave = part * (8.f - 16.f * Abs(part)); // part: -0.5 to 0.5
    // Bends the parabola towards a sine. A twelfth of a turn gives 0.556 before and 0.5 after.
    return wave * (0.775f + 0.225f * Abs(wave));
}

inline bool Any(const Ints& where) {
    using Parts = int64_t __attribute__((vector_size(32)));
    // Reads the eight lanes as four wider numbers, so fewer have to be combined.
    auto parts = reinterpret_cast<Parts>(where);
    return (parts[0] | parts[1] | parts[2] | parts[3]) != 0;
}

template <class Vector, class T>
Vector Load(const T* from) {
    Vector all;
    // Copying bytes works at addresses that are not aligned for a vector.
    std::memcpy(&all, from, sizeof all);
    return all;
}
template <class Vector, class T>
void Store(T* to, const Vector& all) {
    std::memcpy(to, &all, sizeof all);
}
/// Returns the entries of a table at these indices. If an entry is smaller than 32 bits, the next entries fill the
/// rest.
template <class T>
UInts Take(const T* table, const Ints& at) {
    UInts all;
    for (int i = 0; i < Lanes; i++) {
        uint32_t one;
        // Four bytes are read even for smaller entries, so they must exist after the last index
        // used. Shadow relies on this to get two neighbouring 16-bit depths at once.
        std::memcpy(&one, table + at[i], sizeof one);
        all[i] = one;
    }
    return all;
}
inline Floats Take(const float* table, const Ints& at) {
    Floats all;
    for (int i = 0; i < Lanes; i++) all[i] = table[at[i]];
    return all;
}

/// Eight positions, directions or colours.
struct Vectors {
    Floats x, y, z;

    Vectors operator+(const Vectors& o) const { return {x + o.x, y + o.y, z + o.z}; }
    Vectors operator-(const Vectors& o) const { return {x - o.x, y - o.y, z - o.z}; }
    Vectors operator*(const Vectors& o) const { return {x * o.x, y * o.y, z * o.z}; }
    Vectors operator*(const Floats& f) const { return {x * f, y * f, z * f}; }
    Floats Dot(const Vectors& o) const { return x * o.x + y * o.y + z * o.z; }
    Floats Dot(const Vector3& o) const { return x * o.x + y * o.y + z * o.z; }
};
inline Vectors All(const Vector3& v) { return {All(v.x), All(v.y), All(v.z)}; }
inline Vectors Mix(const Vectors& a, const Vectors& b, const Floats& part) { return a + (b - a) * part; }
// Works on each component, not on the length. Lit uses it to undo the squaring of colours in
// Surface.
inline Vectors Sqrt(const Vectors& v) { return {Sqrt(v.x), Sqrt(v.y), Sqrt(v.z)}; }
inline Vectors Pick(const Ints& where, const Vectors& a, const Vectors& b) {
    return {Pick(where, a.x, b.x), Pick(where, a.y, b.y), Pick(where, a.z, b.z)};
}

} // namespace
