/*
 * Calculates with angles, vectors, rotations, colours, boxes and matrices, without any shared
 * state. Angles go in and out in degrees and are converted to radians just for the trigonometric
 * functions. Where a direction is too short to normalize, the rotations built from it fall back to
 * the identity instead of dividing by zero. In products of rotations or matrices the right operand
 * acts first.
 */
#include "engine/math/math.h"

// Ends exactly on `to` and does not overshoot: from 0 to 10 in steps of 3 it gives 3, 6, 9, 10.
float MoveTowards(float from, float to, float step) {
    return std::abs(to - from) <= step ? to : from + (to > from ? step : -step);
}

// `floor` rounds towards minus infinity, so negative numbers wrap upwards too: -90 with a length
// of 360 gives 270.
float Repeat(float v, float length) {
    float r = v - std::floor(v / length) * length;
    // For a tiny negative `v`, rounding can make `r` equal to `length`, which is outside the
    // range, so it becomes 0.
    return r < length && r >= 0 ? r : 0;
}

// From 350 to 10 the difference of -340 wraps to 20. From 10 to 350 it is 340, which becomes -20.
float DeltaAngle(float from, float to) {
    float delta = Repeat(to - from, 360);
    return delta > 180 ? delta - 360 : delta;
}

int RoundToInt(float v) { return static_cast<int>(std::nearbyint(v)); }

Vector2 Vector2::Normalized() const {
    float length = Magnitude();
    return length > 1e-5f ? *this / length : Vector2{};
}

Vector3 Vector3::Normalized() const {
    float length = Magnitude();
    return length > 1e-5f ? *this / length : Vector3{};
}

Vector3 MoveTowards(const Vector3& from, const Vector3& to, float step) {
    Vector3 way = to - from;
    float length = way.Magnitude();
    // A negative step moves away from `to`. The test for 0 then prevents a division by zero when
    // both points are the same.
    return length <= step || length == 0 ? to : from + way * (step / length);
}

float Angle(const Vector3& a, const Vector3& b) {
    float lengths = std::sqrt(a.SqrMagnitude() * b.SqrMagnitude());
    // Rounding can push the cosine slightly past 1, where `acos` would return NaN, hence the
    // clamp. A vector of length 0 gives the angle 0.
    return lengths < 1e-15f ? 0 : std::acos(std::clamp(a.Dot(b) / lengths, -1.f, 1.f)) * Rad2Deg;
}

// Positive if the cross product points to the side of `axis`: from forward to right about up is
// +90.
float SignedAngle(const Vector3& from, const Vector3& to, const Vector3& axis) {
    return Angle(from, to) * (axis.Dot(from.Cross(to)) < 0 ? -1.f : 1.f);
}

// Dividing by the squared length lets `normal` have any length. If it is almost zero, there is no
// plane and `v` stays as it is.
Vector3 ProjectOnPlane(const Vector3& v, const Vector3& normal) {
    float square = normal.SqrMagnitude();
    return square < 1e-15f ? v : v - normal * (v.Dot(normal) / square);
}

Quaternion Quaternion::Euler(const Vector3& degrees) {
    const Vector3 half = degrees * (Deg2Rad / 2);
    return Quaternion{0, std::sin(half.y), 0, std::cos(half.y)} * Quaternion{std::sin(half.x), 0, 0, std::cos(half.x)} *
           Quaternion{0, 0, std::sin(half.z), std::cos(half.z)};
}

// An axis too short to normalize gives no rotation.
Quaternion Quaternion::AngleAxis(float degrees, const Vector3& axis) {
    Vector3 n = axis.Normalized() * std::sin(degrees * Deg2Rad / 2);
    return n == Vector3{} ? Quaternion{} : Quaternion{n.x, n.y, n.z, std::cos(degrees * Deg2Rad / 2)};
}

