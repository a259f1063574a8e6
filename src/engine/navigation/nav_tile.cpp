/*
 * Turns the scenery around one square of the world into Detour data, with one block of polygons
 * for each storey. NavTile::Of looks for a finished tile with the same input in a cache shared by
 * all threads, and calls Build if there is none. Build draws the scenery into columns of cells,
 * keeps the cells where the middle of a body can be, splits them into storeys and makes polygons
 * from each. The steps depend on this order: headroom is checked on solid columns, and distances
 * to walls on the open space between them.
 */
#include "engine/navigation/nav_tile.h"

#include <DetourNavMesh.h>
#include <DetourNavMeshBuilder.h>
#include <DetourTileCacheBuilder.h>
#include <Recast.h>

namespace {

constexpr float CellHeight = 0.1f;
// The border lets a tile see walls just outside it, so that they take away cells inside it too.
constexpr int Border = static_cast<int>(NavTileBorder / NavCell), Cells = NavTileCells + 2 * Border;
// Height and radius are rounded up and the climb down, so a body is not given more room than it
// has. A height of 1.75 m would need 18 cells, and a climb of 0.35 m would allow 3. The 0.01 keeps
// a quotient just below a whole number from losing a cell.
constexpr int WalkerCells = static_cast<int>(Walker::Height / CellHeight + 0.99f),
              ClimbCells = static_cast<int>(Walker::Climb / CellHeight + 0.01f),
              RadiusCells = static_cast<int>(Walker::Radius / NavCell + 0.99f);

// Lets a unique_ptr release objects with the library's own function. The function is part of the
// type, so the pointer need not store it.
template <class T, void (*Free)(T*)>
struct Freed {
    void operator()(T* object) const { Free(object); }
};
template <class T, void (*Free)(T*)>
using Owned = std::unique_ptr<T, Freed<T, Free>>;
using Heights = Owned<rcHeightfield, rcFreeHeightField>;
using OpenHeights = Owned<rcCompactHeightfield, rcFreeCompactHeightfield>;

using SceneryList = std::vector<const Scenery*>;

template <class T>
size_t HashOf(const T* data, size_t count) {
    // Hashes the raw bytes, so T must not contain padding, and values that are equal but differ in
    // their bits, such as 0 and -0, give different hashes.
    return std::hash<std::string_view>{}({reinterpret_cast<const char*>(data), count * sizeof(T)});
}

/// Fills the inside of a box, because nothing can stand there.
void Fill(rcContext& context, rcHeightfield& heights, const Scenery& box) {
    // The inverse turns the box into the unit cube, from -0.5 to 0.5 on each axis. Each column of
    // cells becomes a line through that cube, and the part inside it gets filled.
    Matrix34 inverse = box.solid->Inverse();
    const Vector3 up = inverse.Direction({0, 1, 0}), low = box.bounds.Min(), high = box.bounds.Max();
    // Clamped to the grid, because the box may reach beyond the tile.
    auto cell = [&](float at, float from) { return std::clamp(static_cast<int>((at - from) / NavCell), 0, Cells - 1); };
    for (int z = cell(low.z, heights.bmin[2]); z <= cell(high.z, heights.bmin[2]); z++)
        for (int x = cell(low.x, heights.bmin[0]); x <= cell(high.x, heights.bmin[0]); x++) {
            Vector3 foot = inverse.Point({heights.bmin[0] + (static_cast<float>(x) + 0.5f) * NavCell, heights.bmin[1],
                                          heights.bmin[2] + (static_cast<float>(z) + 0.5f) * NavCell});
            // Metres above the bottom of the tile. Each axis of the cube narrows this range.
            float from = 0, to = heights.bmax[1] - heights.bmin[1];
            for (auto [start, way] : {std::pair(foot.x, up.x), std::pair(foot.y, up.y), std::pair(foot.z, up.z)}) {
                // The column runs parallel to these two sides, so it is between them all the way
                // or not at all. As `from` is at least 0, a `to` of -1 leaves nothing to fill.
                if (std::abs(way) < 1e-6f) {
                    if (std::abs(start) > 0.5f) to = -1;
                    continue;
                }
                // Where the line enters and leaves this pair of sides. For an upright box from 1 m
                // to 3 m, start is -1 and way is 0.5, which gives 1 and 3.
                float a = (-0.5f - start) / way, b = (0.5f - start) / way;
                from = std::max(from, std::min(a, b));
                to = std::min(to, std::max(a, b));
            }
            // Ends a cell below the top, so that the top side, drawn earlier, still decides
            // whether one can stand there. The box from 1 m to 3 m fills the cells from 10 to 29.
            // Very thin parts are left to their faces.
            if (to - from > 2 * CellHeight)
                rcAddSpan(&context, heights, x, z, static_cast<unsigned short>(from / CellHeight),
                          static_cast<unsigned short>(to / CellHeight - 1), RC_NULL_AREA, ClimbCells);
        }
}

/// Whether a side of a box is level and covers the whole tile, like most floors.
bool IsLevelEverywhere(const Vector3* side, const Vector3& min, const Vector3& max) {
    int quarters = 0;
    // The side is made of two triangles with six corners. These four indices are its different
    // corners.
    for (int corner : {0, 1, 2, 5}) {
        const Vector3& at = side[corner];
        // A corner within the tile's range on either axis fails the test. A turned floor can fail
        // although it covers the tile; it is then drawn as triangles.
        if (at.y != side->y || (at.x > min.x && at.x < max.x) || (at.z > min.z && at.z < max.z)) return false;
        // Sets one bit for each corner of the tile that a corner of the side lies beyond. With all
        // four bits set, the side covers the tile.
        quarters |= 1 << ((at.x > min.x ? 1 : 0) + (at.z > min.z ? 2 : 0));
    }
    return quarters == 0b1111;
}

// Gives every column the same span, which saves drawing two large triangles cell by cell.
void AddLevel(rcContext& context, rcHeightfield& heights, float y, unsigned char area) {
    const float at = (y - heights.bmin[1]) * (1 / CellHeight); // rounds like Recast
    // A span must be at least one cell thick. A level at exactly 12 cells goes from 12 to 13, and
    // so does one at 12.3.
    const auto low = static_cast<unsigned short>(at),
               high = std::max(static_cast<unsigned short>(std::ceil(at)), static_cast<unsigned short>(low + 1));
    for (int z = 0; z < Cells; z++)
        for (int x = 0; x < Cells; x++) rcAddSpan(&context, heights, x, z, low, high, area, ClimbCells);
}

// Draws boxes side by side, so that level floors can take the short way, and other scenery in a
// single call. Without triangles the loop does not start, so the step of 0 does no harm.
void AddFaces(rcContext& context, rcHeightfield& heights, const Scenery& scenery, const Vector3& min,
              const Vector3& max) {
    const Vector3* corners = scenery.corners.data();
    const unsigned char* areas = scenery.areas.data();
    const size_t step = scenery.solid ? 2 : scenery.areas.size(); // two triangles are one side of a box
    for (size_t face = 0; face < scenery.areas.size(); face += step)
        if (scenery.solid && IsLevelEverywhere(&corners[3 * face], min, max))
            AddLevel(context, heights, corners[3 * face].y, areas[face]);
        else
            rcRasterizeTriangles(&context, &corners[3 * face].x, &areas[face], static_cast<int>(step), heights,
                                 ClimbCells);
}

/// Returns all solid things, divided into columns.
Heights Solids(rcContext& context, const SceneryList& scenery, const Vector3& min, const Vector3& max) {
    Heights heights(rcAllocHeightfield());
    rcCreateHeightfield(&context, *heights, Cells, Cells, &min.x, &max.x, NavCell, CellHeight);
    for (const Scenery* s : scenery) AddFaces(context, *heights, *s, min, max);
    // Faces alone would leave a tall box hollow, with a floor inside on which a body could stand.
    // In a lower box there is no headroom, so the height filter below is enough.
    for (const Scenery* s : scenery)
        if (s->solid && s->bounds.Size().y >= Walker::Height) Fill(context, *heights, *s);
    // Makes low obstacles walkable if one can step onto them from walkable ground. Comes first, so
    // that their headroom is checked as well.
    rcFilterLowHangingWalkableObstacles(&context, ClimbCells, *heights);
    rcFilterWalkableLowHeightSpans(&context, WalkerCells, *heights);
    return heights;
}

/// Whether the ground is lower in the column x, z.
bool IsDrop(const rcCompactHeightfield& open, const rcCompactSpan& span, int x, int z) {
    // Beyond the grid nothing is known, so this counts as a wall.
    if (x < 0 || z < 0 || x >= open.width || z >= open.height) return false;
    const rcCompactCell& beside = open.cells[x + z * open.width];
    return std::any_of(open.spans + beside.index, open.spans + beside.index + beside.count, [&](auto& below) {
        // The space above the lower ground must reach a body's height above this span. Otherwise
        // something hangs there that a body at the edge would touch.
        return below.y < span.y && static_cast<int>(below.y + below.h) >= span.y + WalkerCells;
    });
}

// One cell of the open space. A span does not know its column, so x and z are carried along.
struct Place {
    unsigned span;
    int x, z;

