// The mist that lies over a location.
#pragma once

#include "engine/data/math_fields.h"

struct FogMaterialSettings {
    Color upColor, downColor;
    float depthStrength = 0;
    FIELDS(FogMaterialSettings, upColor, downColor, depthStrength)
};

struct FogDistanceSettings {
    float downDistance = 0, diffusionDistance = 0; // metres
    FIELDS(FogDistanceSettings, downDistance, diffusionDistance)
};

class IFogSettings {
public:
    virtual ~IFogSettings() = default;
    virtual const FogMaterialSettings& MaterialSettings() const = 0;
    virtual const FogDistanceSettings& DistanceSettings() const = 0;
    virtual Vector3 TopPosition() const = 0;
};

/// As locations name it in their scene.
struct FogSettings final : IFogSettings {
    FogMaterialSettings materialSettings;
    FogDistanceSettings distanceSettings;
    Vector3 topPosition;

    const FogMaterialSettings& MaterialSettings() const override { return materialSettings; }
    const FogDistanceSettings& DistanceSettings() const override { return distanceSettings; }
    Vector3 TopPosition() const override { return topPosition; }
    FIELDS(FogSettings, materialSettings, distanceSettings, topPosition)
};

/// The effect on the player's camera; bound only where the camera has it.
class ICameraFogService {
public:
    virtual ~ICameraFogService() = default;
    virtual bool Enabled() const = 0;
    virtual void Enabled(bool enabled) = 0;
    virtual bool IsConfigured() const = 0;
    virtual const FogMaterialSettings& MaterialSettings() const = 0;
    virtual void MaterialSettings(const FogMaterialSettings& settings) = 0;
    virtual const FogDistanceSettings& DistanceSettings() const = 0;
    virtual void DistanceSettings(const FogDistanceSettings& settings) = 0;
    virtual Vector3 TopPosition() const = 0;
    virtual void TopPosition(const Vector3& position) = 0;
    /// Null switches it off.
    virtual void SetFog(const IFogSettings* settings) = 0;
};

/// Both answer false as long as there is no such camera.
class IFogService {
public:
    virtual ~IFogService() = default;
    virtual bool SetEnabled(bool enabled) = 0;
    virtual bool SetFog(const IFogSettings& settings) = 0;
};
