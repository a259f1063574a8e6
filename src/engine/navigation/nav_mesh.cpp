#include "engine/navigation/nav_mesh.h"

#include "engine/engine.h"
#include "engine/physics/character_controller.h"
#include "engine/physics/collider.h"
#include "engine/physics/rigidbody.h"

#include <DetourNavMeshBuilder.h>
#include <Recast.h>

namespace {

constexpr float Cell = 0.15f, CellHeight = 0.1f;
constexpr int TileCells = 48;
constexpr float TileSize = Cell * TileCells;
constexpr int MaxTiles = 1 << 12, MaxPolygons = 1 << 10; // their bits and those of a counter share 32

template <class T, void (*Free)(T*)>
struct Freed {
    void operator()(T* object) const { Free(object); }
};
template <class T, void (*Free)(T*)>
using Owned = std::unique_ptr<T, Freed<T, Free>>;

int TileOf(float coordinate) { return static_cast<int>(std::floor(coordinate / TileSize)); }

/// What one can stand on and bump into. The train comes and goes; it carves instead.
uint32_t SceneryLayers() {
    static const uint32_t layers =
        Layers::Mask({"Default", "Ignore Raycast", "Water", "Interactable", "Ground", "Floor"});
    return layers;
}

/// Areas as polygons hold them, where 0 is none.
unsigned char Stored(int area) { return static_cast<unsigned char>(area + 1); }

/// Six sides of the unit cube, clockwise for who looks at them.
std::vector<Vector3> CubeCorners() {
    std::vector<Vector3> corners;
    auto side = [&](const Vector3& right, const Vector3& up) {
        Vector3 out = up.Cross(right) / 2, r = right / 2, u = up / 2;
        corners.insert(corners.end(), {out - r - u, out - r + u, out + r + u, out - r - u, out + r + u, out + r - u});
    };
    for (float sign : {1.f, -1.f}) {
        side({sign, 0, 0}, {0, 1, 0});
        side({0, 0, sign}, {0, 1, 0});
        side({sign, 0, 0}, {0, 0, 1});
    }
    return corners;
}

} // namespace

void Navigation::Impl::Clear() {
    dtFreeNavMeshQuery(std::exchange(query, nullptr));
    dtFreeNavMesh(std::exchange(mesh, nullptr));
    tiles.clear();
    touched.clear();
    extent = {};
    changes++;
}

std::vector<Navigation::Impl::Scenery> Navigation::Impl::Gather(const Bounds& box) const {
    static const std::vector<Vector3> cube = CubeCorners();
    const float steepest = std::cos(Walker::Slope * Deg2Rad);
    std::vector<Scenery> all;
    for (Collider* collider : engine.scenes.FindAll<Collider>()) {
        SceneObject& object = collider->GetObject();
        if (!collider->IsActive() || collider->IsTrigger() || !Layers::Has(SceneryLayers(), object.Layer())) continue;
        Scenery scenery{collider->Bounds(), collider->AsBox(), {}, {}};
        if (!scenery.bounds.Intersects(box)) continue;
        if (object.GetInParent<Rigidbody>() || object.GetInParent<CharacterController>() ||
            object.GetInParent<NavMeshAgent>() || object.GetInParent<NavMeshObstacle>())
            continue;
        auto* surface = dynamic_cast<MeshCollider*>(collider);
        Matrix34 world = scenery.solid
                             ? *scenery.solid
                             : object.GetTransform().World() * Matrix34::Trs(collider->Center(), {}, Vector3::One());
        scenery.corners = surface ? surface->Triangles() : cube;
        Vector3 x = world.Direction({1, 0, 0}), y = world.Direction({0, 1, 0}), z = world.Direction({0, 0, 1});
        bool mirrored = x.Cross(y).Dot(z) < 0;
        for (Vector3& corner : scenery.corners) corner = world.Point(corner);
        for (size_t i = 0; i + 2 < scenery.corners.size(); i += 3) {
            if (mirrored) std::swap(scenery.corners[i + 1], scenery.corners[i + 2]);
            Vector3 normal = (scenery.corners[i + 1] - scenery.corners[i])
                                 .Cross(scenery.corners[i + 2] - scenery.corners[i])
                                 .Normalized();
            scenery.areas.push_back(normal.y > steepest ? RC_WALKABLE_AREA : RC_NULL_AREA);
        }
        all.push_back(std::move(scenery));
    }
    return all;
}

