// Numbers and colours that depend on a number x, such as the time.
#pragma once

#include "engine/data/math_fields.h"

/// Straight lines from point to point. Before the first point and after the last, the value stays the same.
struct Curve {
    std::vector<Vector2> points;

    float At(float x) const;
};
struct Gradient {
    struct Stop {
        float at = 0;
        ::Color color;
        FIELDS(Stop, at, color)
    };
    std::vector<Stop> stops;

    ::Color At(float x) const;
};

/// Files write [[0, 1], [0.5, 0.2], [1, 1]].
template <>
struct CustomField<Curve> {
    static constexpr std::string_view Name = "curve";
    static void Read(const Json& json, Curve& curve, JsonReader& reader);
    static Json Write(const Curve& curve) { return ToJson(curve.points); }
};
/// Files write [[0, "ink"], [1, "glass"]].
template <>
struct CustomField<Gradient> {
    static constexpr std::string_view Name = "gradient";
    static void Read(const Json& json, Gradient& gradient, JsonReader& reader);
    static Json Write(const Gradient& gradient) { return ToJson(gradient.stops); }
};