namespace {

// Turns three perpendicular axes of length 1 into a quaternion. Each branch first finds a
// component that is at least 0.5, as s / 4, and gets the others by dividing by `s`. One formula
// for all cases would divide by almost zero for some rotations.
Quaternion FromAxes(const Vector3& r, const Vector3& u, const Vector3& f) {
    float trace = r.x + u.y + f.z;
    if (trace > 0) {
        float s = std::sqrt(trace + 1) * 2;
        return {(u.z - f.y) / s, (f.x - r.z) / s, (r.y - u.x) / s, s / 4};
    }
    if (r.x > u.y && r.x > f.z) {
        float s = std::sqrt(1 + r.x - u.y - f.z) * 2;
        return {s / 4, (u.x + r.y) / s, (f.x + r.z) / s, (u.z - f.y) / s};
    }
    if (u.y > f.z) {
        float s = std::sqrt(1 + u.y - r.x - f.z) * 2;
        return {(u.x + r.y) / s, s / 4, (f.y + u.z) / s, (f.x - r.z) / s};
    }
    float s = std::sqrt(1 + f.z - r.x - u.y) * 2;
    return {(f.x + r.z) / s, (f.y + u.z) / s, s / 4, (r.y - u.x) / s};
}

} // namespace

Quaternion Quaternion::LookRotation(const Vector3& forward, const Vector3& up) {
    Vector3 f = forward.Normalized();
    if (f == Vector3{}) return {};
    Vector3 r = up.Cross(f).Normalized();
    // `forward` is parallel to `up`, so no right axis follows from them. Takes the shortest turn
    // instead.
    if (r == Vector3{}) return FromToRotation(Vector3::Forward(), f);
    // `up` need not be perpendicular to `forward`: the real up axis is calculated from the other
    // two.
    return FromAxes(r, f.Cross(r), f).Normalized();
}

Quaternion Quaternion::FromToRotation(const Vector3& from, const Vector3& to) {
    Vector3 a = from.Normalized(), b = to.Normalized();
    float dot = a.Dot(b);
    if (dot > 0.999999f) return {};
    // For opposite directions the cross product and 1 + dot both vanish. Any axis perpendicular to
    // `a` will do for the half turn, so it is crossed with an axis that is not nearly parallel to
    // it.
    if (dot < -0.999999f) {
        Vector3 side = a.Cross(std::abs(a.x) < 0.9f ? Vector3::Right() : Vector3::Up());
        return AngleAxis(180, side);
    }
    Vector3 c = a.Cross(b);
    // The cross product has the length sin and `dot` is cos, so normalizing gives the half angle.
    // For 90° the parts are 1 and 1, which become sin 45° and cos 45°.
    return Quaternion{c.x, c.y, c.z, 1 + dot}.Normalized();
}

Quaternion Quaternion::operator*(const Quaternion& o) const {
    return {w * o.x + x * o.w + y * o.z - z * o.y, w * o.y + y * o.w + z * o.x - x * o.z,
            w * o.z + z * o.w + x * o.y - y * o.x, w * o.w - x * o.x - y * o.y - z * o.z};
}

// Gives the same result as multiplying by the quaternion and its inverse, with fewer steps. Holds
// only for a quaternion of length 1.
Vector3 Quaternion::operator*(const Vector3& v) const {
    Vector3 q{x, y, z};
    Vector3 t = q.Cross(v) * 2;
    return v + t * w + q.Cross(t);
}

Quaternion Quaternion::Normalized() const {
    float length = std::sqrt(x * x + y * y + z * z + w * w);
    return length < 1e-9f ? Quaternion{} : Quaternion{x / length, y / length, z / length, w / length};
}