void Navigation::Impl::Build(const Bounds& box) {
    if (surfaces.empty()) return Clear();
    if (!mesh) {
        mesh = dtAllocNavMesh();
        query = dtAllocNavMeshQuery();
        dtNavMeshParams params{};
        params.tileWidth = params.tileHeight = TileSize;
        params.maxTiles = MaxTiles;
        params.maxPolys = MaxPolygons;
        if (dtStatusFailed(mesh->init(&params)) || dtStatusFailed(query->init(mesh, 2048))) throw std::bad_alloc();
    }
    // Scenery just outside a tile keeps walkers off its edge.
    std::vector<Scenery> scenery = Gather({box.center, box.extents + Vector3{1, 0, 1} * (TileSize + 1)});
    std::optional<Bounds> all;
    for (const Scenery& s : scenery) all ? all->Encapsulate(s.bounds) : void(all = s.bounds);
    std::set<TileKey> keys;
    Vector3 min = box.Min(), max = box.Max();
    for (auto& [key, layers] : tiles) // also where there is no scenery any more
        if (key.first >= std::floor(min.x / TileSize) && key.first <= std::floor(max.x / TileSize) &&
            key.second >= std::floor(min.z / TileSize) && key.second <= std::floor(max.z / TileSize))
            keys.insert(key);
    if (all) {
        min = {std::max(min.x, all->Min().x), 0, std::max(min.z, all->Min().z)};
        max = {std::min(max.x, all->Max().x), 0, std::min(max.z, all->Max().z)};
        for (int z = TileOf(min.z); min.x <= max.x && z <= TileOf(max.z); z++)
            for (int x = TileOf(min.x); x <= TileOf(max.x); x++) keys.insert({x, z});
    }
    for (TileKey key : keys) BuildTile(key, scenery);
    changes++;
}

