/*
 * Reports a rigidbody's state to the engine's physics: enabling adds its object, with velocity and
 * spin reset to zero, and disabling removes it.
 */
#include "engine/physics/rigidbody.h"

#include "engine/engine.h"

REGISTER_COMPONENT(Rigidbody)

void Rigidbody::IsKinematic(bool kinematic) {
    isKinematic_ = kinematic;
    GetEngine().physics.BodyChanged(GetObject());
}

Vector3 Rigidbody::Position() const { return GetTransform().Position(); }

void Rigidbody::OnEnabled() {
    velocity_ = spin_ = {};
    GetEngine().physics.AddBody(GetObject());
}

void Rigidbody::OnDisabled() { GetEngine().physics.RemoveBody(GetObject()); }
