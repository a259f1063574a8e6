/*
 * Places a real camera where the current virtual camera wants it. ManualUpdate asks Live for that
 * virtual camera, and its Apply copies the lens, works out a place behind the followed object and
 * sets it, while Reach shortens each part of the offset where something blocks the way. The height
 * and distance of one call are kept for the next, so a second Apply in the same frame would count
 * its time twice.
 */
#include "engine/scene/camera_rig.h"

#include "engine/engine.h"
#include "engine/physics/collider.h"

REGISTER_COMPONENT(VirtualCamera)
REGISTER_COMPONENT(CameraBrain)

void VirtualCamera::Apply(Camera& camera) {
    camera.fieldOfView = fieldOfView;
    camera.farDistance = farDistance;
    if (!follow) return camera.GetTransform().Place(GetTransform().Position(), GetTransform().Rotation());

    Quaternion rotation = follow->Rotation();
    Vector3 position = follow->Position();
    constexpr float LongestStep = 2; // metres; further than that it was put elsewhere
    // Leaves exp(-time / damping) of the gap to the old height, so the pace does not depend on the
    // frame rate. With damping 0.5 and a frame of 0.1 s, about 82 % of the gap remains.
    if (height_ && damping > 0 && std::abs(position.y - *height_) < LongestStep)
        position.y = Lerp(position.y, *height_, std::exp(-GetEngine().clock.DeltaTime() / damping));
    height_ = position.y;
    Vector3 aside = rotation * Vector3{offset.x, offset.y, 0}, behind = rotation * Vector3{0, 0, offset.z};
    position += aside.Normalized() * Reach(position, aside);
    float back = Reach(position, behind);
    constexpr float Return = 6; // metres a second, once nothing is in its way any more
    // Moving closer happens at once, but moving back is limited: in a frame of 0.02 s the distance
    // grows by at most 0.12 m.
    if (back_ && damping > 0) back = std::min(back, *back_ + Return * GetEngine().clock.DeltaTime());
    back_ = back;
    position += behind.Normalized() * back;

    if (lookAt && lookAt != follow) rotation = Quaternion::LookRotation(lookAt->Position() - position);
    camera.GetTransform().Place(position, rotation);
}

float VirtualCamera::Reach(const Vector3& from, const Vector3& way) const {
    static const uint32_t solid = Layers::Mask({"Default", "Ground", "Floor", "Train"}),
                          usable = Layers::Mask({"Interactable"});
    float distance = way.Magnitude();
    if (radius <= 0 || distance <= 0) return distance;
    Physics& physics = GetEngine().physics;
    RaycastHit wall;
    if (physics.SphereCast(from, radius, way, wall, distance, solid, Triggers::Ignore)) distance = wall.distance;
    // Doors and walls that were built stop it as well; trees, boulders and chests fade instead.
    std::array<RaycastHit, 16> hits;
    int count = physics.SphereCastAll(from, radius, way, hits, distance, usable, Triggers::Ignore);
    for (const RaycastHit& hit : std::span(hits).first(static_cast<size_t>(count))) {
        Vector3 size = hit.collider->Bounds().Size();
        if (hit.distance > 0 && size.y > 1.8f && std::max(size.x, size.z) > 1) return hit.distance;
    }
    return distance;
}

VirtualCamera* CameraBrain::Live() {
    // The scenes are searched again only after a virtual camera was switched on or off, so a new
    // priority counts from the next switch.
    if (seen_ == VirtualCamera::switches_) return live_.Get();
    seen_ = VirtualCamera::switches_;
    live_ = nullptr;
    for (VirtualCamera* camera : GetEngine().scenes.FindAll<VirtualCamera>())
        if (camera->IsActive() && (!live_ || camera->priority > live_->priority)) live_ = camera;
    return live_.Get();
}

void CameraBrain::ManualUpdate() {
    Camera* camera = GetObject().Get<Camera>();
    if (VirtualCamera* live = Live(); camera && live) live->Apply(*camera);
}