void Navigation::Impl::BuildTile(TileKey key, const std::vector<Scenery>& scenery) {
    const int border = static_cast<int>(std::ceil(Walker::Radius / Cell)) + 3, cells = TileCells + 2 * border;
    const int height = static_cast<int>(std::ceil(Walker::Height / CellHeight)),
              climb = static_cast<int>(Walker::Climb / CellHeight);
    float min[3] = {key.first * TileSize - border * Cell, 0, key.second * TileSize - border * Cell};
    float max[3] = {min[0] + cells * Cell, 0, min[2] + cells * Cell};

    std::vector<const Scenery*> near;
    for (const Scenery& s : scenery) {
        Vector3 low = s.bounds.Min(), high = s.bounds.Max();
        if (low.x > max[0] || high.x < min[0] || low.z > max[2] || high.z < min[2]) continue;
        min[1] = near.empty() ? low.y : std::min(min[1], low.y);
        max[1] = near.empty() ? high.y : std::max(max[1], high.y);
        near.push_back(&s);
    }
    std::vector<Layer>& layers = tiles[key];
    layers.clear();
    if (near.empty()) return CutTile(key);
    min[1] = std::floor(min[1] / CellHeight - 1) * CellHeight; // heights fall on the same steps in all tiles
    max[1] += Walker::Height;

    rcContext context(false);
    Owned<rcHeightfield, rcFreeHeightField> solid(rcAllocHeightfield());
    rcCreateHeightfield(&context, *solid, cells, cells, min, max, Cell, CellHeight);
    for (const Scenery* s : near)
        rcRasterizeTriangles(&context, &s->corners[0].x, s->areas.data(), static_cast<int>(s->areas.size()), *solid,
                             climb);
    // A closed box has room inside, where nobody can stand.
    for (const Scenery* s : near) {
        if (!s->solid || s->bounds.Size().y < Walker::Height) continue;
        Matrix34 inverse = s->solid->Inverse();
        Vector3 up = inverse.Direction({0, 1, 0});
        auto cell = [&](float at, float from) {
            return std::clamp(static_cast<int>((at - from) / Cell), 0, cells - 1);
        };
        for (int z = cell(s->bounds.Min().z, min[2]); z <= cell(s->bounds.Max().z, min[2]); z++)
            for (int x = cell(s->bounds.Min().x, min[0]); x <= cell(s->bounds.Max().x, min[0]); x++) {
                Vector3 foot = inverse.Point({min[0] + (x + 0.5f) * Cell, min[1], min[2] + (z + 0.5f) * Cell});
                float from = 0, to = max[1] - min[1];
                for (auto [start, way] : {std::pair(foot.x, up.x), std::pair(foot.y, up.y), std::pair(foot.z, up.z)}) {
                    if (std::abs(way) < 1e-6f) {
                        if (std::abs(start) > 0.5f) to = -1;
                        continue;
                    }
                    float a = (-0.5f - start) / way, b = (0.5f - start) / way;
                    from = std::max(from, std::min(a, b));
                    to = std::min(to, std::max(a, b));
                }
                if (to - from > 2 * CellHeight)
                    rcAddSpan(&context, *solid, x, z, static_cast<unsigned short>(from / CellHeight),
                              static_cast<unsigned short>(to / CellHeight - 1), RC_NULL_AREA, climb);
            }
    }
    rcFilterLowHangingWalkableObstacles(&context, climb, *solid);
    rcFilterLedgeSpans(&context, height, climb, *solid);
    rcFilterWalkableLowHeightSpans(&context, height, *solid);

    Owned<rcCompactHeightfield, rcFreeCompactHeightfield> open(rcAllocCompactHeightfield());
    rcBuildCompactHeightfield(&context, height, climb, *solid, *open);
    rcErodeWalkableArea(&context, static_cast<int>(std::ceil(Walker::Radius / Cell)), *open);
    for (NavMeshSurface* surface : surfaces) {
        Vector3 low = surface->Bounds().Min(), high = surface->Bounds().Max();
        rcMarkBoxArea(&context, &low.x, &high.x, Stored(surface->DefaultArea()), *open);
    }
    for (int i = 0; i < open->spanCount; i++)
        if (open->areas[i] == RC_WALKABLE_AREA) open->areas[i] = RC_NULL_AREA; // nobody wants it

    Owned<rcHeightfieldLayerSet, rcFreeHeightfieldLayerSet> found(rcAllocHeightfieldLayerSet());
    rcBuildHeightfieldLayers(&context, *open, border, height, *found);
    for (int i = 0; i < found->nlayers; i++) {
        const rcHeightfieldLayer& from = found->layers[i];
        Layer layer{};
        layer.header = {DT_TILECACHE_MAGIC,
                        DT_TILECACHE_VERSION,
                        key.first,
                        key.second,
                        i,
                        {},
                        {},
                        static_cast<unsigned short>(from.hmin),
                        static_cast<unsigned short>(from.hmax),
                        static_cast<unsigned char>(from.width),
                        static_cast<unsigned char>(from.height),
                        static_cast<unsigned char>(from.minx),
                        static_cast<unsigned char>(from.maxx),
                        static_cast<unsigned char>(from.miny),
                        static_cast<unsigned char>(from.maxy)};
        std::copy_n(from.bmin, 3, layer.header.bmin);
        std::copy_n(from.bmax, 3, layer.header.bmax);
        size_t size = static_cast<size_t>(from.width) * from.height;
        layer.heights.assign(from.heights, from.heights + size);
        layer.areas.assign(from.areas, from.areas + size);
        layer.links.assign(from.cons, from.cons + size);
        layers.push_back(std::move(layer));
    }
    Bounds box = Bounds::FromMinMax({min[0], min[1], min[2]}, {max[0], max[1], max[2]});
    extent.extents == Vector3{} ? void(extent = box) : extent.Encapsulate(box);
    CutTile(key);
}

