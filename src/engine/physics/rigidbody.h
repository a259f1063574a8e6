// Things that fly, fall and bounce.
#pragma once

#include "engine/data/math_fields.h"
#include "engine/scene/component.h"

class Collider;

struct Contact {
    Collider& own;
    Collider& other;
    Vector3 point, normal; // out of the other
};

/// A component on the object of a `Rigidbody` hears of each touch when it begins, after the step in which it began.
struct IContactListener {
    virtual ~IContactListener() = default;
    virtual void OnContact(const Contact& contact) = 0;
};

/// Lets physics move its object. It has the shape of the first solid collider on or below its object; a mesh can not
/// fly. A kinematic one is moved by others, and makes triggers notice the colliders below it. Once it is kinematic no
/// more it flies on as before.
class Rigidbody final : public Component {
public:
    bool IsKinematic() const { return isKinematic_; }
    void IsKinematic(bool kinematic);
    Vector3 Velocity() const { return velocity_; } // metres per second
    void Velocity(const Vector3& velocity) { velocity_ = velocity; }
    /// Metres per second, by kilogram.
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
