// What shapes the navigation mesh.
#pragma once

#include "engine/data/math_fields.h"
#include "engine/scene/component.h"

class Navigation;

/// Wants a mesh on all scenery, or on what lies in its box. Scenery are the solid colliders that belong to no body,
/// agent or obstacle. What moves is part of it wherever it comes to rest: the train, for one.
class NavMeshSurface final : public Component {
public:
    int DefaultArea() const { return defaultArea_; }
    void DefaultArea(int area) { defaultArea_ = area; } // with the next build
    void Build();

    /// In the world.
    ::Bounds Bounds() const;

    /// Frames wait for a part of the mesh that comes late, so that equal scenes give equal results. With this they do
    /// not: no player is kept waiting.
    static void KeepNobodyWaiting(Navigation& navigation);

    DERIVED_FIELDS(NavMeshSurface, Component, defaultArea_, center_, size_)

protected:
    void OnLinked() override;
    void OnEnabled() override;
    void OnDisabled() override;

private:
    int defaultArea_ = 0;
    Vector3 center_, size_; // no size: everything
};

/// A box that nobody walks through, also while it moves: a door leaf. Without a size it is the box of the first
/// collider on or below its object.
class NavMeshObstacle final : public Component {
public:
    void Size(const Vector3& size);
    void Center(const Vector3& center);
    /// What it makes of the unit cube.
    Matrix34 Box() const;

    DERIVED_FIELDS(NavMeshObstacle, Component, center_, size_)

protected:
    void OnEnabled() override;
    void OnDisabled() override;

private:
    Vector3 center_, size_;
};
