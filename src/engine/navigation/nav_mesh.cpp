/*
 * Keeps a Detour mesh in step with the scene and answers path queries on it. A move puts a thing's
 * id in `restless`; `Look` turns it into `Scenery` and marks the affected tiles in `touched`;
 * `Begin` builds those on another thread, and `TakeOver` puts them into the mesh. `Put` and
 * `Clear` raise `changes`, which tells the cached goal and islands that they are out of date.
 * `Nearest`, `Beside` and `FindPath` fail cleanly while there is no mesh, but `NearestOf`,
 * `NearestReachable`, `IslandsOf` and `Corners` need one.
 */
#include "engine/navigation/nav_mesh.h"

#include "engine/engine.h"
#include "engine/physics/character_controller.h"
#include "engine/physics/collider.h"
#include "engine/physics/rigidbody.h"

namespace {

// 12 bits for tiles and 10 for polygons leave 10 for the counter, the fewest that Detour accepts.
constexpr int MaxTiles = 1 << 12, MaxPolygons = 1 << 10; // a `dtPolyRef` has 32 bits for both and a counter
constexpr int MostSearched = 2048;                       // polygons in one search, and so the longest path
constexpr int Rest = 6; // frames; a thing that has not moved for so long becomes scenery

// Rounds down, not towards zero: half a tile below zero is in tile -1, not 0.
int TileOf(float coordinate) { return static_cast<int>(std::floor(coordinate / NavTileSize)); }

/// Returns the box in which things affect a tile.
Bounds BoundsOf(TileKey key) {
    constexpr float reach = NavTileSize / 2 + NavTileBorder, anyHeight = 1e5f;
    return {{(static_cast<float>(key.first) + 0.5f) * NavTileSize, 0,
             (static_cast<float>(key.second) + 0.5f) * NavTileSize},
            {reach, anyHeight, reach}};
}

/// Visits all tiles that something in this box affects.
template <class Visit>
void VisitTiles(const Bounds& box, Visit visit) {
    // Widens the box by the same border as `BoundsOf(TileKey)`, so a thing just outside a tile
    // still counts for it. Height is ignored, as a tile is a whole column.
    Vector3 low = box.Min() - Vector3::One() * NavTileBorder, high = box.Max() + Vector3::One() * NavTileBorder;
    for (int z = TileOf(low.z); z <= TileOf(high.z); z++)
        for (int x = TileOf(low.x); x <= TileOf(high.x); x++) visit(TileKey{x, z});
}

/// Layers of things that bodies can stand on or bump into.
uint32_t SceneryLayers() {
    static const uint32_t layers =
        Layers::Mask({"Default", "Ignore Raycast", "Water", "Interactable", "Ground", "Floor"});
    return layers;
}

/// Six sides of the unit cube, clockwise as seen from outside.
std::vector<Vector3> CubeCorners() {
    std::vector<Vector3> corners;
    auto side = [&](const Vector3& right, const Vector3& up) {
        // With right = +x and up = +y, `out` is half of -z. Seen from there, the corners run
        // bottom left, top left, top right, which is clockwise in left-handed axes.
        Vector3 out = up.Cross(right) / 2, r = right / 2, u = up / 2;
        corners.insert(corners.end(), {out - r - u, out - r + u, out + r + u, out - r - u, out + r + u, out + r - u});
    };
    // Turning `right` round also turns `out` round, so the second pass makes the three opposite
    // sides.
    for (float sign : {1.f, -1.f}) {
        side({sign, 0, 0}, {0, 1, 0});
        side({0, 0, sign}, {0, 1, 0});
        side({sign, 0, 0}, {0, 0, 1});
    }
    return corners;
}

/// Converts corners to the world. They stay clockwise.
std::vector<Vector3> Placed(std::vector<Vector3> corners, const Matrix34& world) {
    Vector3 x = world.Direction({1, 0, 0}), y = world.Direction({0, 1, 0}), z = world.Direction({0, 0, 1});
    // The triple product is negative if the matrix mirrors, as with a scale of (-1, 1, 1). That
    // would make the triangles anticlockwise, so two corners of each are swapped back.
    bool isMirrored = x.Cross(y).Dot(z) < 0;
    for (Vector3& corner : corners) corner = world.Point(corner);
    for (size_t i = 0; isMirrored && i + 2 < corners.size(); i += 3) std::swap(corners[i + 1], corners[i + 2]);
    return corners;
}

Bounds BoundsOf(const std::vector<Vector3>& corners) {
    // Starts at a corner and not at the origin, which would otherwise be inside the box. The list
    // must not be empty.
    Bounds bounds{corners.front(), {}};
    for (const Vector3& corner : corners) bounds.Encapsulate(corner);
    return bounds;
}

Bounds Common(const Bounds& a, const Bounds& b) {
    // Where the boxes are apart on an axis, the low value ends up above the high one.
    Vector3 low = a.Min(), high = a.Max(), otherLow = b.Min(), otherHigh = b.Max();
    return Bounds::FromMinMax(
        {std::max(low.x, otherLow.x), std::max(low.y, otherLow.y), std::max(low.z, otherLow.z)},
        {std::min(high.x, otherHigh.x), std::min(high.y, otherHigh.y), std::min(high.z, otherHigh.z)});
}

} // namespace

