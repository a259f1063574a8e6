/*
 * Turns a world position into a point on the marker layer, and tells whether the target is in
 * view. Both public methods start from Project and return a default result when it yields nothing.
 */
#include "world/screen_positions.h"

#include "engine/canvas/rect_transform.h"
#include "engine/container/named_services.h"
#include "engine/scene/camera.h"
#include "world/camera_holders.h"

std::optional<MarkerService::Projected> MarkerService::Project(const Vector3& worldPosition) const {
    Camera* camera = camera_.GetCamera();
    if (!camera) return std::nullopt;
    const Transform& eye = camera->GetTransform();
    Vector3 way = eye.InverseTransformDirection((worldPosition - eye.Position()).Normalized());
    auto screen = camera->WorldToScreen(worldPosition);
    if (!screen) return Projected{{}, {way.x, way.y, 0}}; // exactly beside the camera, so there is no screen point
    auto point = view_.LayerRect().FromScreen({screen->x, screen->y});
    return point ? std::optional<Projected>({*point, way}) : std::nullopt;
}

ScreenPositionResult MarkerService::GetMarkerScreenPositionClampByEllipse(const Vector3& worldPosition) {
    auto projected = Project(worldPosition);
    if (!projected) return {};
    Ellipse visible = view_.VisibilityEllipse();
    if (projected->way.z > 0 && visible.Contains(projected->point)) return {projected->point, true};
    auto [right, up, ahead] = projected->way;
    // Behind the camera, the backward part is added to the sideways part: right 0.6 and ahead -0.8
    // become right 1, so the marker moves to the side edge.
    if (ahead < 0) right = std::copysign(std::hypot(right, ahead), right); // the side to which the player has to turn
    Vector2 way{right / visible.width, up / visible.height}; // towards the target, as seen from the middle
    return {visible.NormalizedToPointOnEllipse(way.Normalized()), false};
}

ScreenPositionResult MarkerService::GetMarkerScreenPositionWithoutClamp(const Vector3& worldPosition) {
    auto projected = Project(worldPosition);
    if (!projected) return {};
    // The way is a unit vector, so 0.2 accepts targets up to about 78 degrees off the camera's
    // axis.
    return {projected->point, projected->way.z > 0.2f};
}

REGISTER_MATCH_SERVICE(MarkerService)