// --- obstacles ---

void Navigation::Impl::Touch(const Bounds& bounds) {
    for (int z = TileOf(bounds.Min().z); z <= TileOf(bounds.Max().z); z++)
        for (int x = TileOf(bounds.Min().x); x <= TileOf(bounds.Max().x); x++)
            if (tiles.contains({x, z})) touched.insert({x, z});
}

void Navigation::Impl::Changed(const NavMeshObstacle& obstacle) {
    for (Obstacle& known : obstacles)
        if (known.component == &obstacle) known.version--; // not what its transform says
    obstaclesChanged = true;
}

void Navigation::Impl::Carve() {
    if (!mesh || (moves == Transform::Moves() && !obstaclesChanged)) return;
    moves = Transform::Moves();
    obstaclesChanged = false;
    for (Obstacle& obstacle : obstacles) {
        Transform& transform = obstacle.component->GetTransform();
        if (obstacle.placed && obstacle.version == transform.Version()) continue;
        if (obstacle.placed) Touch(obstacle.bounds);
        obstacle.box = obstacle.component->Box();
        obstacle.version = transform.Version();
        obstacle.placed = true;
        Vector3 extents;
        for (const Vector3& half : {Vector3{0.5f, 0, 0}, {0, 0.5f, 0}, {0, 0, 0.5f}}) {
            Vector3 d = obstacle.box.Direction(half);
            extents += {std::abs(d.x), std::abs(d.y), std::abs(d.z)};
        }
        obstacle.bounds = {obstacle.box.Position(), extents + Vector3{Walker::Radius, 0, Walker::Radius}};
        Touch(obstacle.bounds);
    }
    if (touched.empty()) return;
    for (TileKey key : std::exchange(touched, {})) CutTile(key);
    changes++;
}

void Navigation::Impl::CutTile(TileKey key) {
    const dtMeshTile* old[32];
    for (int i = 0, count = mesh->getTilesAt(key.first, key.second, old, 32); i < count; i++)
        mesh->removeTile(mesh->getTileRef(old[i]), nullptr, nullptr);
    auto tile = tiles.find(key);
    for (size_t i = 0; i < tile->second.size(); i++) CutLayer(tile->second[i], static_cast<int>(i));
    if (tile->second.empty()) tiles.erase(tile);
}

