// Builds one tile of the navigation mesh from the scenery there. Nothing here touches the game, so it runs on any
// thread. Only for the .cpp files of this folder.
#pragma once

#include "engine/math/math.h"

#include <memory>
#include <vector>

/// The body that the mesh is made for: the same for all, and a little narrower than a door.
namespace Walker {
constexpr float Radius = 0.3f, Height = 1.7f, Climb = 0.4f, Slope = 46; // stairs have 45
}

constexpr int NavTileCells = 48;
constexpr float NavCell = 0.15f, NavTileSize = NavCell * NavTileCells;
/// Things this far outside a tile still affect it.
constexpr float NavTileBorder = 0.75f;

/// A thing, as it was when the mesh looked at it. It never changes.
struct Scenery {
    /// `solid` is the matrix that turns the unit cube into the thing; none for a surface. Nothing can walk on a thing
    /// that `isInTheWay`.
    Scenery(const Bounds& bounds, std::optional<Matrix34> solid, std::vector<Vector3> corners, bool isInTheWay);

    Bounds bounds;
    std::optional<Matrix34> solid;
    std::vector<Vector3> corners; // three for each face
    std::vector<unsigned char> areas;
    size_t hash;
};

/// A box in which a surface needs the mesh.
struct WantedArea {
    Bounds bounds;
    int area = 0;
    bool operator==(const WantedArea&) const = default;
};

using TileKey = std::pair<int, int>;

struct NavTile {
    /// In Detour's format: one piece for each storey. Areas are stored plus 1, because 0 means none.
    std::vector<std::vector<unsigned char>> storeys;
    Bounds bounds;

    /// Tiles are kept. The same surroundings give the same tile, so no place is worked out twice.
    static std::shared_ptr<const NavTile> Of(TileKey key, const std::vector<std::shared_ptr<const Scenery>>& scenery,
                                             const std::vector<WantedArea>& wanted);
};
