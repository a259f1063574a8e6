// Walks a character through the solid world.
#pragma once

#include "engine/physics/collider.h"

/// What a move has touched.
ENUM(CollisionFlags, None = 0, Sides = 1, Above = 2, Below = 4)
constexpr CollisionFlags operator|(CollisionFlags a, CollisionFlags b) {
    return static_cast<CollisionFlags>(static_cast<int>(a) | static_cast<int>(b));
}
constexpr CollisionFlags& operator|=(CollisionFlags& a, CollisionFlags b) { return a = a | b; }
constexpr bool Has(CollisionFlags flags, CollisionFlags flag) {
    return (static_cast<int>(flags) & static_cast<int>(flag)) != 0;
}

/// An upright capsule that slides along walls, climbs steps and stays on the floor. Casts hit it and triggers notice
/// it. It goes where its object is: a parent may carry it and anybody may put it elsewhere between two moves.
class CharacterController final : public CapsuleCollider {
public:
    /// Metres in the world. Gravity is the caller's business: who pushes it down with each move keeps it on the floor.
    /// Who does not stand there can still get up on what is within `reach` above its feet.
    CollisionFlags Move(const Vector3& displacement, float reach = 0);
    /// Whether the last move ended on the floor.
    bool IsGrounded() const { return isGrounded_; }

    float slopeLimit = 45; // degrees
    float stepOffset = 0.3f;

    DERIVED_FIELDS(CharacterController, CapsuleCollider, slopeLimit, stepOffset)

protected:
    void OnEnabled() override;
    void OnDisabled() override;

private:
    struct Mover;
    bool isGrounded_ = false;
};
