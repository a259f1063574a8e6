// Builds one tile of the navigation mesh from the scenery there. Nothing here touches the game, so it runs on any
// thread. Only for the .cpp files of this folder.
#pragma once

#include "engine/math/math.h"

#include <memory>
#include <vector>

/// The size of the body for which the mesh is made. It is a little narrower than a door.
namespace Walker {
constexpr float Radius = 0.3f, Height = 1.7f, Climb = 0.4f, // metres
    Slope = 46;                                             // degrees; stairs have 45
}

constexpr int NavTileCells = 48;
constexpr float NavCell = 0.15f, NavTileSize = NavCell * NavTileCells;
/// Things up to this many metres outside a tile affect it too.
constexpr float NavTileBorder = 0.75f;

/// A copy of a thing's shape, made when the mesh last checked the thing. It never changes, so all threads can read it.
struct Scenery {
    /// `solid` is the matrix that turns the unit cube into the thing; none for a mesh of triangles. If `isInTheWay`,
    /// nothing can walk on the thing.
    Scenery(const Bounds& bounds, std::optional<Matrix34> solid, std::vector<Vector3> corners, bool isInTheWay);

    Bounds bounds;
    std::optional<Matrix34> solid;
    std::vector<Vector3> corners; // three for each face
    std::vector<unsigned char> areas;
    size_t hash;
};

/// The box of a `NavMeshSurface`.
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

    /// Builds the tile, or returns a cached one if it was built before from the same scenery.
    static std::shared_ptr<const NavTile> Of(TileKey key, const std::vector<std::shared_ptr<const Scenery>>& scenery,
                                             const std::vector<WantedArea>& wanted);
};
