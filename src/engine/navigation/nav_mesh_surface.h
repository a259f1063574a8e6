// Components that shape the navigation mesh.
#pragma once

#include "engine/data/math_fields.h"
#include "engine/scene/component.h"

class Navigation;

/// Adds a mesh to all scenery, or only inside its box. Scenery means all solid colliders that do not belong to a body,
/// an agent or an obstacle. Moving things are part of it wherever they come to rest, such as the train.
class NavMeshSurface final : public Component {
public:
    int DefaultArea() const { return defaultArea_; }
    void DefaultArea(int area) { defaultArea_ = area; } // applies to the next build
    void Build();

    /// The box in the world.
    ::Bounds Bounds() const;

    /// Normally a frame waits for a part of the mesh that is late, so that the same scene always gives the same result.
    /// After this call frames do not wait, so that players never have to.
    static void KeepNobodyWaiting(Navigation& navigation);

    DERIVED_FIELDS(NavMeshSurface, Component, defaultArea_, center_, size_)

protected:
    void OnLinked() override;
    void OnEnabled() override;
    void OnDisabled() override;

private:
    int defaultArea_ = 0;
    Vector3 center_, size_; // size 0: everything
};

/// A box that blocks the way, even while it moves, such as the leaf of a door. Without a size, it is the box of the
/// first collider on or below its object.
class NavMeshObstacle final : public Component {
public:
    void Size(const Vector3& size);
    void Center(const Vector3& center);
    /// The matrix that turns the unit cube into this box.
    Matrix34 Box() const;

    DERIVED_FIELDS(NavMeshObstacle, Component, center_, size_)

protected:
    void OnEnabled() override;
    void OnDisabled() override;

private:
    Vector3 center_, size_;
};
