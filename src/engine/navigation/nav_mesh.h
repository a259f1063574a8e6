// The mesh itself, by Recast and Detour. For the .cpp files of this folder only.
#pragma once

#include "engine/navigation/nav_mesh_agent.h"
#include "engine/navigation/nav_mesh_surface.h"

#include <DetourNavMesh.h>
#include <DetourNavMeshQuery.h>
#include <DetourTileCacheBuilder.h>

/// Who walks: one kind for all, a little slimmer than a door is wide.
namespace Walker {
constexpr float Radius = 0.3f, Height = 1.7f, Climb = 0.4f, Slope = 45;
}

/// A place with the polygon that it lies on.
struct NavPoint {
    dtPolyRef polygon = 0;
    Vector3 position; // as high as the mesh, which is coarse
};

struct Navigation::Impl {
    explicit Impl(Engine& engine) : engine(engine) {}
    ~Impl() { Clear(); }

    // --- building ---

    /// A collider that is part of the mesh, in the world.
    struct Scenery {
        Bounds bounds;
        std::optional<Matrix34> solid; // what it makes of the unit cube
        std::vector<Vector3> corners;
        std::vector<unsigned char> areas;
    };
    /// What was found in a tile, before obstacles are cut out of it. One layer for each storey.
    struct Layer {
        dtTileCacheLayerHeader header;
        std::vector<unsigned char> heights, areas, links;
    };
    using TileKey = std::pair<int, int>;
    struct Obstacle {
        NavMeshObstacle* component;
        uint32_t version = 0;
        Matrix34 box;
        Bounds bounds; // with room for the walker
        bool placed = false;
    };

    void Clear();
    std::vector<Scenery> Gather(const Bounds& box) const;
    /// Builds all tiles that touch a box.
    void Build(const Bounds& box);
    void BuildTile(TileKey key, const std::vector<Scenery>& scenery);
    /// Takes over obstacles that have moved.
    void Carve();
    void CutTile(TileKey key);
    void CutLayer(const Layer& layer, int index);
    void Touch(const Bounds& bounds);
    void Changed(const NavMeshObstacle& obstacle);

    // --- asking ---

    dtQueryFilter Filter(int areas);
    bool Nearest(const Vector3& point, float distance, int areas, NavPoint& found);
    /// With the height of the ground there.
    Vector3 OnGround(const Vector3& position) const;
    /// Whether a path that ends there has come all the way.
    bool Arrives(const Vector3& end, const Vector3& target) const { return Distance(OnGround(end), target) <= 1; }
    /// The polygons on the way and the place where it ends; whether it comes all the way.
    NavMeshPathStatus FindPath(const NavPoint& from, const Vector3& to, int areas, std::vector<dtPolyRef>& polygons,
                               Vector3& end);
    std::vector<Vector3> Corners(const Vector3& from, const Vector3& to, std::span<const dtPolyRef> polygons) const;
    /// Each polygon of these areas with the number of its island: nobody walks from one to another.
    using Islands = std::unordered_map<dtPolyRef, int>;
    const Islands& IslandsOf(int areas);

    Engine& engine;
    dtNavMesh* mesh = nullptr; // none while nobody wants one
    dtNavMeshQuery* query = nullptr;
    std::map<TileKey, std::vector<Layer>> tiles;
    std::set<TileKey> touched;  // to be cut again
    std::vector<int> masks{-1}; // polygons have one bit for each set of areas that was asked for
    size_t nextMask = 0;
    Bounds extent; // of all tiles
    uint32_t changes = 0;
    std::map<int, Islands> islands; // by areas, of the mesh as it was at `islandsAt`
    uint32_t islandsAt = 0;

    std::vector<NavMeshSurface*> surfaces;
    std::vector<Obstacle> obstacles;
    bool obstaclesChanged = false;
    uint64_t moves = 0; // of all transforms, when it last looked at the obstacles
    std::vector<NavMeshAgent*> agents;
};
