// Walks a character through the solid world.
#pragma once

#include "engine/physics/collider.h"

/// The sides on which a move touched something.
ENUM(CollisionFlags, None = 0, Sides = 1, Above = 2, Below = 4)
constexpr CollisionFlags operator|(CollisionFlags a, CollisionFlags b) {
    return static_cast<CollisionFlags>(static_cast<int>(a) | static_cast<int>(b));
}
constexpr CollisionFlags& operator|=(CollisionFlags& a, CollisionFlags b) { return a = a | b; }
constexpr bool Has(CollisionFlags flags, CollisionFlags flag) {
    return (static_cast<int>(flags) & static_cast<int>(flag)) != 0;
}

/// An upright capsule that slides along walls, climbs steps and stays on the floor. Casts hit it and triggers notice
/// it. Each move starts at the position of the object, so a parent can carry the character, and other code can move it.
class CharacterController final : public CapsuleCollider {
public:
    /// Moves by this many metres in world coordinates. The caller adds gravity: to keep the character on the floor,
    /// push it down with each move. Even in the air, it climbs onto things up to `reach` metres above its feet.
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
