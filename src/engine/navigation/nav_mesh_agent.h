// Walks over the navigation mesh.
#pragma once

#include "engine/navigation/navigation.h"
#include "engine/scene/component.h"

/// Moves its object after each frame's hooks and turns it while it walks. Agents step out of each other's way.
class NavMeshAgent final : public Component {
public:
    NavMeshAgent();
    ~NavMeshAgent() override;

    float speed = 3.5f;         // metres per second
    float angularSpeed = 120;   // degrees per second
    float stoppingDistance = 0; // from its destination; it comes as near as it can
    float radius = 0.4f;

    /// False while it is switched off or there is no mesh under it; it steps onto a mesh that comes near.
    bool IsOnNavMesh();
    int AreaMask() const { return areaMask_; }
    void AreaMask(int areas);

    /// Refused while it is not on the mesh. A target out of reach leads it as near as it can get.
    bool Destination(const Vector3& target);
    Vector3 Destination() const { return destination_; }
    /// From the order to go until it has arrived.
    bool HasPath();
    void ResetPath() { hasPath_ = false; }
    /// Invalid without one.
    NavMeshPathStatus PathStatus() const;
    /// Along the path; 0 without one.
    float RemainingDistance();
    Vector3 PathEndPosition();
    /// Without going there. False if there is none at all.
    bool CalculatePath(const Vector3& target, NavMeshPath& path);

    /// Whether such a path would come all the way. None is looked for, so this can be asked all the time.
    bool CanReach(const Vector3& target);
    /// The place nearest to a point, of all those to which it can walk.
    bool SampleReachable(const Vector3& point, NavMeshHit& hit, float distance);

    /// Puts it somewhere else; it keeps its destination. Tells whether there is a mesh.
    bool Warp(const Vector3& position);
    /// A step along the mesh, which ends at its edges.
    void Move(const Vector3& displacement);

    DERIVED_FIELDS(NavMeshAgent, Component, speed, angularSpeed, stoppingDistance, radius, areaMask_)

protected:
    void OnEnabled() override;
    void OnDisabled() override;

private:
    friend class Navigation;
    struct Corridor;

    /// Steps onto the mesh where its object is.
    bool Attach();
    void FindPath();
    /// After the mesh has changed.
    void Refresh();
    void Walk(float seconds);
    void MakeRoom(NavMeshAgent& other);
    bool HasMoved() const;
    Vector3 Ground() const;
    /// Puts the object where the agent is.
    void Show(const Vector3& ground, float seconds);

    int areaMask_ = -1;
    bool onMesh_ = false, hasPath_ = false;
    Vector3 destination_;
    Vector3 shown_; // where it last put its object
    std::unique_ptr<Corridor> corridor_;
};
