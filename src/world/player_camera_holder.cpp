/*
 * Points the third person and first person cameras at the same targets and switches between them.
 * Targets may be set before the cameras are known, because they are remembered and Init passes
 * them on. Update has to be called regularly: it runs the brain, levels the real camera and
 * decides whether the player's equipment is drawn.
 */
#include "world/player_camera_holder.h"

#include "engine/container/named_services.h"
#include "engine/engine.h"
#include "engine/log/log.h"
#include "world/layer_masks.h"

static constexpr const char* NotInitialized = "[PlayerCameraHolder] Camera holder isn't initialized";

float PlayerCameraHolder::TargetHeight() const {
    // The height is relative to the parent of the followed transform, not to the world.
    if (follow_) return follow_->LocalPosition().y;
    Log::Error(NotInitialized);
    return 0;
}

void PlayerCameraHolder::TargetHeight(float height) {
    if (!follow_) return Log::Error(NotInitialized);
    Vector3 position = follow_->LocalPosition();
    follow_->LocalPosition({position.x, height, position.z});
}

void PlayerCameraHolder::Follow(Transform* target) {
    follow_ = target;
    for (VirtualCamera* camera : VirtualCameras()) camera->follow = target;
}

void PlayerCameraHolder::LookAt(Transform* target) {
    lookAt_ = target;
    for (VirtualCamera* camera : VirtualCameras()) camera->lookAt = target;
}

void PlayerCameraHolder::Init(VirtualCamera& thirdPersonCamera, VirtualCamera& firstPersonCamera) {
    thirdPerson_ = thirdPersonCamera;
    firstPerson_ = firstPersonCamera;
    Follow(follow_.Get());
    LookAt(lookAt_.Get());
}

std::vector<VirtualCamera*> PlayerCameraHolder::VirtualCameras() const {
    // Both or none: until the two cameras are there, Follow and LookAt only store their targets.
    if (!thirdPerson_ || !firstPerson_) return {};
    return {thirdPerson_.Get(), firstPerson_.Get()};
}

void PlayerCameraHolder::SetCameraBlurEnabled(bool enabled) {
    // Blur belongs to the engine's render settings, which are reached through the camera, so
    // without a camera the call does nothing.
    if (camera_) camera_->GetEngine().render.blur = enabled ? 1.f : 0.f;
}

void PlayerCameraHolder::Update() {
    if (!brain_ || !camera_) return;
    // Must come first, since the steps below read and correct the camera's new pose.
    brain_->ManualUpdate();
    Vector3 angles = camera_->GetTransform().EulerAngles();
    // Takes out the roll, so that the horizon stays level.
    camera_->GetTransform().EulerAngles({angles.x, angles.y, 0});
    constexpr float Body = 0.7f; // metres; from farther away, the camera still sees the body from outside
    // While the first person camera is on, the distance decides: at 2 m the equipment is still
    // drawn, at 0.5 m it is hidden. In third person it is drawn at any distance.
    if (follow_ && firstPerson_)
        ShowBody(!firstPerson_->Enabled() || Distance(camera_->GetTransform().Position(), follow_->Position()) > Body);
}

/// Shows or hides the player's equipment, which would block the view in first person.
void PlayerCameraHolder::ShowBody(bool isSeen) {
    uint32_t& seen = camera_->cullingMask;
    // Changes only the equipment bits and leaves the other layers as they are.
    seen = isSeen ? seen | LayerMasks::CharacterEquipment : seen & ~LayerMasks::CharacterEquipment;
}

void PlayerCameraHolder::SetEnabled(bool enabled) {
    if (camera_) camera_->Enabled(enabled);
}

void PlayerCameraHolder::SetFirstPerson(bool firstPerson) {
    // Takes effect at once, but the next Update decides again by the distance.
    if (camera_) ShowBody(!firstPerson);
    if (firstPerson_) firstPerson_->Enabled(firstPerson);
    if (thirdPerson_) thirdPerson_->Enabled(!firstPerson);
}

REGISTER_SERVICE(PlayerCameraHolder)