// --- following the world ---

Navigation::Impl::Thing::Thing(Impl& mesh, Component& component)
    : mesh(mesh), component(component), isObstacle(dynamic_cast<NavMeshObstacle*>(&component)), still(Rest) {}

void Navigation::Impl::Thing::OnMoved() {
    // A thing that is already in the mesh is checked even if its layer no longer counts, so that
    // `Look` can take it out.
    if (scenery || isObstacle ||
        Layers::Has(SceneryLayers(), component.GetObject().Layer())) // leaves out hitboxes, which always move
        mesh.restless.insert(component.InstanceId());
}

void Navigation::Impl::Add(Component& component) {
    // A second call for the same component finds the existing entry. Entries of a `std::map` keep
    // their address, which the transform relies on when it calls the listener.
    Thing& thing = things.try_emplace(component.InstanceId(), *this, component).first->second;
    component.GetTransform().Listen(thing);
    // Queues the thing for its first check, as it has not moved yet.
    thing.OnMoved();
}

void Navigation::Impl::Remove(const Component& component) {
    auto thing = things.find(component.InstanceId());
    if (thing == things.end()) return;
    // Marks the tiles while the old bounds are still known. The listener must be taken off the
    // transform before `erase` destroys it, and the id must leave `restless`, because `Look` would
    // throw on an id without a thing.
    if (thing->second.scenery) Touch(thing->second.scenery->bounds);
    component.GetTransform().Forget(thing->second);
    restless.erase(thing->first);
    things.erase(thing);
}

void Navigation::Impl::Changed(const Component& component) {
    if (auto thing = things.find(component.InstanceId()); thing != things.end()) thing->second.OnMoved();
}

void Navigation::Impl::Look(bool evenIfItMoves) {
    // Without a surface there is nothing to build, so the ids stay in `restless` until there is
    // one.
    if (surfaces.empty()) return;
    for (auto id = restless.begin(); id != restless.end();)
        id = Look(things.at(*id), evenIfItMoves) ? restless.erase(id) : std::next(id);
}

