// How water looks from above and from below.
#pragma once

#include "engine/render/material.h"
#include "engine/scene/scene_object.h"

class Camera;

/// Draws the depth of a piece of water for one camera.
class IWaterDepthTextureGrab {
public:
    virtual ~IWaterDepthTextureGrab() = default;
    virtual void SetTargetCamera(Camera& camera) = 0;
    virtual void Clear() = 0;
};

class IWaterDepthTextureGrabService {
public:
    virtual ~IWaterDepthTextureGrabService() = default;
    /// Back to the location's own; false as long as the player has no camera.
    virtual bool SwitchToMain() = 0;
    virtual void SwitchTo(IWaterDepthTextureGrab& grab) = 0;
};

class IUnderWaterPosyProcessingSettings {
public:
    virtual ~IUnderWaterPosyProcessingSettings() = default;
    virtual const std::optional<Material>& UnderWaterMaterial() const = 0;
    virtual Transform* WaterPlaneTransform() const = 0;
    bool IsEmpty() const { return !UnderWaterMaterial() || !WaterPlaneTransform(); }
};

/// As locations name it in their scene.
struct UnderWaterPosyProcessingSettings final : IUnderWaterPosyProcessingSettings {
    std::optional<Material> underWaterMaterial;
    Ref<Transform> waterPlaneTransform;

    const std::optional<Material>& UnderWaterMaterial() const override { return underWaterMaterial; }
    Transform* WaterPlaneTransform() const override { return waterPlaneTransform.Get(); }
    FIELDS(UnderWaterPosyProcessingSettings, underWaterMaterial, waterPlaneTransform)
};

class IUnderWaterPostProcessingService {
public:
    virtual ~IUnderWaterPostProcessingService() = default;
    /// Null: the effect's own; empty ones switch it off.
    virtual void SetSettings(const IUnderWaterPosyProcessingSettings* settings) = 0;
};
