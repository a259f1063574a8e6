// Vectors, rotations and basic shapes. Left-handed: x is right, y up, z forward.
#pragma once

#include <cmath>
#include <optional>
#include <string>

constexpr float Pi = 3.14159265358979f;
constexpr float Deg2Rad = Pi / 180.f;
constexpr float Rad2Deg = 180.f / Pi;

inline float Clamp01(float v) { return v < 0 ? 0 : v > 1 ? 1 : v; }
inline float Lerp(float a, float b, float t) { return a + (b - a) * Clamp01(t); }
inline float InverseLerp(float a, float b, float v) { return a == b ? 0 : Clamp01((v - a) / (b - a)); }
float MoveTowards(float from, float to, float step);
/// Wraps any number into [0, length).
float Repeat(float v, float length);
/// The shortest way from one angle to another, in (-180, 180].
float DeltaAngle(float from, float to);
int RoundToInt(float v); // rounds halves to the even number

struct Vector2 {
    float x = 0, y = 0;

    bool operator==(const Vector2&) const = default;
    Vector2 operator+(Vector2 o) const { return {x + o.x, y + o.y}; }
    Vector2 operator-(Vector2 o) const { return {x - o.x, y - o.y}; }
    Vector2 operator-() const { return {-x, -y}; }
    Vector2 operator*(float f) const { return {x * f, y * f}; }
    Vector2 operator*(Vector2 o) const { return {x * o.x, y * o.y}; }
    Vector2 operator/(float f) const { return {x / f, y / f}; }
    Vector2& operator+=(Vector2 o) { return *this = *this + o; }
    Vector2& operator-=(Vector2 o) { return *this = *this - o; }
    float SqrMagnitude() const { return x * x + y * y; }
    float Magnitude() const { return std::sqrt(SqrMagnitude()); }
    /// Length 1, or zero for a vector too short to have a direction.
    Vector2 Normalized() const;
};

struct Vector3 {
    float x = 0, y = 0, z = 0;

    static constexpr Vector3 Zero() { return {}; }
    static constexpr Vector3 One() { return {1, 1, 1}; }
    static constexpr Vector3 Up() { return {0, 1, 0}; }
    static constexpr Vector3 Right() { return {1, 0, 0}; }
    static constexpr Vector3 Forward() { return {0, 0, 1}; }

    bool operator==(const Vector3&) const = default;
    Vector3 operator+(const Vector3& o) const { return {x + o.x, y + o.y, z + o.z}; }
    Vector3 operator-(const Vector3& o) const { return {x - o.x, y - o.y, z - o.z}; }
    Vector3 operator-() const { return {-x, -y, -z}; }
    Vector3 operator*(float f) const { return {x * f, y * f, z * f}; }
    Vector3 operator*(const Vector3& o) const { return {x * o.x, y * o.y, z * o.z}; }
    Vector3 operator/(float f) const { return {x / f, y / f, z / f}; }
    Vector3& operator+=(const Vector3& o) { return *this = *this + o; }
    Vector3& operator-=(const Vector3& o) { return *this = *this - o; }
    Vector3& operator*=(float f) { return *this = *this * f; }
    float Dot(const Vector3& o) const { return x * o.x + y * o.y + z * o.z; }
    Vector3 Cross(const Vector3& o) const { return {y * o.z - z * o.y, z * o.x - x * o.z, x * o.y - y * o.x}; }
    float SqrMagnitude() const { return Dot(*this); }
    float Magnitude() const { return std::sqrt(SqrMagnitude()); }
    /// Length 1, or zero for a vector too short to have a direction.
    Vector3 Normalized() const;
    /// The same vector without its height.
    constexpr Vector3 Flat() const { return {x, 0, z}; }
};
inline Vector3 operator*(float f, const Vector3& v) { return v * f; }
inline float Distance(const Vector3& a, const Vector3& b) { return (a - b).Magnitude(); }
inline float Distance(Vector2 a, Vector2 b) { return (a - b).Magnitude(); }
inline Vector3 Lerp(const Vector3& a, const Vector3& b, float t) { return a + (b - a) * Clamp01(t); }
inline Vector2 Lerp(Vector2 a, Vector2 b, float t) { return a + (b - a) * Clamp01(t); }
Vector3 MoveTowards(const Vector3& from, const Vector3& to, float step);
/// Degrees between two directions, 0 to 180.
float Angle(const Vector3& a, const Vector3& b);
float SignedAngle(const Vector3& from, const Vector3& to, const Vector3& axis);
Vector3 ProjectOnPlane(const Vector3& v, const Vector3& normal);

