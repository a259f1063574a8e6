#include "engine/render/room_lamp.h"

#include "engine/scene/transform.h"

REGISTER_COMPONENT(RoomLamp)

float RoomLamp::Reach(const Vector3& point) const {
    constexpr float Threshold = 0.5f; // metres in which it comes
    Vector3 way = GetTransform().InverseTransformPoint(point);
    float inside = std::min({room.x / 2 - std::abs(way.x), room.z / 2 - std::abs(way.z), way.y + room.y, 1 - way.y});
    return Clamp01(inside / Threshold);
}
