/*
 * Adds up mouse movement in two angles while the right button is held, and rebuilds the rotation
 * from them in each frame without roll.
 */
#include "engine/scene/camera_rotation.h"

#include "engine/engine.h"

void CameraRotation::Frame() {
    const Input& input = GetEngine().input;
    if (input.IsHeld(EMouseButton::Right)) {
        Vector2 moved = input.MouseMoved() * sensitivity_;
        angleVertical_ = std::clamp(angleVertical_ - moved.y, minVertical_, maxVertical_);
        angleHorizontal_ += moved.x;
    }
    GetTransform().Rotation(Quaternion::Euler(angleVertical_, angleHorizontal_, 0));
}

REGISTER_COMPONENT(CameraRotation)
