#include "world/line_of_sight.h"

#include "engine/scene/camera.h"
#include "world/camera_holders.h"

Vector3 StartOfSight(const IPlayerCameraHolder& camera) {
    const Transform& eye = camera.GetCamera()->GetTransform();
    const Transform* head = camera.Follow();
    Vector3 forward = eye.Forward();
    constexpr float Before = 0.5f; // metres: a cast ignores what it touches at its start
    float way = head ? (head->Position() - eye.Position()).Dot(forward) - Before : 0;
    return eye.Position() + forward * std::max(way, 0.f);
}
