// Where one can walk, and how to get there.
#pragma once

#include "engine/data/enums.h"
#include "engine/math/math.h"
#include "engine/streams/subscription.h"

class Collider;
class Component;
class Engine;
class NavMeshAgent;
class NavMeshObstacle;
class NavMeshSurface;

/// A place on the mesh.
struct NavMeshHit {
    Vector3 position;
    float distance = 0; // from the point that was asked about
};

ENUM(NavMeshPathStatus, Invalid, Partial, Complete)

struct NavMeshPath {
    NavMeshPathStatus status = NavMeshPathStatus::Invalid;
    /// From the start to the end. A partial path ends where it came nearest to its target.
    std::vector<Vector3> corners;
    float Length() const;
};

/// The mesh lies on the scenery wherever a `NavMeshSurface` wants it, and follows by itself what comes, goes and moves:
/// another thread builds it anew where something has changed, and it is true a few frames later. Areas are numbers from
/// 0 to 31; a mask has a bit for each, and −1 is all of them.
class Navigation {
public:
    explicit Navigation(Engine& engine);
    ~Navigation();

    /// "Walkable" is 0; then come "Zone1" to "Zone25". −1 for an unknown name.
    static int AreaByName(std::string_view name);

    // A miss gives false and leaves the caller's hit alone.
    bool SamplePosition(const Vector3& point, NavMeshHit& hit, float distance, int areas = -1);
    bool FindClosestEdge(const Vector3& point, NavMeshHit& hit, int areas = -1);
    /// Whether there is a path at all; it may be partial.
    bool CalculatePath(const Vector3& from, const Vector3& to, NavMeshPath& path, int areas = -1);

    /// Whether part of the mesh is still to come.
    bool IsBuilding() const;
    /// Waits until the mesh is as the world is now. For tests; play goes on meanwhile.
    void Finish();

private:
    friend class Collider;
    friend class NavMeshAgent;
    friend class NavMeshObstacle;
    friend class NavMeshSurface;
    struct Impl;

    void Update();
    // What stands in the world.
    void Add(Component& thing);
    void Remove(const Component& thing);
    void Changed(const Component& thing);

    Engine& engine_;
    std::unique_ptr<Impl> impl_;
    Subscription subscription_;
};
