// The mesh itself, by Recast and Detour. For the .cpp files of this folder only.
#pragma once

#include "engine/navigation/nav_mesh_agent.h"
#include "engine/navigation/nav_mesh_surface.h"
#include "engine/navigation/nav_tile.h"
#include "engine/scene/transform.h"

#include <DetourNavMesh.h>
#include <DetourNavMeshQuery.h>

#include <future>

/// A place with the polygon that it lies on.
struct NavPoint {
    dtPolyRef polygon = 0;
    Vector3 position; // as high as the mesh, which is coarse
};

struct Navigation::Impl {
    explicit Impl(Engine& engine) : engine(engine) {}
    ~Impl() { Clear(); }

    // --- following the world ---

    /// A collider or an obstacle.
    struct Thing final : MoveListener {
        Thing(Impl& mesh, Component& component);
        void OnMoved() override;

        Impl& mesh;
        Component& component;
        const bool isObstacle;
        uint32_t version = 0;                   // of its transform
        int still = 0;                          // frames since it last moved
        std::shared_ptr<const Scenery> scenery; // as it is in the mesh; none if it is no part of it
    };

    void Add(Component& component);
    void Remove(const Component& component);
    void Changed(const Component& component);
    /// At what has changed. Who moves counts when it has come to rest, but an obstacle counts all the time.
    void Look(bool evenIfItMoves = false);
    /// False if it does not count yet.
    bool Look(Thing& thing, bool evenIfItMoves);
    std::shared_ptr<const Scenery> SceneryOf(const Component& component) const;
    /// All tiles on which something in this box bears are to be built.
    void Touch(const Bounds& box);
    /// A surface has come or gone.
    void TouchSurface(const Bounds& box);

    /// Builds some of the touched tiles on another thread. A later frame takes them over.
    void Begin(size_t count);
    bool HasWork() const { return building.valid() || !touched.empty(); }
    bool waits = true; // for a part that comes late
    bool IsBuilt() const { return building.wait_for(std::chrono::seconds(0)) == std::future_status::ready; }
    void TakeOver();
    void Put(TileKey key, std::shared_ptr<const NavTile> tile);
    /// Tells the polygons of a tile whether they lie in the areas of this mask.
    void Mark(const dtMeshTile& tile, size_t slot) const;
    void Clear();

    // --- asking ---

    dtQueryFilter Filter(int areas);
    bool Nearest(const Vector3& point, float distance, int areas, NavPoint& found);
    bool NearestOf(const Vector3& point, const Vector3& reach, int areas,
                   const std::function<bool(const NavPoint&)>& accept, NavPoint& found);
    /// Where somebody can stand who is there now. A train may have come to a halt over him, but nobody gets onto a
    /// roof.
    bool Beside(const Vector3& point, int areas, NavPoint& found);
    /// Nothing is further off than the far end of the mesh.
    float Within(const Vector3& point, float distance) const;
    /// Only places to which one can walk from there.
    bool NearestReachable(dtPolyRef from, const Vector3& point, float distance, int areas, NavPoint& found);
    /// With the height of the ground there.
    Vector3 OnGround(const Vector3& position) const;
    /// Whether a path that ends there has come all the way.
    bool Arrives(const Vector3& end, const Vector3& target) const { return Distance(OnGround(end), target) <= 1; }
    struct Goal {
        Vector3 point;
        int areas = 0;
        int64_t frame = -1;
        uint32_t changes = 0;
        std::optional<NavPoint> place; // near the point, if there is one
        bool isThere = false;          // who stands on it has arrived
    };
    /// The last one is kept for its frame: many are after the same one.
    const Goal& GoalAt(const Vector3& point, int areas);
    /// The polygons on the way and the place where it ends; whether it comes all the way.
    NavMeshPathStatus FindPath(const NavPoint& from, const Vector3& to, int areas, std::vector<dtPolyRef>& polygons,
                               Vector3& end);
    /// Writes down where the way turns, as far as there is room; returns their number.
    size_t Corners(const Vector3& from, const Vector3& to, std::span<const dtPolyRef> polygons,
                   std::span<Vector3> corners) const;
    /// Each polygon of these areas with the number of its island: nobody walks from one to another.
    using Islands = std::unordered_map<dtPolyRef, int>;
    const Islands& IslandsOf(int areas);

    Engine& engine;
    dtNavMesh* mesh = nullptr; // none while nobody wants one
    dtNavMeshQuery* query = nullptr;
    std::map<TileKey, std::shared_ptr<const NavTile>> tiles;
    std::vector<int> masks{-1}; // polygons have one bit for each set of areas that was asked for
    size_t nextMask = 0;
    Bounds extent; // of all tiles
    uint32_t changes = 0;
    std::map<int, Islands> islands; // by areas, of the mesh as it was at `islandsAt`
    uint32_t islandsAt = 0;
    Goal goal;

    std::map<int64_t, Thing> things; // by age
    std::set<int64_t> restless;      // of these: new, changed, or not at rest
    std::set<TileKey> touched;
    std::future<std::vector<std::pair<TileKey, std::shared_ptr<const NavTile>>>> building;

    std::vector<NavMeshSurface*> surfaces;
    std::vector<NavMeshAgent*> agents;
};
