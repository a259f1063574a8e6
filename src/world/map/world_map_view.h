// The parts of the map that stand in its template.
#pragma once

#include "engine/canvas/graphics.h"
#include "engine/scene/scene_object.h"
#include "world/effects/water_effects.h"
#include "world/map/world_map.h"

/// A place to travel to.
class WorldMapMarker final : public Component {
public:
    ELocationType LocationType() const { return locationType_; }
    const std::shared_ptr<const Sprite>& UiIcon() const { return uiIcon_; }
    Vector3 Position() const { return GetTransform().Position(); }
    DERIVED_FIELDS(WorldMapMarker, Component, (locationType_, Named("locationType"), Required()), (uiIcon_, Named("uiIcon")))

private:
    ELocationType locationType_{};
    std::shared_ptr<const Sprite> uiIcon_;
};

/// Moves what the map's camera looks at, within the map.
class MapCameraHandler final : public Component {
public:
    void Move(const Vector2& drag);
    // Does not clamp as Move does, so the next drag, however small, can pull a target near the
    // border back inside the limits.
    void MoveTo(const Vector3& position) { cameraTarget_->Position(position); }
    DERIVED_FIELDS(MapCameraHandler, Component, (cameraTarget_, Named("cameraTarget"), Required()), (mapBounds_, Named("mapBounds")),
                   (cameraSpeed_, Named("cameraSpeed")), (baseOffsetFromSides_, Named("baseOffsetFromSides")), (baseOffsetFromTop_, Named("baseOffsetFromTop")))

private:
    Ref<Transform> cameraTarget_;
    // Only x and z of the bounds are used. The height of the target is not limited.
    Bounds mapBounds_; // around the handler
    // At 0.05, a drag of 100 units moves the target by 5.
    float cameraSpeed_ = 0.05f; // for a unit of the drag
    float baseOffsetFromSides_ = 140, baseOffsetFromTop_ = 265; // what a square screen sees beyond its middle
};

class WorldMapView final : public Component, public IWorldMapView, public IAfterFrameHook {
public:
    // Builds a new list at each call. It is empty until Init has run.
    std::vector<WorldMapMarker*> Markers() const override;
    IWaterDepthTextureGrab* WaterDepthTextureGrab() const override { return waterDepthTextureGrab_.Get(); }
    void Init(ILocationSettingsBase& locationSettings) override;
    void Enable() override;
    void Disable() override;
    void MoveCamera(const Vector2& dragDelta) override;
    void MoveCameraToMarker(const Vector3& markerPosition) override;
    // On a hidden map this only remembers the marker, and Enable then moves the camera there. On
    // an active map the camera moves at once.
    void SetCurrentMarker(ELocationType locationType) override;

    void AfterFrame() override;
    DERIVED_FIELDS(WorldMapView, Component, (markers_, Named("markers"), Near()), (cameraHandler_, Named("cameraHandler"), Near()),
                   (waterDepthTextureGrab_, Named("waterDepthTextureGrab"), Near()))

private:
    // The first list comes from the template. Init fills the second with those whose location has
    // settings, in the same order, so its front is the first usable marker.
    std::vector<Ref<WorldMapMarker>> markers_, valid_;
    Ref<MapCameraHandler> cameraHandler_;
    Ref<::WaterDepthTextureGrab> waterDepthTextureGrab_;
    // Null while no usable marker has the requested type. Enable then leaves the camera where it
    // is.
    Ref<WorldMapMarker> current_;
    // Kept in units of the drag, not of the world, because it goes through Move, which turns and
    // scales it like a drag.
    Vector2 inertia_;
};