bool Navigation::Impl::Look(Thing& thing, bool evenIfItMoves) {
    const Transform& transform = thing.component.GetTransform();
    if (thing.version != transform.Version()) {
        transform.World(); // otherwise `OnMoved` would not be called for the next move
        // A new thing has version 0 and keeps `still` at `Rest`, so it counts at its first check.
        // Scenery that is there from the start does not have to wait.
        if (thing.version) thing.still = 0;
        thing.version = transform.Version();
    }
    // After a move, `still` counts from 0 to 5 over six checks that return false; the seventh goes
    // on. `Changed` does not reset it, so a thing at rest whose shape has changed is checked at
    // once.
    if (!evenIfItMoves && !thing.isObstacle && thing.still++ < Rest) {
        auto& collider = dynamic_cast<const Collider&>(thing.component);
        constexpr float shakes = 0.5f;
        // Smaller shakes leave the old shape in the mesh, which saves building its tiles again.
        // `exchange` empties `scenery`, so the old place is marked once and not on each further
        // check.
        if (thing.scenery && Distance(collider.Bounds().center, thing.scenery->bounds.center) >= shakes)
            Touch(std::exchange(thing.scenery, {})->bounds); // the thing has left its old place
        return false;
    }
    auto scenery = SceneryOf(thing.component);
    constexpr float deepest = -500; // metres; unused objects of pools are below, and a tile is only 800 m high
    if (scenery && scenery->bounds.Max().y < deepest) scenery.reset();
    // An equal hash means the same shape in the same place, so no tile has to be built again.
    if (scenery && thing.scenery && scenery->hash == thing.scenery->hash) return true;
    // Both places are marked: the old one to remove the shape, the new one to add it. If the thing
    // no longer counts as scenery, the old place alone is marked.
    if (thing.scenery) Touch(thing.scenery->bounds);
    if (scenery) Touch(scenery->bounds);
    thing.scenery = std::move(scenery);
    return true;
}

std::shared_ptr<const Scenery> Navigation::Impl::SceneryOf(const Component& component) const {
    static const std::vector<Vector3> cube = CubeCorners();
    // Obstacles come first, as the rules for colliders below do not apply to them. The last
    // argument tells the two kinds apart.
    if (auto* obstacle = dynamic_cast<const NavMeshObstacle*>(&component)) {
        Matrix34 box = obstacle->Box();
        std::vector<Vector3> corners = Placed(cube, box);
        return std::make_shared<const Scenery>(BoundsOf(corners), box, std::move(corners), true);
    }
    auto& collider = dynamic_cast<const Collider&>(component);
    const SceneObject& object = collider.GetObject();
    // Parts of bodies, agents and obstacles are left out: bodies and agents move about, and an
    // obstacle already adds its own box.
    if (collider.IsTrigger() || !Layers::Has(SceneryLayers(), object.Layer()) || object.GetInParent<Rigidbody>() ||
        object.GetInParent<CharacterController>() || object.GetInParent<NavMeshAgent>() ||
        object.GetInParent<NavMeshObstacle>())
        return {};
    if (auto solid = collider.AsBox())
        return std::make_shared<const Scenery>(collider.Bounds(), solid, Placed(cube, *solid), false);
    // A collider that gives no box must be a `MeshCollider`, or this cast throws.
    auto& surface = dynamic_cast<const MeshCollider&>(collider);
    if (surface.Triangles().empty()) return {};
    Matrix34 world = object.GetTransform().World() * Matrix34::Trs(collider.Center(), {}, Vector3::One());
    return std::make_shared<const Scenery>(collider.Bounds(), std::nullopt, Placed(surface.Triangles(), world), false);
}

void Navigation::Impl::Touch(const Bounds& box) {
    // Marks tiles within a surface only. Tiles that several surfaces share are marked once, as
    // `touched` is a set.
    for (NavMeshSurface* surface : surfaces)
        VisitTiles(Common(box, surface->Bounds()), [this](TileKey key) { touched.insert(key); });
}

void Navigation::Impl::TouchSurface(const Bounds& box) {
    if (surfaces.empty()) return Clear();
    // Tiles that exist are marked directly. After a surface was removed, `Touch` would miss them,
    // because it looks only at the surfaces that are left.
    for (auto& [key, tile] : tiles)
        if (tile->bounds.Intersects(box)) touched.insert(key);
    // Finds tiles that do not exist yet, below scenery that a new surface now covers.
    for (auto& [id, thing] : things)
        if (thing.scenery && thing.scenery->bounds.Intersects(box)) Touch(Common(thing.scenery->bounds, box));
}

// --- building ---

