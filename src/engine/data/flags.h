// Enumerations whose values are sets of bits.
#pragma once

#include "engine/data/enums.h"

#include <algorithm>
#include <bit>
#include <cstdint>

namespace FlagUtils {

/// Whether the two sets have a bit in common. Never true if one of them is 0.
template <class E>
constexpr bool Has(E flags, E value) {
    return (static_cast<int64_t>(flags) & static_cast<int64_t>(value)) != 0;
}
template <class E>
constexpr E RemoveFlag(E flags, E removed) {
    return static_cast<E>(static_cast<int>(flags) & ~static_cast<int>(removed));
}
/// Returns only the lowest bit that is set.
template <class E>
constexpr E GetRightmostFlag(E flags) {
    auto bits = static_cast<uint32_t>(flags);
    return static_cast<E>(bits & -bits);
}
/// Returns 32 for 0.
constexpr int GetCountZeroBitsOnTheRight(int flags) { return std::countr_zero(static_cast<uint32_t>(flags)); }

constexpr int GetNextFlag(int flag) { return flag << 1; }
constexpr int GetPreviousFlag(int flag) { return flag >> 1; }

/// The smallest and the largest value that has a name.
template <DescribedEnum E>
E GetFirst() {
    return static_cast<E>(std::ranges::min(EnumOf<E>().values));
}
template <DescribedEnum E>
E GetLast() {
    return static_cast<E>(std::ranges::max(EnumOf<E>().values));
}

} // namespace FlagUtils