    /// Moves to the next column on that side. Returns false if there is a wall or an edge in between.
    bool Go(const rcCompactHeightfield& open, int side) {
        // The connection is the number of a span within the neighbouring column, so that column's
        // first index is added below. On failure the place stays unchanged.
        int storey = rcGetCon(open.spans[span], side);
        if (storey == RC_NOT_CONNECTED) return false;
        x += rcGetDirOffsetX(side);
        z += rcGetDirOffsetY(side);
        span = open.cells[x + z * open.width].index + static_cast<unsigned>(storey);
        return true;
    }
};

/// Removes cells where a body would touch a wall: as many as its radius needs. At an edge, one cell is enough.
void KeepOffWallsAndEdges(rcCompactHeightfield& open) {
    std::vector<int> taken(static_cast<size_t>(open.spanCount)); // cells to remove from here on, including this one
    std::vector<Place> spreading;
    auto take = [&](const Place& place, int cells) {
        // A cell is taken again only if more cells must go from there on, which also makes the
        // spreading end.
        if (taken[place.span] >= cells) return;
        taken[place.span] = cells;
        open.areas[place.span] = RC_NULL_AREA;
        if (cells > 1) spreading.push_back(place);
    };
    for (int z = 0; z < open.height; z++)
        for (int x = 0; x < open.width; x++) {
            const rcCompactCell cell = open.cells[x + z * open.width];
            for (unsigned i = cell.index, end = i + cell.count; i < end; i++) {
                const rcCompactSpan span = open.spans[i];
                // Recast puts only walkable spans into the open heights, so walls as well as edges
                // show up as missing connections.
                for (int side = 0; side < 4; side++)
                    if (rcGetCon(span, side) == RC_NOT_CONNECTED) {
                        bool isDrop = IsDrop(open, span, x + rcGetDirOffsetX(side), z + rcGetDirOffsetY(side));
                        take({i, x, z}, isDrop ? 1 : RadiusCells);
                    }
            }
        }
    // Each step outwards passes on one cell less. With a radius of 3 cells, the cell at the wall
    // gets 3, the next one 2 and the one after that 1, where it stops.
    for (size_t i = 0; i < spreading.size(); i++) { // the list grows; places with more cells to remove come first
        const Place from = spreading[i];
        for (int side = 0; side < 4; side++) {
            Place next = from;
            if (!next.Go(open, side)) continue;
            take(next, taken[from.span] - 1);
            // The second step, to the side, reaches the diagonal neighbour. Over all four sides
            // this covers all four corners.
            if (next.Go(open, (side + 3) % 4)) take(next, taken[from.span] - 1);
        }
    }
}

/// Returns the places where the middle of a walking body can be.
OpenHeights Walkable(rcContext& context, rcHeightfield& solids, const std::vector<WantedArea>& wanted) {
    OpenHeights open(rcAllocCompactHeightfield());
    rcBuildCompactHeightfield(&context, WalkerCells, ClimbCells, solids, *open);
    KeepOffWallsAndEdges(*open);
    // Recast leaves removed cells alone when it marks a box. Where boxes overlap, the last one in
    // the list wins. Areas are stored plus 1, because 0 means that nobody can walk there.
    for (const WantedArea& want : wanted) {
        Vector3 low = want.bounds.Min(), high = want.bounds.Max();
        rcMarkBoxArea(&context, &low.x, &high.x, static_cast<unsigned char>(want.area + 1), *open);
    }
    // Cells that still have Recast's default area were not in any of the boxes.
    for (int i = 0; i < open->spanCount; i++)
        if (open->areas[i] == RC_WALKABLE_AREA) open->areas[i] = RC_NULL_AREA; // outside all surfaces
    return open;
}

/// Returns the polygons of one storey; empty if there are none.
std::vector<unsigned char> Polygons(const rcHeightfieldLayer& from, TileKey key, int storey) {
    // Fills in a tile cache layer by hand, so that Detour's tile cache builder can be used without
    // a cache. The layer points into `from`, and only the regions need memory of their own. The
    // sizes are stored in single bytes, so a layer can be at most 255 cells wide.
    dtTileCacheLayerHeader header{};
    std::copy_n(from.bmin, 3, header.bmin);
    std::copy_n(from.bmax, 3, header.bmax);
    header.width = static_cast<unsigned char>(from.width);
    header.height = static_cast<unsigned char>(from.height);
    header.minx = static_cast<unsigned char>(from.minx);
    header.maxx = static_cast<unsigned char>(from.maxx);
    header.miny = static_cast<unsigned char>(from.miny);
    header.maxy = static_cast<unsigned char>(from.maxy);
    std::vector<unsigned char> regions(static_cast<size_t>(from.width) * static_cast<size_t>(from.height));
    dtTileCacheLayer layer{&header, 0, from.heights, from.areas, from.cons, regions.data()};

    // Declared before the contours and polygons, because it must still exist when they are
    // released.
    dtTileCacheAlloc memory;
    auto freeContours = [&](dtTileCacheContourSet* set) { dtFreeTileCacheContourSet(&memory, set); };
    auto freePolygons = [&](dtTileCachePolyMesh* set) { dtFreeTileCachePolyMesh(&memory, set); };
    std::unique_ptr<dtTileCacheContourSet, decltype(freeContours)> contours(dtAllocTileCacheContourSet(&memory),
                                                                            freeContours);
    std::unique_ptr<dtTileCachePolyMesh, decltype(freePolygons)> polygons(dtAllocTileCachePolyMesh(&memory),
                                                                          freePolygons);
    // Each call works on the result of the one before, and the chain stops at the first failure. A
    // storey without polygons counts as empty.
    if (dtStatusFailed(dtBuildTileCacheRegions(&memory, layer, ClimbCells)) ||
        dtStatusFailed(dtBuildTileCacheContours(&memory, layer, ClimbCells, 1.3f, *contours)) ||
        dtStatusFailed(dtBuildTileCachePolyMesh(&memory, *contours, *polygons)) || !polygons->npolys)
        return {};

    dtNavMeshCreateParams params{};
    params.verts = polygons->verts;
    params.vertCount = polygons->nverts;
    params.polys = polygons->polys;
    params.polyAreas = polygons->areas;
    params.polyFlags = polygons->flags;
    params.polyCount = polygons->npolys;
    params.nvp = DT_VERTS_PER_POLYGON;
    params.walkableHeight = Walker::Height;
    params.walkableRadius = Walker::Radius;
    params.walkableClimb = Walker::Climb;
    params.tileX = key.first;
    params.tileY = key.second;
    // Tells apart the storeys that share the same tile coordinates.
    params.tileLayer = storey;
    std::copy_n(from.bmin, 3, params.bmin);
    std::copy_n(from.bmax, 3, params.bmax);
    params.cs = NavCell;
    params.ch = CellHeight;
    unsigned char* data = nullptr;
    int size = 0;
    if (!dtCreateNavMeshData(&params, &data, &size)) return {};
    // Copied, because Detour's buffer must be released with dtFree.
    std::vector<unsigned char> made(data, data + size);
    dtFree(data);
    return made;
}

NavTile Build(TileKey key, const SceneryList& scenery, const std::vector<WantedArea>& wanted) {
    NavTile tile;
    // The bounds of an empty tile are not set.
    if (scenery.empty()) return tile;
    Bounds all = scenery.front()->bounds;
    for (const Scenery* s : scenery) all.Encapsulate(s->bounds);
    // Rounds the heights in the same way in all tiles, so that neighbours fit together.
    Vector3 min{static_cast<float>(key.first) * NavTileSize - NavTileBorder,
                std::floor(all.Min().y / CellHeight - 1) * CellHeight,
                static_cast<float>(key.second) * NavTileSize - NavTileBorder};
    // Leaves room for a body on the highest scenery. At the bottom there is at least one spare
    // cell: if the lowest point is at 0.25 m, the tile begins at 0.1 m.
    Vector3 max{min.x + Cells * NavCell, all.Max().y + Walker::Height, min.z + Cells * NavCell};
    tile.bounds = Bounds::FromMinMax(min, max);

    rcContext context(false);
    Heights solids = Solids(context, scenery, min, max);
    OpenHeights open = Walkable(context, *solids, wanted);
    Owned<rcHeightfieldLayerSet, rcFreeHeightfieldLayerSet> layers(rcAllocHeightfieldLayerSet());
    // Cuts the border off again, as those cells belong to the neighbouring tiles.
    rcBuildHeightfieldLayers(&context, *open, Border, WalkerCells, *layers);
    for (int i = 0; i < layers->nlayers; i++) {
        // The storey keeps its layer number even if empty layers before it are left out, so the
        // numbers can have gaps.
        auto polygons = Polygons(layers->layers[i], key, i);
        if (!polygons.empty()) tile.storeys.push_back(std::move(polygons));
    }
    return tile;
}

} // namespace

