// Shapes that can touch each other.
#pragma once

#include "engine/data/math_fields.h"
#include "engine/scene/component.h"
#include "engine/streams/observers.h"

class btCollisionShape;
class Collider;
struct Solid;

/// Called when a collider enters a trigger, at each fixed step while it stays, and when it leaves, even by being
/// switched off or destroyed. Components are called for the colliders on their own object, whichever of the two is the
/// trigger; use `Listen` for other colliders. One of the two must belong to a `Rigidbody` (a kinematic one will do) or
/// be a `CharacterController`.
struct ITriggerListener {
    virtual ~ITriggerListener() = default;
    virtual void OnTriggerEnter(Collider& /*other*/) {}
    virtual void OnTriggerStay(Collider& /*other*/) {}
    virtual void OnTriggerExit(Collider& /*other*/) {}
};

/// Belongs to an object or a bone and moves with it. A trigger stops nothing, and reports what is in it.
class Collider : public Component {
public:
    bool IsTrigger() const { return isTrigger_; }
    void IsTrigger(bool trigger);
    Vector3 Center() const { return center_; }
    void Center(const Vector3& center);

    /// The box around it in the world, even while it is switched off.
    virtual ::Bounds Bounds() const = 0;
    /// The matrix that turns the unit cube into roughly this shape. None for surfaces.
    virtual std::optional<Matrix34> AsBox() const = 0;
    Subscription Listen(ITriggerListener& listener);

    DERIVED_FIELDS(Collider, Component, center_, isTrigger_)

protected:
    void OnEnabled() override;
    void OnDisabled() override;
    /// Call this when the shape has changed.
    void Changed();
    /// The shape for Bullet, around the centre.
    virtual std::unique_ptr<btCollisionShape> MakeShape(const Vector3& scale) const = 0;

private:
    friend class Physics;
    enum class Touching { Enter, Stay, Exit };
    void Tell(Touching touching, Collider& other);
    static void Tell(ITriggerListener& listener, Touching touching, Collider& other);

    Vector3 center_;
    bool isTrigger_ = false;
    Solid* solid_ = nullptr; // while it is active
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

/// Any surface. It is solid only from its front, where its corners run clockwise.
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