void Navigation::Impl::Begin(size_t count) {
    // Copies what the other thread needs, so that it never reads a surface that the game may
    // change or delete meanwhile.
    std::vector<WantedArea> wanted;
    for (NavMeshSurface* surface : surfaces) wanted.push_back({surface->Bounds(), surface->DefaultArea()});
    std::map<TileKey, std::vector<std::shared_ptr<const Scenery>>> orders;
    // Needs at least one marked tile. Call this when no build is under way, as its result would be
    // replaced.
    Bounds around = BoundsOf(*touched.begin()); // grows to contain all requested tiles
    while (!touched.empty() && orders.size() < count) {
        // The tile is unmarked here and not when it is ready, so a change during the build marks
        // it again.
        TileKey key = touched.extract(touched.begin()).value();
        // Makes an empty order, so a tile that has lost all its scenery is still built and
        // replaces the old one.
        orders[key];
        around.Encapsulate(BoundsOf(key));
    }
    for (auto& entry : things)
        if (auto& scenery = entry.second.scenery; scenery && around.Intersects(scenery->bounds))
            VisitTiles(Common(scenery->bounds, around), [&](TileKey key) {
                // `around` can also contain tiles that were not ordered, which are skipped here.
                if (auto order = orders.find(key); order != orders.end()) order->second.push_back(scenery);
            });
    // The orders share ownership of scenery that is constant, so `Look` can give a thing a new
    // shape while the old one is still being read.
    building = std::async(std::launch::async, [orders = std::move(orders), wanted = std::move(wanted)] {
        std::vector<std::pair<TileKey, std::shared_ptr<const NavTile>>> built;
        for (auto& [key, scenery] : orders) built.emplace_back(key, NavTile::Of(key, scenery, wanted));
        return built;
    });
}

void Navigation::Impl::TakeOver() {
    // The mesh is made with the first tiles. The origin in `params` stays zero, so Detour's grid
    // agrees with `TileOf`.
    if (!mesh) {
        mesh = dtAllocNavMesh();
        query = dtAllocNavMeshQuery();
        dtNavMeshParams params{};
        params.tileWidth = params.tileHeight = NavTileSize;
        params.maxTiles = MaxTiles;
        params.maxPolys = MaxPolygons;
        if (dtStatusFailed(mesh->init(&params)) || dtStatusFailed(query->init(mesh, MostSearched)))
            throw std::bad_alloc();
    }
    // `get` waits if the tiles are not ready, passes on an exception of the builder, and leaves
    // `building` empty for the next `Begin`.
    for (auto& [key, tile] : building.get()) Put(key, std::move(tile));
}

void Navigation::Impl::Put(TileKey key, std::shared_ptr<const NavTile> tile) {
    std::shared_ptr<const NavTile>& known = tiles[key];
    // A tile that is already in place does not raise `changes`, so the cached goal and islands
    // stay valid.
    if (known == tile) return;
    known = std::move(tile);
    changes++;
    const dtMeshTile* old[32];
    // The old layers must go first, as Detour refuses a tile whose place and layer are taken.
    for (int i = 0, count = mesh->getTilesAt(key.first, key.second, old, 32); i < count; i++)
        mesh->removeTile(mesh->getTileRef(old[i]), nullptr, nullptr);
    for (const auto& storey : known->storeys) {
        // Each storey is copied, because Detour writes links and flags into the data. With
        // `DT_TILE_FREE_DATA` the mesh owns the copy and frees it with the tile; if adding fails,
        // it still belongs to this method.
        auto* data = static_cast<unsigned char*>(dtAlloc(storey.size(), DT_ALLOC_PERM));
        std::copy(storey.begin(), storey.end(), data);
        dtTileRef added = 0;
        if (dtStatusFailed(mesh->addTile(data, static_cast<int>(storey.size()), DT_TILE_FREE_DATA, 0, &added))) {
            dtFree(data);
            continue;
        }
        const dtMeshTile& polygons = *mesh->getTileByRef(added);
        // New polygons need the bits of all masks in use, or filters that are already known would
        // pass over them.
        for (size_t slot = 0; slot < masks.size(); slot++) Mark(polygons, slot);
    }
    if (known->storeys.empty()) return;
    // Extents of zero mean that there is no tile yet. After that the box only grows until `Clear`,
    // so it may be larger than the mesh but not smaller.
    if (extent.extents == Vector3{}) extent = known->bounds;
    else extent.Encapsulate(known->bounds);
}