struct Quaternion {
    float x = 0, y = 0, z = 0, w = 1;

    static constexpr Quaternion Identity() { return {}; }
    /// In degrees. The rotations are about z, then x, then y.
    static Quaternion Euler(const Vector3& degrees);
    static Quaternion Euler(float x, float y, float z) { return Euler({x, y, z}); }
    static Quaternion AngleAxis(float degrees, const Vector3& axis);
    static Quaternion LookRotation(const Vector3& forward, const Vector3& up = Vector3::Up());
    static Quaternion FromToRotation(const Vector3& from, const Vector3& to);

    bool operator==(const Quaternion&) const = default;
    Quaternion operator*(const Quaternion& o) const;
    Vector3 operator*(const Vector3& v) const;
    Quaternion Inverse() const { return {-x, -y, -z, w}; }
    Quaternion Normalized() const;
    /// Each angle is in [0, 360).
    Vector3 EulerAngles() const;
};
/// Takes the shorter way around.
Quaternion Slerp(const Quaternion& a, const Quaternion& b, float t);
Quaternion RotateTowards(const Quaternion& from, const Quaternion& to, float degrees);
float Angle(const Quaternion& a, const Quaternion& b);

struct Color {
    float r = 1, g = 1, b = 1, a = 1;
    bool operator==(const Color&) const = default;
    Color WithAlpha(float alpha) const { return {r, g, b, alpha}; }
    /// "#RRGGBB" or "#RRGGBBAA".
    static std::optional<Color> Parse(std::string_view hex);
    std::string ToHex() const;
};
inline Color Lerp(const Color& a, const Color& b, float t) {
    return {Lerp(a.r, b.r, t), Lerp(a.g, b.g, t), Lerp(a.b, b.b, t), Lerp(a.a, b.a, t)};
}

/// A box along the axes, given by its centre and half its size.
struct Bounds {
    Vector3 center, extents;

    static Bounds FromMinMax(const Vector3& min, const Vector3& max) { return {(min + max) / 2, (max - min) / 2}; }
    bool operator==(const Bounds&) const = default;
    Vector3 Min() const { return center - extents; }
    Vector3 Max() const { return center + extents; }
    Vector3 Size() const { return extents * 2; }
    bool Contains(const Vector3& p) const;
    bool Intersects(const Bounds& o) const;
    void Encapsulate(const Vector3& p);
    void Encapsulate(const Bounds& o);
    Vector3 ClosestPoint(const Vector3& p) const;
};

/// A rectangle, given by its lower left corner and its size.
struct Rect {
    float x = 0, y = 0, width = 0, height = 0;
    bool operator==(const Rect&) const = default;
    Vector2 Center() const { return {x + width / 2, y + height / 2}; }
    bool Contains(Vector2 p) const { return p.x >= x && p.x < x + width && p.y >= y && p.y < y + height; }
};

struct Ray {
    Vector3 origin, direction;
    Vector3 At(float distance) const { return origin + direction * distance; }
};

/// Moves, rotates and scales: three rows of a 4 × 4 matrix whose last row is 0 0 0 1.
struct Matrix34 {
    float m[3][4] = {{1, 0, 0, 0}, {0, 1, 0, 0}, {0, 0, 1, 0}};

    static Matrix34 Trs(const Vector3& position, const Quaternion& rotation, const Vector3& scale);
    Matrix34 operator*(const Matrix34& o) const;
    Vector3 Point(const Vector3& p) const;
    Vector3 Direction(const Vector3& d) const;
    Matrix34 Inverse() const;
    Vector3 Position() const { return {m[0][3], m[1][3], m[2][3]}; }
};
