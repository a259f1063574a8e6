// Names that code and content share.
#pragma once

namespace ResourceLinks {
constexpr const char* WORLD_MAP = "WorldMap";
} // namespace ResourceLinks
