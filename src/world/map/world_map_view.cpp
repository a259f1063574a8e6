/*
 * Shows the places of the map that can be travelled to and moves what its camera looks at. Init
 * must come first, since the current marker is looked up only among the markers that it kept.
 * Drags and the glide after them go through Move, which keeps the target within the map, whereas
 * jumps to a marker set the position directly.
 */
#include "world/map/world_map_view.h"

#include "engine/engine.h"
#include "engine/log/log.h"
#include "world/location/location_settings.h"

REGISTER_COMPONENT(WorldMapMarker)
REGISTER_COMPONENT(MapCameraHandler)
REGISTER_COMPONENT(WorldMapView)

void MapCameraHandler::Move(const Vector2& drag) {
    // Only the yaw of the target turns the drag, so a tilted target still moves level and keeps
    // its height.
    Vector3 way = Quaternion::Euler(0, cameraTarget_->EulerAngles().y, 0) * Vector3{drag.x, 0, drag.y};
    Vector3 position = cameraTarget_->Position() - way * cameraSpeed_;
    const ScreenInfo& screen = GetEngine().device.Screen();
    float aspect = static_cast<float>(screen.width) / static_cast<float>(screen.height);
    // A wide screen sees more to the sides and less ahead. With the default offsets, 2000 by 1000
    // pixels give an aspect of 2, so side is 280 and top is 132.5.
    float side = baseOffsetFromSides_ * aspect, top = baseOffsetFromTop_ / aspect;
    Vector3 min = mapBounds_.Min() + GetTransform().Position(), max = mapBounds_.Max() + GetTransform().Position();
    // The lower limit is applied last, so it wins if the map is narrower than twice the side
    // offset.
    position.x = std::max(std::min(position.x, max.x - side), min.x + side);
    position.z = std::max(std::min(position.z, max.z - top), min.z);
    cameraTarget_->Position(position);
}

void WorldMapView::Init(ILocationSettingsBase& locationSettings) {
    valid_.clear();
    for (auto& marker : markers_) {
        bool isKnown = locationSettings.TryGetSettings(marker->LocationType());
        marker->GetObject().SetActive(isKnown);
        if (isKnown) valid_.push_back(marker);
    }
}

std::vector<WorldMapMarker*> WorldMapView::Markers() const {
    std::vector<WorldMapMarker*> markers;
    for (auto& marker : valid_) markers.push_back(marker.Get());
    return markers;
}

void WorldMapView::SetCurrentMarker(ELocationType locationType) {
    // Forgotten first, so that a type without a usable marker leaves no old marker behind. Of
    // several markers with the same type, the first in the list is kept.
    current_ = nullptr;
    for (auto& marker : valid_) {
        if (marker->LocationType() != locationType) continue;
        if (current_) Log::Error("[{0}] Marker for {1} already exists", "MapView", locationType);
        else current_ = marker;
    }
    if (!GetObject().ActiveSelf() || valid_.empty()) return;
    // Without a match the camera goes to the first usable marker, but current_ stays null.
    cameraHandler_->MoveTo((current_ ? current_ : valid_.front())->Position());
}

void WorldMapView::Enable() {
    GetObject().SetActive(true);
    if (current_) MoveCameraToMarker(current_->Position());
}

void WorldMapView::Disable() {
    GetObject().SetActive(false);
    inertia_ = {};
}

void WorldMapView::MoveCameraToMarker(const Vector3& markerPosition) {
    cameraHandler_->MoveTo(markerPosition);
    // A glide that is still running would carry the camera away from the marker.
    inertia_ = {};
}

void WorldMapView::MoveCamera(const Vector2& dragDelta) {
    cameraHandler_->Move(dragDelta);
    inertia_ += dragDelta;
}

/// After a flick it glides on.
void WorldMapView::AfterFrame() {
    constexpr float InertiaDamping = 8;
    if (inertia_.SqrMagnitude() < 1e-10f) return;
    // At 60 frames per second this takes about 13% off in each frame (8 / 60). The clamp keeps a
    // frame longer than 1/8 s from turning the glide round.
    inertia_ = inertia_ * (1 - Clamp01(GetEngine().clock.DeltaTime() * InertiaDamping));
    cameraHandler_->Move(inertia_);
}
