// The map in the world, and its camera.
#pragma once

#include "engine/canvas/graphics.h"
#include "train/train_ride.h"
#include "train/world_map.h"

/// A place that the train can go to.
class WorldMapMarker final : public Component {
public:
    ELocationType locationType{};
    Vector3 Position() const { return GetTransform().Position(); }
    DERIVED_FIELDS(WorldMapMarker, Component, (locationType, Required()))
};

/// Moves the point that the map's camera looks at, and keeps it over the map on screens of any shape.
class MapCameraHandler final : public Component {
public:
    void Move(const Vector2& drag);
    /// On narrow screens the camera is farther away, so that the same width of the map is in view.
    void MoveTo(const Vector3& position);
    DERIVED_FIELDS(MapCameraHandler, Component, (cameraTarget, Required()), mapBounds, cameraSpeed, baseOffsetFromSides,
                   baseOffsetFromTop)

private:
    Ref<Transform> cameraTarget;
    Bounds mapBounds;                                         // around this object
    float cameraSpeed = 0.05f;                                // metres per pixel
    float baseOffsetFromSides = 140, baseOffsetFromTop = 265; // for a square screen
};

class WorldMapView final : public Component, public IWorldMapView, public IAfterFrameHook {
public:
    std::vector<WorldMapMarker*> Markers() const override;
    WorldMapMarker* MarkerOf(ELocationType locationType) const override;
    IWaterDepthTextureGrab* WaterDepthTextureGrab() const override { return waterDepthTextureGrab.Get(); }
    /// Shows only the locations that have settings.
    void Init(ILocationSettingsBase& locationSettings) override;
    void Enable() override;
    void Disable() override;
    void MoveCamera(const Vector2& dragDelta) override;
    void MoveCameraToMarker(const Vector3& markerPosition) override;
    void SetCurrentMarker(ELocationType locationType) override;
    void ShowTrip(const std::vector<const Transform*>& carts, const Transform& driver, ELocationType to) override {
        ride->Show(carts, driver, to);
    }
    void HideTrip() override { ride->GetObject().SetActive(false); }

    /// Lets the map glide on for a while after a drag.
    void AfterFrame() override;
    DERIVED_FIELDS(WorldMapView, Component, (markers, Near()), (cameraHandler, Near()), (ride, Near()),
                   waterDepthTextureGrab)

private:
    std::vector<Ref<WorldMapMarker>> markers;
    Ref<MapCameraHandler> cameraHandler;
    Ref<TrainRide> ride;
    Ref<IWaterDepthTextureGrab> waterDepthTextureGrab;

    std::vector<Ref<WorldMapMarker>> valid_;
    Ref<WorldMapMarker> current_;
    Vector2 inertia_;
};
