// How files write vectors and similar types: [x, y, z], colours as "#RRGGBB", rotations as Euler angles.
#pragma once

#include "engine/data/fields.h"
#include "engine/math/math.h"

FIELDS_OF(Vector2, x, y)
FIELDS_OF(Vector3, x, y, z)
FIELDS_OF(Rect, x, y, width, height)

template <>
struct CustomField<Color> {
    static constexpr std::string_view Name = "colour";
    static void Read(const Json& json, Color& value, JsonReader& reader);
    static Json Write(const Color& value) { return value.ToHex(); }
};

/// [x, y, z] in degrees, or [x, y, z, w] for the quaternion itself.
template <>
struct CustomField<Quaternion> {
    static constexpr std::string_view Name = "rotation";
    static void Read(const Json& json, Quaternion& value, JsonReader& reader);
    static Json Write(const Quaternion& value);
};

/// A box, by its centre and its full size.
template <>
struct CustomField<Bounds> {
    static constexpr std::string_view Name = "box";
    static void Read(const Json& json, Bounds& value, JsonReader& reader);
    static Json Write(const Bounds& value);
};

extern template const TypeInfo& TypeOf<Vector2>();
extern template const TypeInfo& TypeOf<Vector3>();
extern template const TypeInfo& TypeOf<Quaternion>();
extern template const TypeInfo& TypeOf<Color>();