Vector3 Quaternion::EulerAngles() const {
    // Rounding may leave the range that `asin` accepts.
    float sinX = std::clamp(2 * (w * x - y * z), -1.f, 1.f);
    Vector3 e;
    if (std::abs(sinX) > 0.99999f) { // straight up or down: only the sum of the other two angles is known
        e = {std::copysign(90.f, sinX), 2 * std::atan2(y, w) * Rad2Deg, 0};
    } else {
        e = {std::asin(sinX) * Rad2Deg, std::atan2(2 * (w * y + x * z), 1 - 2 * (x * x + y * y)) * Rad2Deg,
             std::atan2(2 * (w * z + x * y), 1 - 2 * (x * x + z * z)) * Rad2Deg};
    }
    // Negative angles wrap, so a pitch of -90 is returned as 270.
    return {Repeat(e.x, 360), Repeat(e.y, 360), Repeat(e.z, 360)};
}

Quaternion Slerp(const Quaternion& a, const Quaternion& b, float t) {
    t = Clamp01(t);
    float dot = a.x * b.x + a.y * b.y + a.z * b.z + a.w * b.w;
    // A quaternion and its negative are the same rotation. Flipping `b` when the dot is negative
    // takes the shorter way.
    float sign = dot < 0 ? -1.f : 1.f;
    dot = std::abs(dot);
    float wa = 1 - t, wb = t;
    // For nearly equal rotations `s` is close to 0, so the linear weights stay in use, and
    // normalizing corrects the length.
    if (dot < 0.9995f) {
        float angle = std::acos(dot), s = std::sin(angle);
        wa = std::sin((1 - t) * angle) / s;
        wb = std::sin(t * angle) / s;
    }
    wb *= sign;
    return Quaternion{a.x * wa + b.x * wb, a.y * wa + b.y * wb, a.z * wa + b.z * wb, a.w * wa + b.w * wb}.Normalized();
}

// The quotient is the share of the way: 30 of 90 degrees is a third. `Slerp` limits it to 1, so
// the turn does not go past `to`.
Quaternion RotateTowards(const Quaternion& from, const Quaternion& to, float degrees) {
    float angle = Angle(from, to);
    return angle == 0 ? to : Slerp(from, to, degrees / angle);
}

float Angle(const Quaternion& a, const Quaternion& b) {
    float dot = std::min(std::abs(a.x * b.x + a.y * b.y + a.z * b.z + a.w * b.w), 1.f);
    // The dot is the cosine of half the angle, hence the 2. Differences below about 0.16° count as
    // 0, and `RotateTowards` then returns its target.
    return dot > 0.999999f ? 0 : std::acos(dot) * 2 * Rad2Deg;
}

std::optional<Color> Color::Parse(std::string_view hex) {
    if ((hex.size() != 7 && hex.size() != 9) || hex[0] != '#') return {};
    float parts[4] = {1, 1, 1, 1};
    // Runs three times for 7 characters and four times for 9. Without the last pair, alpha keeps
    // its 1.
    for (size_t i = 0; i + 1 < hex.size() / 2 + 1; i++) {
        int value = 0;
        for (char c : hex.substr(1 + 2 * i, 2)) {
            // Setting bit 32 turns capital letters into small ones. Any other character gives -1
            // and ends the parsing without a colour.
            int digit = c >= '0' && c <= '9' ? c - '0' : (c | 32) >= 'a' && (c | 32) <= 'f' ? (c | 32) - 'a' + 10 : -1;
            if (digit < 0) return {};
            value = value * 16 + digit;
        }
        parts[i] = value / 255.f;
    }
    return Color{parts[0], parts[1], parts[2], parts[3]};
}

std::string Color::ToHex() const {
    static const char* digits = "0123456789ABCDEF";
    std::string text = "#";
    for (float part : {r, g, b, a}) {
        // 0.5 becomes 127.5, which rounds to the even 128 and is written as "80".
        int value = RoundToInt(Clamp01(part) * 255);
        text += digits[value / 16];
        text += digits[value % 16];
    }
    // Leaves out alpha only if it is exactly 1. 0.999 also rounds to "FF", but keeps its digits.
    if (a == 1) text.resize(7);
    return text;
}

bool Bounds::Contains(const Vector3& p) const {
    Vector3 d = p - center;
    return std::abs(d.x) <= extents.x && std::abs(d.y) <= extents.y && std::abs(d.z) <= extents.z;
}