void Navigation::Impl::CutLayer(const Layer& layer, int index) {
    dtTileCacheLayerHeader header = layer.header;
    std::vector<unsigned char> heights = layer.heights, areas = layer.areas, links = layer.links, regions(areas.size());
    for (const Obstacle& obstacle : obstacles) {
        Vector3 low = obstacle.bounds.Min(), high = obstacle.bounds.Max();
        if (!obstacle.placed || low.x > header.bmax[0] || high.x < header.bmin[0] || low.z > header.bmax[2] ||
            high.z < header.bmin[2])
            continue;
        // An upright box: two sides on the ground.
        Vector3 x = obstacle.box.Direction({0.5f, 0, 0}), z = obstacle.box.Direction({0, 0, 0.5f});
        x.y = z.y = 0;
        float width = x.Magnitude() + Walker::Radius, depth = z.Magnitude() + Walker::Radius;
        x = x.Normalized(), z = z.Normalized();
        for (int row = 0; row < header.height; row++)
            for (int column = 0; column < header.width; column++) {
                size_t cell = static_cast<size_t>(row) * header.width + column;
                Vector3 way =
                    Vector3{header.bmin[0] + (column + 0.5f) * Cell, 0, header.bmin[2] + (row + 0.5f) * Cell} -
                    obstacle.bounds.center;
                float floor = header.bmin[1] + heights[cell] * CellHeight;
                if (floor < high.y && floor + Walker::Height > low.y && std::abs(way.Dot(x)) < width &&
                    std::abs(way.Dot(z)) < depth)
                    areas[cell] = DT_TILECACHE_NULL_AREA;
            }
    }

    dtTileCacheAlloc memory;
    dtTileCacheLayer work{&header, 0, heights.data(), areas.data(), links.data(), regions.data()};
    const int climb = static_cast<int>(Walker::Climb / CellHeight);
    if (dtStatusFailed(dtBuildTileCacheRegions(&memory, work, climb))) return;
    auto freeContours = [&](dtTileCacheContourSet* set) { dtFreeTileCacheContourSet(&memory, set); };
    auto freePolygons = [&](dtTileCachePolyMesh* set) { dtFreeTileCachePolyMesh(&memory, set); };
    std::unique_ptr<dtTileCacheContourSet, decltype(freeContours)> contours(dtAllocTileCacheContourSet(&memory),
                                                                            freeContours);
    std::unique_ptr<dtTileCachePolyMesh, decltype(freePolygons)> polygons(dtAllocTileCachePolyMesh(&memory),
                                                                          freePolygons);
    if (dtStatusFailed(dtBuildTileCacheContours(&memory, work, climb, 1.3f, *contours)) ||
        dtStatusFailed(dtBuildTileCachePolyMesh(&memory, *contours, *polygons)) || !polygons->npolys)
        return;
    for (int i = 0; i < polygons->npolys; i++) {
        polygons->flags[i] = 0;
        for (size_t m = 0; m < masks.size(); m++)
            if (Layers::Has(static_cast<uint32_t>(masks[m]), polygons->areas[i] - 1)) polygons->flags[i] |= 1 << m;
    }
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
    params.tileX = header.tx;
    params.tileY = header.ty;
    params.tileLayer = index;
    std::copy_n(header.bmin, 3, params.bmin);
    std::copy_n(header.bmax, 3, params.bmax);
    params.cs = Cell;
    params.ch = CellHeight;
    unsigned char* data = nullptr;
    int size = 0;
    if (dtCreateNavMeshData(&params, &data, &size) &&
        dtStatusFailed(mesh->addTile(data, size, DT_TILE_FREE_DATA, 0, nullptr)))
        dtFree(data);
}

// --- asking ---

dtQueryFilter Navigation::Impl::Filter(int areas) {
    auto known = std::find(masks.begin(), masks.end(), areas);
    if (known == masks.end()) {
        // There are 16 bits; the oldest set gives way to the seventeenth.
        size_t slot = masks.size() < 16 ? masks.size() : 1 + nextMask++ % 15;
        if (slot == masks.size()) masks.push_back(areas);
        else masks[slot] = areas;
        known = masks.begin() + static_cast<ptrdiff_t>(slot);
        for (int t = 0; t < mesh->getMaxTiles(); t++) {
            const dtMeshTile* tile = const_cast<const dtNavMesh*>(mesh)->getTile(t);
            for (int p = 0; tile->header && p < tile->header->polyCount; p++) {
                dtPoly& polygon = tile->polys[p];
                bool inside = Layers::Has(static_cast<uint32_t>(areas), polygon.getArea() - 1);
                polygon.flags = static_cast<unsigned short>((polygon.flags & ~(1 << slot)) | (inside ? 1 << slot : 0));
            }
        }
    }
    dtQueryFilter filter;
    filter.setIncludeFlags(static_cast<unsigned short>(1 << (known - masks.begin())));
    return filter;
}

