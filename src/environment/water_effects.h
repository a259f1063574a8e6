// How water looks, from above and from below.
#pragma once

#include "engine/container/service.h"
#include "engine/render/material.h"
#include "engine/render/model.h"
#include "engine/scene/camera.h"
#include "engine/streams/subscription.h"

/// Draws the surface of water for one camera.
struct IWaterDepthTextureGrab : Interface {
    virtual void SetTargetCamera(Camera& camera) = 0;
    virtual void Clear() = 0;
};

struct IWaterDepthTextureGrabService : Interface {
    /// Switches back to the location's own water. Returns false while the player has no camera.
    virtual bool SwitchToMain() = 0;
    virtual void SwitchTo(IWaterDepthTextureGrab& grab) = 0;
};

struct IUnderWaterPostProcessingSettings : Interface {
    virtual const std::optional<Material>& UnderWaterMaterial() const = 0;
    virtual Transform* WaterPlaneTransform() const = 0;
    bool IsEmpty() const { return !UnderWaterMaterial() || !WaterPlaneTransform(); }
};

/// The settings in the scene of a location.
struct UnderWaterPostProcessingSettings final : IUnderWaterPostProcessingSettings {
    std::optional<Material> underWaterMaterial;
    Ref<Transform> waterPlaneTransform;

    const std::optional<Material>& UnderWaterMaterial() const override { return underWaterMaterial; }
    Transform* WaterPlaneTransform() const override { return waterPlaneTransform.Get(); }
    FIELDS(UnderWaterPostProcessingSettings, underWaterMaterial, waterPlaneTransform)
};

struct IUnderWaterPostProcessingService : Interface {
    /// Null uses the effect's own settings; empty settings switch it off.
    virtual void SetSettings(const IUnderWaterPostProcessingSettings* settings) = 0;
};

struct IPlayerCameraHolder;
class Scenes;

/// The surface of a stretch of water. It is visible from `SetTargetCamera` until `Clear`.
class WaterDepthTextureGrab final : public Component, public IWaterDepthTextureGrab {
public:
    void SetTargetCamera(Camera& camera) override;
    void Clear() override;
    DERIVED_FIELDS(WaterDepthTextureGrab, Component, (waterRenderer_, Near()), camera_)

protected:
    void OnLinked() override;

private:
    Ref<Model> waterRenderer_;
    Ref<Camera> camera_; // the first target; if null, the water is hidden at first
};

class WaterDepthTextureGrabService final : public Implements<IWaterDepthTextureGrabService> {
public:
    WaterDepthTextureGrabService(Scenes& scenes, IPlayerCameraHolder& camera) : scenes_(scenes), camera_(camera) {}
    bool SwitchToMain() override;
    void SwitchTo(IWaterDepthTextureGrab& grab) override;

private:
    /// Returns the location's water, or null.
    IWaterDepthTextureGrab* Main() const;

    Scenes& scenes_;
    IPlayerCameraHolder& camera_;
    Ref<IWaterDepthTextureGrab> switched_;
};

/// A component beside a camera. Colours the part of the picture that is under water.
class UnderWaterPostProcessing final : public Component,
                                       public IUnderWaterPostProcessingService,
                                       public IAfterFrameHook {
public:
    void SetSettings(const IUnderWaterPostProcessingSettings* settings) override;
    void AfterFrame() override;
    DERIVED_FIELDS(UnderWaterPostProcessing, Component, defaultSettings_)

protected:
    void OnLinked() override { SetSettings(nullptr); }
    void OnDisabled() override;

private:
    /// Returns the lake from shore to shore, or an endless area if the water has no `Model`.
    Rect Area() const;
    /// Whether the camera is in a pit on dry land, below the surface of the lake.
    bool IsInDryHole() const;

    Needed<IPlayerCameraHolder> player_{this};
    UnderWaterPostProcessingSettings defaultSettings_, settings_;
};
