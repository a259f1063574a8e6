#pragma once

#include "engine/container/service.h"
#include "engine/scene/component.h"
#include "engine/tween/tween.h"

class Scenes;

struct FogMaterialSettings {
    Color upColor, downColor; // tint the colours of the hour
    float depthStrength = 0.45f;
    FIELDS(FogMaterialSettings, upColor, downColor, depthStrength)
};

struct FogDistanceSettings {
    float downDistance = 1,     // metres between the two colours
        diffusionDistance = 40; // metres from the top to full mist
    FIELDS(FogDistanceSettings, downDistance, diffusionDistance)
};

struct IFogSettings : Interface {
    virtual const FogMaterialSettings& MaterialSettings() const = 0;
    virtual const FogDistanceSettings& DistanceSettings() const = 0;
    virtual Vector3 TopPosition() const = 0;
};

/// The settings in the scene of a location. The defaults are a light haze.
struct FogSettings final : IFogSettings {
    FogMaterialSettings materialSettings;
    FogDistanceSettings distanceSettings;
    Vector3 topPosition{0, 60, 0};

    const FogMaterialSettings& MaterialSettings() const override { return materialSettings; }
    const FogDistanceSettings& DistanceSettings() const override { return distanceSettings; }
    Vector3 TopPosition() const override { return topPosition; }
    FIELDS(FogSettings, materialSettings, distanceSettings, topPosition)
};

/// The fog effect of the player's camera.
struct ICameraFogService : Interface {
    virtual bool Enabled() const = 0;
    virtual void Enabled(bool enabled) = 0;
    virtual bool IsConfigured() const = 0;
    virtual const FogMaterialSettings& MaterialSettings() const = 0;
    virtual void MaterialSettings(const FogMaterialSettings& settings) = 0;
    virtual const FogDistanceSettings& DistanceSettings() const = 0;
    virtual void DistanceSettings(const FogDistanceSettings& settings) = 0;
    virtual Vector3 TopPosition() const = 0;
    virtual void TopPosition(const Vector3& position) = 0;
    /// Null switches the fog off.
    virtual void SetFog(const IFogSettings* settings) = 0;
};

/// Both functions return false while there is no camera with fog.
struct IFogService : Interface {
    virtual bool SetEnabled(bool enabled) = 0;
    virtual bool SetFog(const IFogSettings& settings) = 0;
};

class FogService final : public Implements<IFogService> {
public:
    explicit FogService(Scenes& scenes) : scenes_(scenes) {}
    bool SetEnabled(bool enabled) override;
    bool SetFog(const IFogSettings& settings) override;

private:
    Scenes& scenes_;
};

/// A component beside a camera. Without settings, the view is clear.
class CameraFogPostEffect final : public Component, public ICameraFogService {
public:
    bool Enabled() const override { return isWanted_; }
    void Enabled(bool enabled) override;
    bool IsConfigured() const override { return isConfigured_; }
    const FogMaterialSettings& MaterialSettings() const override { return fog_.materialSettings; }
    void MaterialSettings(const FogMaterialSettings& settings) override;
    const FogDistanceSettings& DistanceSettings() const override { return fog_.distanceSettings; }
    void DistanceSettings(const FogDistanceSettings& settings) override;
    Vector3 TopPosition() const override { return fog_.topPosition; }
    void TopPosition(const Vector3& position) override;
    void SetFog(const IFogSettings* settings) override;

protected:
    void OnEnabled() override { Show(); }
    void OnDisabled() override { Show(); }

private:
    void Show();

    FogSettings fog_;
    bool isWanted_ = true, isConfigured_ = false;
};

/// Blends from the present fog to another. `topOffset` raises the upper edge.
namespace CameraFogServiceExtensions {

void SetFogWithOffset(ICameraFogService& fog, const IFogSettings& settings, const Vector3& topOffset);
Tween DoTopDistance(Tweens& tweens, ICameraFogService& fog, const Vector3& endTopPosition, float duration);
Tween DoMaterialSettings(Tweens& tweens, ICameraFogService& fog, const FogMaterialSettings& end, float duration);
Tween DoDistanceSettings(Tweens& tweens, ICameraFogService& fog, const FogDistanceSettings& end, float duration);
Sequence DoSettings(Tweens& tweens, ICameraFogService& fog, const IFogSettings& end, const Vector3& topOffset,
                    float duration);

} // namespace CameraFogServiceExtensions
