// Components that shape the navigation mesh.
#pragma once

#include "engine/data/math_fields.h"
#include "engine/scene/component.h"

class Navigation;

/// Creates the mesh on all scenery, or only inside the surface's box. Scenery means all solid colliders that do not
/// belong to a body, an agent or an obstacle. Moving things, such as the train, become scenery where they stop.
class NavMeshSurface final : public Component {
public:
    int DefaultArea() const { return defaultArea_; }
    void DefaultArea(int area) { defaultArea_ = area; } // applies to the next build
    void Build();

    /// Returns the surface's box in world coordinates.
    ::Bounds Bounds() const;

    /// Lets frames continue while tiles of the mesh are being built. By default they wait, so that the same scene
    /// always gives the same result.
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

/// A box that blocks the way, even while it moves, such as a door. If no size is set, this is the box of the first
/// collider on or below the object.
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