void Navigation::Impl::Mark(const dtMeshTile& tile, size_t slot) const {
    // Unused tiles of the mesh have no header and are skipped.
    for (int p = 0; tile.header && p < tile.header->polyCount; p++) {
        dtPoly& polygon = tile.polys[p];
        // Areas are stored one higher than their bit in the mask, so area 1 belongs to bit 0.
        bool isInside = Layers::Has(static_cast<uint32_t>(masks[slot]), polygon.getArea() - 1);
        // Changes one bit and keeps those of other masks: with slot 2, flags 0011 become 0111 if
        // the area is in the mask.
        polygon.flags = static_cast<unsigned short>((polygon.flags & ~(1 << slot)) | (isInside ? 1 << slot : 0));
    }
}

void Navigation::Impl::Clear() {
    // Waits for the builder and drops its tiles, which belong to surfaces that are gone. Things
    // keep their scenery, from which `TouchSurface` marks tiles when there is a surface again.
    if (building.valid()) building.wait();
    building = {};
    // The query refers to the mesh, so it is freed first.
    dtFreeNavMeshQuery(std::exchange(query, nullptr));
    dtFreeNavMesh(std::exchange(mesh, nullptr));
    tiles.clear();
    touched.clear();
    extent = {};
    changes++;
}

// --- queries ---

dtQueryFilter Navigation::Impl::Filter(int areas) {
    auto known = std::find(masks.begin(), masks.end(), areas);
    if (known == masks.end()) {
        // Polygons have 16 bits. The seventeenth mask replaces the oldest one.
        size_t slot = masks.size() < 16 ? masks.size() : 1 + nextMask++ % 15;
        // Slot 0 holds -1, which means all areas, and is never replaced: `1 + nextMask++ % 15`
        // goes through slots 1 to 15 and starts again at 1. A filter is therefore valid only until
        // its slot gets another mask, so ask for one in each query.
        if (slot == masks.size()) masks.push_back(areas);
        else masks[slot] = areas;
        known = masks.begin() + static_cast<ptrdiff_t>(slot);
        // Polygons that are already in the mesh get the bit now. The cast selects the public
        // `getTile`, as the one for a non-const mesh is private.
        for (int t = 0; t < mesh->getMaxTiles(); t++) Mark(*const_cast<const dtNavMesh*>(mesh)->getTile(t), slot);
    }
    dtQueryFilter filter;
    filter.setIncludeFlags(static_cast<unsigned short>(1 << (known - masks.begin())));
    return filter;
}

float Navigation::Impl::Within(const Vector3& point, float distance) const {
    // No point of the mesh is farther than its centre plus half its diagonal: 100 m from the
    // centre with a half diagonal of 50 m, 150 m is enough. This ends the growing searches of
    // callers that ask for any distance.
    return std::min(distance, Distance(point, extent.center) + extent.extents.Magnitude());
}

bool Navigation::Impl::Nearest(const Vector3& point, float distance, int areas, NavPoint& found) {
    if (!mesh) return false;
    distance = Within(point, distance);
    dtQueryFilter filter = Filter(areas);
    // Starts small, because most of the cost is in the size of the box. For a distance of 20 m it
    // tries 2, 8 and 20.
    for (float reach = std::min(distance, 2.f);; reach = std::min(distance, reach * 4)) {
        Vector3 extents{reach, reach + 1, reach}; // one metre higher, as the heights of the mesh are not exact
        NavPoint nearest;
        query->findNearestPoly(&point.x, &extents.x, &filter, &nearest.polygon, &nearest.position.x);
        Vector3 off = nearest.position - point;
        // The search covers a box, so a hit in its corner can be farther than `reach`: (1.9, 1.9)
        // is 2.7 m away with a reach of 2. Something nearer may then lie just outside, so a larger
        // box is tried.
        if (nearest.polygon && (std::hypot(off.x, off.z) <= reach)) {
            found = nearest;
            return true;
        }
        if (reach >= distance) return false;
    }
}

