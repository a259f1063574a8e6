// The fields that a record had in each version of the game. The game still reads files of all versions.
//
//     FIELDS(DoorState, Uid, Index, Opened, Locked, (Owner, Since(1, 4)))
//
// A file contains only values, no names: the fields that its version had, in this order. That is why a new field gets
// `Since` with its first version, a removed field stays and gets `Until`, and no field ever changes its place or type.
#pragma once

#include "engine/data/fields.h"
#include "engine/data/version.h"

/// A version as a number of 12 bits, so that a `Mark` has room for two.
constexpr uint32_t LayoutOf(const Version& version) {
    int major = std::clamp(version.major, 0, 9), minor = std::clamp(version.minor, 0, 99),
        patch = std::clamp(version.patch, 0, 9);
    return std::min(static_cast<uint32_t>(major * 1000 + minor * 10 + patch), 4095u);
}
constexpr Version VersionOf(uint32_t layout) {
    int number = static_cast<int>(layout);
    return {number / 1000, number / 10 % 100, number % 10};
}
constexpr uint32_t NewestLayout = 4095;

namespace layout_detail {
constexpr uint32_t SinceMark = FirstOwnMark, UntilMark = FirstOwnMark << 12; // 12 bits each
consteval uint32_t Exactly(int major, int minor, int patch) {
    Version version{major, minor, patch};
    if (VersionOf(LayoutOf(version)) != version) throw "no room for this version";
    return LayoutOf(version);
}
} // namespace layout_detail

/// The first version that has the field.
consteval Mark Since(int major, int minor, int patch = 0) {
    return {layout_detail::Exactly(major, minor, patch) * layout_detail::SinceMark};
}
/// The first version without the field.
consteval Mark Until(int major, int minor, int patch = 0) {
    return {layout_detail::Exactly(major, minor, patch) * layout_detail::UntilMark};
}

constexpr uint32_t SinceOf(const Field& field) { return field.marks / layout_detail::SinceMark % 4096; }
/// 0 if the field still exists.
constexpr uint32_t UntilOf(const Field& field) { return field.marks / layout_detail::UntilMark; }
constexpr bool IsIn(const Field& field, uint32_t layout) {
    return SinceOf(field) <= layout && (!UntilOf(field) || layout < UntilOf(field));
}

/// The versions in which the layout of a record, or of anything inside it, has changed. The newest comes first, 0.0.0
/// last.
std::vector<Version> LayoutsOf(const TypeInfo& type);
