// The mesh itself, made with Recast and Detour. Only for the .cpp files of this folder.
#pragma once

#include "engine/navigation/nav_mesh_agent.h"
#include "engine/navigation/nav_mesh_surface.h"
#include "engine/navigation/nav_tile.h"
#include "engine/scene/transform.h"

#include <DetourNavMesh.h>
#include <DetourNavMeshQuery.h>

#include <chrono>
#include <future>
#include <set>

/// A position, and the polygon of the mesh that it is on.
struct NavPoint {
    dtPolyRef polygon = 0;
    Vector3 position; // at the height of the mesh, which is not exact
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
        uint32_t version = 0;                   // of the transform, when it was last checked
        int still = 0;                          // frames since it last moved
        std::shared_ptr<const Scenery> scenery; // its shape in the mesh; null if the thing is not in the mesh
    };

    void Add(Component& component);
    void Remove(const Component& component);
    void Changed(const Component& component);
    /// Checks all things that have changed. Obstacles count at once, other things when they have stopped moving.
    void Look(bool evenIfItMoves = false);
    /// Returns false if the thing must be checked again, because it is moving.
    bool Look(Thing& thing, bool evenIfItMoves);
    std::shared_ptr<const Scenery> SceneryOf(const Component& component) const;
    /// Marks all tiles that something in this box affects, so that they are built again.
    void Touch(const Bounds& box);
    /// Call this when a surface was added or removed.
    void TouchSurface(const Bounds& box);

    /// Builds up to `count` marked tiles on another thread. `TakeOver` adds them to the mesh in a later frame.
    void Begin(size_t count);
    bool HasWork() const { return building.valid() || !touched.empty(); }
    bool waits = true; // whether a frame waits for tiles that are not ready
    bool IsBuilt() const { return building.wait_for(std::chrono::seconds(0)) == std::future_status::ready; }
    void TakeOver();
    void Put(TileKey key, std::shared_ptr<const NavTile> tile);
    /// Sets the bit `slot` of each polygon in the tile whose area is in `masks[slot]`, and clears it in the others.
    void Mark(const dtMeshTile& tile, size_t slot) const;
    void Clear();

    // --- queries ---

    dtQueryFilter Filter(int areas);
    bool Nearest(const Vector3& point, float distance, int areas, NavPoint& found);
    bool NearestOf(const Vector3& point, const Vector3& reach, int areas,
                   const std::function<bool(const NavPoint&)>& accept, NavPoint& found);
    /// Finds the nearest place to stand for a body that is at `point`, even below a train that has stopped there. The
    /// place is at most 1 m higher, so it is never on a roof.
    bool Beside(const Vector3& point, int areas, NavPoint& found);
    /// Limits a distance to the far end of the mesh, as nothing is farther away.
    float Within(const Vector3& point, float distance) const;
    /// Like `Nearest`, but finds only places that can be reached on foot from the polygon `from`.
    bool NearestReachable(dtPolyRef from, const Vector3& point, float distance, int areas, NavPoint& found);
    /// The same position at the height of the ground.
    Vector3 OnGround(const Vector3& position) const;
    /// Whether a path that ends at `end` has reached its target.
    bool Arrives(const Vector3& end, const Vector3& target) const { return Distance(OnGround(end), target) <= 1; }
    struct Goal {
        Vector3 point;
        int areas = 0;
        int64_t frame = -1;
        uint32_t changes = 0;
        std::optional<NavPoint> place; // the nearest place on the mesh, within 2 m of the point
        bool isThere = false;          // whether an agent at `place` has arrived
    };
    /// Caches the last goal for one frame, because many agents have the same goal.
    const Goal& GoalAt(const Vector3& point, int areas);
    /// Finds the polygons of a path, and the place where the path ends. The status says whether it reaches the target.
    NavMeshPathStatus FindPath(const NavPoint& from, const Vector3& to, int areas, std::vector<dtPolyRef>& polygons,
                               Vector3& end);
    /// Writes the points where the path turns, as far as there is room, and returns their number.
    size_t Corners(const Vector3& from, const Vector3& to, std::span<const dtPolyRef> polygons,
                   std::span<Vector3> corners) const;
    /// The number of the island to which each polygon belongs. No path leads from one island to another.
    using Islands = std::unordered_map<dtPolyRef, int>;
    const Islands& IslandsOf(int areas);

    Engine& engine;
    dtNavMesh* mesh = nullptr; // null until tiles have been built
    dtNavMeshQuery* query = nullptr;
    std::map<TileKey, std::shared_ptr<const NavTile>> tiles;
    std::vector<int> masks{-1}; // the areas that each bit of a polygon stands for
    size_t nextMask = 0;
    Bounds extent; // of all tiles
    uint32_t changes = 0;
    std::map<int, Islands> islands; // by areas; out of date if `islandsAt` differs from `changes`
    uint32_t islandsAt = 0;
    Goal goal;

    std::map<int64_t, Thing> things; // by instance id
    std::set<int64_t> restless;      // ids of things that are new, have changed, or are moving
    std::set<TileKey> touched;
    std::future<std::vector<std::pair<TileKey, std::shared_ptr<const NavTile>>>> building;

    std::vector<NavMeshSurface*> surfaces;
    std::vector<NavMeshAgent*> agents;
};
