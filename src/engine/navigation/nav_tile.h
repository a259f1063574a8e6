// One tile of the navigation mesh, from what stands there. Nothing here touches the game: it runs on any thread.
// For the .cpp files of this folder only.
#pragma once

#include "engine/math/math.h"

/// Who walks: one kind for all, a little slimmer than a door is wide.
namespace Walker {
constexpr float Radius = 0.3f, Height = 1.7f, Climb = 0.4f, Slope = 46; // steps lie at 45
}

constexpr int NavTileCells = 48;
constexpr float NavCell = 0.15f, NavTileSize = NavCell * NavTileCells;
/// What stands so far outside of a tile still bears on it.
constexpr float NavTileBorder = 0.75f;

/// A thing as it stood when the mesh looked at it. It never changes.
struct Scenery {
    /// `solid` is what it makes of the unit cube, none for a surface. Nobody walks on what is in the way.
    Scenery(const Bounds& bounds, std::optional<Matrix34> solid, std::vector<Vector3> corners, bool isInTheWay);

    Bounds bounds;
    std::optional<Matrix34> solid;
    std::vector<Vector3> corners; // three for each face
    std::vector<unsigned char> areas;
    size_t hash;
};

/// A box in which a surface wants the mesh.
struct WantedArea {
    Bounds bounds;
    int area = 0;
    bool operator==(const WantedArea&) const = default;
};

using TileKey = std::pair<int, int>;

struct NavTile {
    /// For Detour: one piece for each storey, and their areas one above what they are, because 0 means none.
    std::vector<std::vector<unsigned char>> storeys;
    Bounds bounds;

    /// Tiles are kept, and equal surroundings give the same one: no place is worked out twice.
    static std::shared_ptr<const NavTile> Of(TileKey key, const std::vector<std::shared_ptr<const Scenery>>& scenery,
                                             const std::vector<WantedArea>& wanted);
};
