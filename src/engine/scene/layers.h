// Layers group scene objects for casts, collisions and cameras.
#pragma once

#include <cstdint>
#include <initializer_list>
#include <string_view>

namespace Layers {

/// Returns the layer's number, or −1 for an unknown name.
int ByName(std::string_view name);
std::string_view NameOf(int layer);
/// Returns one bit for each known name.
uint32_t Mask(std::initializer_list<std::string_view> names);
constexpr uint32_t All = ~0u;
constexpr bool Has(uint32_t mask, int layer) { return layer >= 0 && (mask >> layer) & 1; }

} // namespace Layers
