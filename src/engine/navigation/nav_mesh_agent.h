// Walks over the navigation mesh.
#pragma once

#include "engine/navigation/navigation.h"
#include "engine/scene/component.h"

/// Moves its object after the hooks of each frame, and turns it in the walking direction. Agents avoid each other.
class NavMeshAgent final : public Component {
public:
    NavMeshAgent();
    ~NavMeshAgent() override;

    float speed = 3.5f;         // metres per second
    float angularSpeed = 120;   // degrees per second
    float stoppingDistance = 0; // distance to keep from the destination
    float radius = 0.4f;

    /// Returns false while the agent is switched off, or if there is no mesh near it.
    bool IsOnNavMesh();
    int AreaMask() const { return areaMask_; }
    void AreaMask(int areas);

    /// Returns false if the agent is not on the mesh. If it cannot reach the target, it goes as close as possible.
    bool Destination(const Vector3& target);
    Vector3 Destination() const { return destination_; }
    /// Whether the agent has a destination and has not arrived.
    bool HasPath();
    void ResetPath() { hasPath_ = false; }
    /// Returns `Invalid` if the agent has no path.
    NavMeshPathStatus PathStatus() const;
    /// Returns the distance along the path, or 0 if there is no path.
    float RemainingDistance();
    Vector3 PathEndPosition();
    /// Finds a path without walking it. Returns false if there is no path at all.
    bool CalculatePath(const Vector3& target, NavMeshPath& path);

    /// Whether the agent can walk all the way to the target. Searches no path, so you can call it in every frame.
    bool CanReach(const Vector3& target);
    /// Finds the place nearest to a point, among all places that the agent can walk to.
    bool SampleReachable(const Vector3& point, NavMeshHit& hit, float distance);

    /// Puts the agent at another place, and keeps its destination. Returns false if there is no mesh near the place.
    bool Warp(const Vector3& position);
    /// Moves one step along the mesh, and stops at its edges.
    void Move(const Vector3& displacement);

    DERIVED_FIELDS(NavMeshAgent, Component, speed, angularSpeed, stoppingDistance, radius, areaMask_)

protected:
    void OnEnabled() override;
    void OnDisabled() override;

private:
    friend class Navigation;
    struct Corridor;

    /// Steps onto the mesh at the position of its object.
    bool Attach();
    void FindPath();
    /// Finds the way again if the mesh has changed, or if the agent was pushed off its way.
    void Refresh();
    void Walk(float seconds);
    void MakeRoom(NavMeshAgent& other);
    bool HasMoved() const;
    Vector3 Ground() const;
    /// Moves the object to where the agent is.
    void Show(const Vector3& ground, float seconds);

    int areaMask_ = -1;
    bool onMesh_ = false, hasPath_ = false;
    Vector3 destination_;
    Vector3 shown_; // where the agent last put its object
    std::unique_ptr<Corridor> corridor_;
};