// Boxes meet if their centres are no further apart than the sum of the half sizes on each axis.
// Touching counts.
bool Bounds::Intersects(const Bounds& o) const {
    Vector3 d = o.center - center, sum = extents + o.extents;
    return std::abs(d.x) <= sum.x && std::abs(d.y) <= sum.y && std::abs(d.z) <= sum.z;
}

// Default bounds are a point at the origin, which stays included. To enclose a set of points,
// start with bounds at the first one.
void Bounds::Encapsulate(const Vector3& p) {
    Vector3 min = Min(), max = Max();
    *this = FromMinMax({std::min(min.x, p.x), std::min(min.y, p.y), std::min(min.z, p.z)},
                       {std::max(max.x, p.x), std::max(max.y, p.y), std::max(max.z, p.z)});
}

void Bounds::Encapsulate(const Bounds& o) {
    Encapsulate(o.Min());
    Encapsulate(o.Max());
}

Vector3 Bounds::ClosestPoint(const Vector3& p) const {
    Vector3 min = Min(), max = Max();
    return {std::clamp(p.x, min.x, max.x), std::clamp(p.y, min.y, max.y), std::clamp(p.z, min.z, max.z)};
}

// Scales first, then rotates, then moves. The first three columns are the rotated axes times their
// scale, the last is the position. `rotation` must have length 1.
Matrix34 Matrix34::Trs(const Vector3& position, const Quaternion& rotation, const Vector3& scale) {
    const auto& [x, y, z, w] = rotation;
    const Vector3 &p = position, &s = scale;
    return {{{s.x * (1 - 2 * (y * y + z * z)), s.y * 2 * (x * y - z * w), s.z * 2 * (x * z + y * w), p.x},
             {s.x * 2 * (x * y + z * w), s.y * (1 - 2 * (x * x + z * z)), s.z * 2 * (y * z - x * w), p.y},
             {s.x * 2 * (x * z - y * w), s.y * 2 * (y * z + x * w), s.z * (1 - 2 * (x * x + y * y)), p.z}}};
}

Matrix34 Matrix34::operator*(const Matrix34& o) const {
    Matrix34 result;
    for (int row = 0; row < 3; row++)
        for (int column = 0; column < 4; column++)
            result.m[row][column] = m[row][0] * o.m[0][column] + m[row][1] * o.m[1][column] +
                                    m[row][2] * o.m[2][column] + (column == 3 ? m[row][3] : 0);
    return result;
}

// Leaves out the position, as moving does not change a direction, but scale still applies.
Vector3 Matrix34::Direction(const Vector3& d) const {
    return {m[0][0] * d.x + m[0][1] * d.y + m[0][2] * d.z, m[1][0] * d.x + m[1][1] * d.y + m[1][2] * d.z,
            m[2][0] * d.x + m[2][1] * d.y + m[2][2] * d.z};
}

Vector3 Matrix34::Point(const Vector3& p) const { return Direction(p) + Position(); }

// The rows of the inverse are cross products of the columns divided by the determinant, so unequal
// scales are undone too.
Matrix34 Matrix34::Inverse() const {
    Vector3 r{m[0][0], m[1][0], m[2][0]}, u{m[0][1], m[1][1], m[2][1]}, f{m[0][2], m[1][2], m[2][2]};
    Vector3 uf = u.Cross(f), fr = f.Cross(r), ru = r.Cross(u);
    float determinant = r.Dot(uf);
    // A scale of 0 on some axis cannot be undone. The result is then the identity.
    if (determinant == 0) return {};
    uf = uf / determinant;
    fr = fr / determinant;
    ru = ru / determinant;
    Vector3 t = Position();
    // The last column takes the position through the inverted axes and negates it, which undoes
    // the move.
    return {{{uf.x, uf.y, uf.z, -uf.Dot(t)}, {fr.x, fr.y, fr.z, -fr.Dot(t)}, {ru.x, ru.y, ru.z, -ru.Dot(t)}}};
}
