#include "engine/scene/camera_rig.h"

#include "engine/engine.h"

REGISTER_COMPONENT(VirtualCamera)
REGISTER_COMPONENT(CameraBrain)

void VirtualCamera::Apply(Camera& camera) {
    camera.fieldOfView = fieldOfView;
    camera.farDistance = farDistance;
    if (!follow) return camera.GetTransform().Place(GetTransform().Position(), GetTransform().Rotation());

    Quaternion rotation = follow->Rotation();
    Vector3 position = follow->Position();
    constexpr float LongestStep = 2; // metres; further than that it was put elsewhere
    if (height_ && damping > 0 && std::abs(position.y - *height_) < LongestStep)
        position.y = Lerp(position.y, *height_, std::exp(-GetEngine().clock.DeltaTime() / damping));
    height_ = position.y;
    static const uint32_t walls = Layers::Mask({"Default", "Ground", "Floor", "Train"});
    auto go = [&](const Vector3& way) {
        float distance = way.Magnitude();
        RaycastHit hit;
        if (radius > 0 && GetEngine().physics.SphereCast(position, radius, way, hit, distance, walls, Triggers::Ignore))
            distance = hit.distance;
        position += way.Normalized() * distance;
    };
    go(rotation * Vector3{offset.x, offset.y, 0});
    go(rotation * Vector3{0, 0, offset.z});

    if (lookAt && lookAt != follow) rotation = Quaternion::LookRotation(lookAt->Position() - position);
    camera.GetTransform().Place(position, rotation);
}

VirtualCamera* CameraBrain::Live() {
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
