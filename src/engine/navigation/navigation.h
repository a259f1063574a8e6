// Finds the places where bodies can walk, and paths between them.
#pragma once

#include "engine/data/enums.h"
#include "engine/math/math.h"
#include "engine/streams/subscription.h"

#include <memory>

class Collider;
class Component;
class Engine;
class NavMeshAgent;
class NavMeshObstacle;
class NavMeshSurface;

/// A place on the mesh.
struct NavMeshHit {
    Vector3 position;
    float distance = 0; // from the point that was given
};

ENUM(NavMeshPathStatus, Invalid, Partial, Complete)

struct NavMeshPath {
    NavMeshPathStatus status = NavMeshPathStatus::Invalid;
    /// From the start to the end. A partial path ends at the point nearest to its target.
    std::vector<Vector3> corners;
    float Length() const;
};

/// The mesh covers the scenery in the box of each `NavMeshSurface`. It is updated automatically: another thread builds
/// the changed parts again, and the mesh is correct a few frames later. Areas are numbers from 0 to 31. A mask has one
/// bit for each area; −1 means all.
class Navigation {
public:
    explicit Navigation(Engine& engine);
    ~Navigation();

    /// "Walkable" is 0; then come "Zone1" to "Zone25". −1 for an unknown name.
    static int AreaByName(std::string_view name);

    // If nothing is found, returns false and does not change `hit`.
    bool SamplePosition(const Vector3& point, NavMeshHit& hit, float distance, int areas = -1);
    bool FindClosestEdge(const Vector3& point, NavMeshHit& hit, int areas = -1);
    /// Whether there is a path at all; it may be partial.
    bool CalculatePath(const Vector3& from, const Vector3& to, NavMeshPath& path, int areas = -1);

    /// Whether parts of the mesh are still being built.
    bool IsBuilding() const;
    /// Waits until the mesh fits the current world. For tests only.
    void Finish();

private:
    friend class Collider;
    friend class NavMeshAgent;
    friend class NavMeshObstacle;
    friend class NavMeshSurface;
    struct Impl;

    void Update();
    // Colliders and obstacles register themselves here.
    void Add(Component& thing);
    void Remove(const Component& thing);
    void Changed(const Component& thing);

    Engine& engine_;
    std::unique_ptr<Impl> impl_;
    Subscription subscription_;
};
