/*
 * Evaluates curves and gradients with one shared search over points sorted by x, and reads them
 * from files. Reading refuses empty or unsorted lists, because the search relies on the order. An
 * empty curve or gradient made in code gives 0 or a default colour.
 */
#include "engine/data/curves.h"

namespace {

/// Returns the value at x, interpolated between the elements before and after x.
template <class List, class PlaceOf, class ValueOf>
auto Between(const List& list, float x, PlaceOf placeOf, ValueOf valueOf) {
    // The strict comparison lets the later of two points at the same x win: with [2, 3] and [2,
    // 5], x = 2 gives 5.
    auto next = std::ranges::find_if(list, [&](auto& element) { return placeOf(element) > x; });
    if (next == list.begin()) return valueOf(list.front());
    if (next == list.end()) return valueOf(list.back());
    auto& last = *std::prev(next);
    // Here last lies at or before x and next beyond it, so the two places differ and the span is
    // not zero.
    return Lerp(valueOf(last), valueOf(*next), InverseLerp(placeOf(last), placeOf(*next), x));
}

template <class List, class PlaceOf>
void ReadLine(const Json& json, List& list, JsonReader& reader, PlaceOf placeOf) {
    reader.Read(json, list);
    if (list.empty() || !std::ranges::is_sorted(list, {}, placeOf))
        reader.Fail(json, "needs at least one point, from left to right");
}

} // namespace

float Curve::At(float x) const {
    return points.empty() ? 0
                          : Between(
                                points, x, [](auto& p) { return p.x; }, [](auto& p) { return p.y; });
}

Color Gradient::At(float x) const {
    return stops.empty() ? ::Color{}
                         : Between(
                               stops, x, [](auto& s) { return s.at; }, [](auto& s) { return s.color; });
}

void CustomField<Curve>::Read(const Json& json, Curve& curve, JsonReader& reader) {
    ReadLine(json, curve.points, reader, &Vector2::x);
}
void CustomField<Gradient>::Read(const Json& json, Gradient& gradient, JsonReader& reader) {
    ReadLine(json, gradient.stops, reader, &Gradient::Stop::at);
}
