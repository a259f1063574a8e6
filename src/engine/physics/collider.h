// Shapes that can touch each other.
#pragma once

#include "engine/data/math_fields.h"
#include "engine/scene/component.h"
#include "engine/streams/observers.h"

class btCollisionShape;
class Collider;
struct Solid;

/// Called when a collider enters a trigger, at each fixed step while it is inside, and when it leaves, is switched off
/// or is destroyed. Components are called if one of the two colliders is on their own object; use `Listen` for
/// colliders of other objects. One of the two must belong to a `Rigidbody`, even a kinematic one, or be a
/// `CharacterController`.
struct ITriggerListener {
    virtual ~ITriggerListener() = default;
    virtual void OnTriggerEnter(Collider& /*other*/) {}
    virtual void OnTriggerStay(Collider& /*other*/) {}
    virtual void OnTriggerExit(Collider& /*other*/) {}
};

/// A shape that moves with its object or bone. A trigger stops nothing, and reports the colliders inside.
class Collider : public Component {
public:
    bool IsTrigger() const { return isTrigger_; }
    void IsTrigger(bool trigger);
    Vector3 Center() const { return center_; }
    void Center(const Vector3& center);

    /// Returns the box around the collider in world coordinates, even while the collider is switched off.
    virtual ::Bounds Bounds() const = 0;
    /// Returns the matrix that turns the unit cube into roughly this shape. None for a `MeshCollider`.
    virtual std::optional<Matrix34> AsBox() const = 0;
    Subscription Listen(ITriggerListener& listener);

    DERIVED_FIELDS(Collider, Component, center_, isTrigger_)

protected:
    void OnEnabled() override;
    void OnDisabled() override;
    /// Call this when the shape has changed.
    void Changed();
    /// Creates the shape for Bullet, around the centre.
    virtual std::unique_ptr<btCollisionShape> MakeShape(const Vector3& scale) const = 0;

private:
    friend class Physics;
    enum class Touching { Enter, Stay, Exit };
    void Tell(Touching touching, Collider& other);
    static void Tell(ITriggerListener& listener, Touching touching, Collider& other);

    Vector3 center_;
    bool isTrigger_ = false;
    Solid* solid_ = nullptr; // null while the collider is inactive
    Observers<Touching, Collider&> listeners_;
};

class BoxCollider final : public Collider {
public:
    Vector3 Size() const { return size_; }
    void Size(const Vector3& size);
    ::Bounds Bounds() const override;
    std::optional<Matrix34> AsBox() const override;

    DERIVED_FIELDS(BoxCollider, Collider, size_)

protected:
    std::unique_ptr<btCollisionShape> MakeShape(const Vector3& scale) const override;

private:
    Vector3 size_ = Vector3::One();
};

class SphereCollider final : public Collider {
public:
    float Radius() const { return radius_; }
    void Radius(float radius);
    ::Bounds Bounds() const override;
    std::optional<Matrix34> AsBox() const override;

    DERIVED_FIELDS(SphereCollider, Collider, radius_)

protected:
    std::unique_ptr<btCollisionShape> MakeShape(const Vector3& scale) const override;

private:
    float radius_ = 0.5f;
};

/// Points along its object's y axis. The height includes both round ends.
class CapsuleCollider : public Collider {
public:
    float Radius() const { return radius_; }
    void Radius(float radius);
    float Height() const { return height_; }
    void Height(float height);
    ::Bounds Bounds() const override;
    std::optional<Matrix34> AsBox() const override;

    DERIVED_FIELDS(CapsuleCollider, Collider, radius_, height_)

protected:
    std::unique_ptr<btCollisionShape> MakeShape(const Vector3& scale) const override;

private:
    float radius_ = 0.5f, height_ = 2;
};

/// A surface of triangles. Only their front is solid, where the corners run clockwise.
class MeshCollider : public Collider {
public:
    /// Three corners for each triangle.
    const std::vector<Vector3>& Triangles() const { return triangles_; }
    void Triangles(std::vector<Vector3> corners);
    ::Bounds Bounds() const override;
    std::optional<Matrix34> AsBox() const override { return {}; }

    DERIVED_FIELDS(MeshCollider, Collider, triangles_)

protected:
    std::unique_ptr<btCollisionShape> MakeShape(const Vector3& scale) const override;

private:
    std::vector<Vector3> triangles_;
};

/// A piece of ground, see `TerrainTriangles`.
class TerrainCollider final : public MeshCollider {
public:
    void Heights(std::vector<float> heights, int columns, Vector2 size);

    DERIVED_FIELDS(TerrainCollider, Collider, heights_, columns_, size_)

protected:
    void OnCreated() override;

private:
    std::vector<float> heights_;
    int columns_ = 0;
    Vector2 size_;
};