bool Navigation::Impl::Nearest(const Vector3& point, float distance, int areas, NavPoint& found) {
    Carve();
    if (!mesh) return false;
    // Nothing is further off than the far end of the mesh.
    Vector3 way = point - extent.center;
    distance = std::min(distance, way.Magnitude() + extent.extents.Magnitude());
    dtQueryFilter filter = Filter(areas);
    for (float reach = std::min(distance, 2.f);; reach = std::min(distance, reach * 4)) {
        Vector3 extents{reach, reach + 1, reach}; // heights are coarse
        NavPoint nearest;
        query->findNearestPoly(&point.x, &extents.x, &filter, &nearest.polygon, &nearest.position.x);
        Vector3 off = nearest.position - point;
        if (nearest.polygon && (std::hypot(off.x, off.z) <= reach)) {
            found = nearest;
            return true;
        }
        if (reach >= distance) return false;
    }
}

Vector3 Navigation::Impl::OnGround(const Vector3& position) const {
    RaycastHit hit;
    if (!engine.physics.Raycast(position + Vector3{0, 1.2f, 0}, {0, -1, 0}, hit, 3, SceneryLayers(), Triggers::Ignore))
        return position;
    return {position.x, hit.point.y, position.z};
}

NavMeshPathStatus Navigation::Impl::FindPath(const NavPoint& from, const Vector3& to, int areas,
                                             std::vector<dtPolyRef>& polygons, Vector3& end) {
    polygons.clear();
    NavPoint target;
    if (!Nearest(to, std::numeric_limits<float>::max(), areas, target)) return NavMeshPathStatus::Invalid;
    dtQueryFilter filter = Filter(areas);
    dtPolyRef path[256];
    int count = 0;
    query->findPath(from.polygon, target.polygon, &from.position.x, &target.position.x, &filter, path, &count, 256);
    if (!count) return NavMeshPathStatus::Invalid;
    polygons.assign(path, path + count);
    end = target.position;
    bool arrives = path[count - 1] == target.polygon;
    if (!arrives) query->closestPointOnPoly(path[count - 1], &target.position.x, &end.x, nullptr);
    return arrives && Arrives(end, to) ? NavMeshPathStatus::Complete : NavMeshPathStatus::Partial;
}

const Navigation::Impl::Islands& Navigation::Impl::IslandsOf(int areas) {
    if (std::exchange(islandsAt, changes) != changes) islands.clear();
    auto [known, isNew] = islands.try_emplace(areas);
    Islands& found = known->second;
    if (!isNew) return found;
    dtQueryFilter filter = Filter(areas);
    const dtNavMesh& all = *mesh;
    int island = 0;
    std::vector<dtPolyRef> open;
    auto reach = [&](dtPolyRef polygon) {
        const dtMeshTile* tile;
        const dtPoly* shape;
        all.getTileAndPolyByRefUnsafe(polygon, &tile, &shape);
        if ((shape->flags & filter.getIncludeFlags()) && found.try_emplace(polygon, island).second)
            open.push_back(polygon);
    };
    for (int t = 0; t < all.getMaxTiles(); t++) {
        const dtMeshTile* start = all.getTile(t);
        for (int p = 0; start->header && p < start->header->polyCount; p++, island++) {
            reach(all.getPolyRefBase(start) | static_cast<dtPolyRef>(p));
            while (!open.empty()) {
                const dtMeshTile* tile;
                const dtPoly* shape;
                all.getTileAndPolyByRefUnsafe(open.back(), &tile, &shape);
                open.pop_back();
                for (unsigned link = shape->firstLink; link != DT_NULL_LINK; link = tile->links[link].next)
                    reach(tile->links[link].ref);
            }
        }
    }
    return found;
}

std::vector<Vector3> Navigation::Impl::Corners(const Vector3& from, const Vector3& to,
                                               std::span<const dtPolyRef> polygons) const {
    std::vector<Vector3> corners(64);
    int count = 0;
    query->findStraightPath(&from.x, &to.x, polygons.data(), static_cast<int>(polygons.size()), &corners[0].x, nullptr,
                            nullptr, &count, 64);
    corners.resize(static_cast<size_t>(count));
    return corners;
}