bool Navigation::Impl::NearestOf(const Vector3& point, const Vector3& reach, int areas,
                                 const std::function<bool(const NavPoint&)>& accept, NavPoint& found) {
    struct Search final : dtPolyQuery {
        std::vector<dtPolyRef> found;
        void process(const dtMeshTile*, dtPoly**, dtPolyRef* polygons, int count) override {
            found.insert(found.end(), polygons, polygons + count);
        }
    } search;
    dtQueryFilter filter = Filter(areas);
    // Collects all polygons in the box, as Detour's own nearest search could return one that
    // `accept` refuses.
    query->queryPolygons(&point.x, &reach.x, &filter, &search);
    // Places farther than `reach.x` do not count, even if their polygon is in the box. Nothing is
    // written to `found` if none is accepted.
    float nearest = reach.x;
    bool isFound = false;
    for (dtPolyRef polygon : search.found) {
        NavPoint place{polygon, {}};
        query->closestPointOnPoly(polygon, &point.x, &place.position.x, nullptr);
        float away = Distance(place.position, point);
        // Compares the distance first, so `accept` is asked only about places that would win.
        if (away > nearest || !accept(place)) continue;
        nearest = away;
        found = place;
        isFound = true;
    }
    return isFound;
}

bool Navigation::Impl::Beside(const Vector3& point, int areas, NavPoint& found) {
    constexpr float up = 1, down = 3;
    auto canGetThere = [&](const NavPoint& place) {
        float higher = place.position.y - point.y;
        // For a body at height 10, places from 7 to 11 count.
        return higher <= up && higher >= -down;
    };
    return mesh && NearestOf(point, {4, down, 4}, areas, canGetThere, found);
}

bool Navigation::Impl::NearestReachable(dtPolyRef from, const Vector3& point, float distance, int areas,
                                        NavPoint& found) {
    const Islands& all = IslandsOf(areas);
    auto start = all.find(from);
    // The polygon is not in an island if its area is not allowed or its tile has been replaced.
    if (start == all.end()) return false;
    // `at` finds each place, because the islands and the search use the same areas.
    auto isReachable = [&](const NavPoint& place) { return all.at(place.polygon) == start->second; };
    distance = Within(point, distance);
    for (float reach = std::min(distance, 2.f);; reach = std::min(distance, reach * 4)) {
        if (NearestOf(point, {reach, reach + 1, reach}, areas, isReachable, found)) return true;
        if (reach >= distance) return false;
    }
}

Vector3 Navigation::Impl::OnGround(const Vector3& position) const {
    constexpr float Foot = 0.2f, Down = 3;
    // Starts above the position to find ground that is higher than the mesh. At height 5, the ray
    // covers 6.2 down to 3.2; if it hits nothing, the position stays as it is.
    Vector3 above = position + Vector3{0, 1.2f, 0};
    RaycastHit hit, edge;
    if (!engine.physics.Raycast(above, {0, -1, 0}, hit, Down, SceneryLayers(), Triggers::Ignore)) return position;
    // Keeps the height if a foot would stand on an edge or a slope that the thin ray has missed.
    float lowest = position.y - Walker::Climb;
    if (hit.point.y < lowest &&
        engine.physics.SphereCast(above, Foot, {0, -1, 0}, edge, Down, SceneryLayers(), Triggers::Ignore) &&
        edge.point.y >= lowest)
        return position;
    return {position.x, hit.point.y, position.z};
}

const Navigation::Impl::Goal& Navigation::Impl::GoalAt(const Vector3& point, int areas) {
    int64_t frame = engine.clock.FrameCount();
    // `changes` is compared too, as the mesh can change within a frame. The result refers to the
    // one cached goal, which the next call for another goal overwrites.
    if (goal.point == point && goal.areas == areas && goal.frame == frame && goal.changes == changes) return goal;
    goal = {point, areas, frame, changes, {}};
    NavPoint place;
    if (Nearest(point, 2, areas, place)) goal.place = place;
    // Checks the ground here once, so that agents with the same goal do not each cast rays.
    goal.isThere = goal.place && Arrives(place.position, point);
    return goal;
}

