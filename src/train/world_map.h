// The map on which the player chooses a destination. It stands in the world, far from every location.
#pragma once

#include "engine/container/service.h"
#include "engine/math/math.h"
#include "model/records/keys.h"

struct ILocationSettingsBase;
struct IWaterDepthTextureGrab;
class Transform;
class WorldMapMarker;

struct IWorldMapView : Interface {
    virtual std::vector<WorldMapMarker*> Markers() const = 0;
    /// Null if the place is not on the map.
    virtual WorldMapMarker* MarkerOf(ELocationType locationType) const = 0;
    virtual IWaterDepthTextureGrab* WaterDepthTextureGrab() const = 0;
    virtual void Init(ILocationSettingsBase& locationSettings) = 0;
    virtual void Enable() = 0;
    virtual void Disable() = 0;
    virtual void MoveCamera(const Vector2& dragDelta) = 0;
    virtual void MoveCameraToMarker(const Vector3& markerPosition) = 0;
    virtual void SetCurrentMarker(ELocationType locationType) = 0;
    /// Shows the travelling train instead of the map. The first of `carts` is the locomotive.
    virtual void ShowTrip(const std::vector<const Transform*>& carts, const Transform& driver, ELocationType to) = 0;
    virtual void HideTrip() = 0;
};

struct IWorldMapHolder : Interface {
    /// Null until the map has been opened once.
    virtual IWorldMapView* TryGetMap() = 0;
    /// Loads the map if needed.
    virtual void LoadImmediate(std::function<void(IWorldMapView&)> onComplete) = 0;
};