// Decides once for each triangle whether one can stand on it, and computes the hash by which tiles
// recognise the same scenery.
Scenery::Scenery(const Bounds& bounds, std::optional<Matrix34> solid, std::vector<Vector3> faces, bool isInTheWay)
    : bounds(bounds), solid(solid), corners(std::move(faces)), hash(HashOf(corners.data(), corners.size())) {
    static const float steepest = std::cos(Walker::Slope * Deg2Rad);
    for (size_t i = 0; i + 2 < corners.size(); i += 3) {
        // The y of a unit normal is the cosine of the slope: 1 for a level floor, 0.5 at 60
        // degrees, 0 for a wall and negative for a ceiling. The order of the corners therefore
        // matters.
        Vector3 normal = (corners[i + 1] - corners[i]).Cross(corners[i + 2] - corners[i]).Normalized();
        areas.push_back(!isInTheWay && normal.y > steepest ? RC_WALKABLE_AREA : RC_NULL_AREA);
    }
    // The corners alone would give the same hash with and without the flag, and a tile with the
    // wrong areas could be taken from the cache.
    if (isInTheWay) hash = ~hash;
}

std::shared_ptr<const NavTile> NavTile::Of(TileKey key, const std::vector<std::shared_ptr<const Scenery>>& scenery,
                                           const std::vector<WantedArea>& wanted) {
    constexpr size_t Most = 8192; // enough for about ten locations, and what a player changes there
    static std::mutex mutex;
    static std::unordered_map<size_t, std::shared_ptr<const NavTile>> kept;

    // Everything that shapes the tile goes into the hash. The order of the scenery counts too, so
    // the same things in another order are built again.
    std::vector<size_t> surroundings{HashOf(&key, 1)};
    for (const WantedArea& want : wanted) surroundings.push_back(HashOf(&want, 1));
    SceneryList list;
    for (auto& s : scenery) {
        list.push_back(s.get());
        surroundings.push_back(s->hash);
    }
    size_t hash = HashOf(surroundings.data(), surroundings.size());
    {
        // Held only for the lookup, so that several threads can build tiles at the same time.
        std::lock_guard lock(mutex);
        if (auto found = kept.find(hash); found != kept.end()) return found->second;
    }
    auto tile = std::make_shared<const NavTile>(Build(key, list, wanted));
    std::lock_guard lock(mutex);
    // Tiles in use survive this, because their users share ownership.
    if (kept.size() >= Most) kept.clear();
    // If another thread has finished the same tile in the meantime, that one is returned and this
    // one is dropped.
    return kept.try_emplace(hash, std::move(tile)).first->second;
}