NavMeshPathStatus Navigation::Impl::FindPath(const NavPoint& from, const Vector3& to, int areas,
                                             std::vector<dtPolyRef>& polygons, Vector3& end) {
    polygons.clear();
    constexpr float anywhere = std::numeric_limits<float>::max();
    const Goal& wanted = GoalAt(to, areas);
    NavPoint target = wanted.place.value_or(NavPoint());
    // If there is no mesh within 2 m, the path leads to the nearest place at any distance.
    if (!wanted.place && !Nearest(to, anywhere, areas, target)) return NavMeshPathStatus::Invalid;
    // Checks the islands first, as a search for an unreachable place would go over the whole mesh.
    const Islands& all = IslandsOf(areas);
    // If the target is on another island, the path goes to the nearest place on the agent's own
    // island instead.
    if (auto start = all.find(from.polygon); start != all.end() && start->second != all.at(target.polygon))
        NearestReachable(from.polygon, to, anywhere, areas, target);
    dtQueryFilter filter = Filter(areas);
    dtPolyRef path[MostSearched];
    int count = 0;
    query->findPath(from.polygon, target.polygon, &from.position.x, &target.position.x, &filter, path, &count,
                    MostSearched);
    if (!count) return NavMeshPathStatus::Invalid;
    polygons.assign(path, path + count);
    end = target.position;
    bool arrives = path[count - 1] == target.polygon;
    // Detour returns the way to the closest polygon it got to if it can't reach the target. The
    // path then ends at the point of that polygon nearest to the target.
    if (!arrives) query->closestPointOnPoly(path[count - 1], &target.position.x, &end.x, nullptr);
    bool isGoal = wanted.place && wanted.place->polygon == target.polygon;
    // The cached answer holds for the goal's own place only. A target that was replaced above must
    // be checked itself.
    bool isComplete = arrives && (isGoal ? wanted.isThere : Arrives(end, to));
    return isComplete ? NavMeshPathStatus::Complete : NavMeshPathStatus::Partial;
}

const Navigation::Impl::Islands& Navigation::Impl::IslandsOf(int areas) {
    // New tiles give polygons new references, so the islands of all masks are dropped, and
    // references returned earlier become invalid.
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
        // A polygon keeps the first number it gets, so each is opened once and the search ends.
        if ((shape->flags & filter.getIncludeFlags()) && found.try_emplace(polygon, island).second)
            open.push_back(polygon);
    };
    for (int t = 0; t < all.getMaxTiles(); t++) {
        const dtMeshTile* start = all.getTile(t);
        // The number rises with each polygon, even one that already has an island. Numbers
        // therefore have gaps, but they are only compared for equality.
        for (int p = 0; start->header && p < start->header->polyCount; p++, island++) {
            reach(all.getPolyRefBase(start) | static_cast<dtPolyRef>(p));
            while (!open.empty()) {
                const dtMeshTile* tile;
                const dtPoly* shape;
                all.getTileAndPolyByRefUnsafe(open.back(), &tile, &shape);
                open.pop_back();
                // Links also lead to polygons of neighbouring tiles, so an island can spread over
                // many tiles.
                for (unsigned link = shape->firstLink; link != DT_NULL_LINK; link = tile->links[link].next)
                    reach(tile->links[link].ref);
            }
        }
    }
    return found;
}

size_t Navigation::Impl::Corners(const Vector3& from, const Vector3& to, std::span<const dtPolyRef> polygons,
                                 std::span<Vector3> corners) const {
    int count = 0;
    // `corners` needs room for at least one point. Detour writes plain floats, so the points must
    // lie in memory as three floats each. The first one is the start of the path; if the search
    // fails, the count stays 0.
    query->findStraightPath(&from.x, &to.x, polygons.data(), static_cast<int>(polygons.size()), &corners[0].x, nullptr,
                            nullptr, &count, static_cast<int>(corners.size()));
    return static_cast<size_t>(count);
}
