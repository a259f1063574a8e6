// Things that fly, fall and bounce.
#pragma once

#include "engine/data/math_fields.h"
#include "engine/scene/component.h"

class Collider;

struct Contact {
    Collider& own;
    Collider& other;
    Vector3 point, normal; // `normal` points away from the other object
};

/// For components on the object of a `Rigidbody`. Called after the step in which a touch begins.
struct IContactListener {
    virtual ~IContactListener() = default;
    virtual void OnContact(const Contact& contact) = 0;
};

/// Lets physics move its object. The shape is the first solid collider on or below the object, which must not be a
/// mesh. A kinematic rigidbody is moved by other code, and makes triggers notice the colliders below it. When it stops
/// being kinematic, it flies on with its old velocity.
class Rigidbody final : public Component {
public:
    bool IsKinematic() const { return isKinematic_; }
    void IsKinematic(bool kinematic);
    Vector3 Velocity() const { return velocity_; } // metres per second
    void Velocity(const Vector3& velocity) { velocity_ = velocity; }
    /// In kilogram metres per second.
    void AddImpulse(const Vector3& impulse) { velocity_ += impulse / mass_; }
    Vector3 Position() const;

    DERIVED_FIELDS(Rigidbody, Component, mass_, useGravity_, isKinematic_)

protected:
    void OnEnabled() override;
    void OnDisabled() override;

private:
    friend class Physics;
    float mass_ = 1;
    bool useGravity_ = true, isKinematic_ = false;
    Vector3 velocity_, spin_; // spin in radians per second, about each axis
};
