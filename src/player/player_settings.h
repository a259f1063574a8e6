#pragma once

#include "engine/data/math_fields.h"
#include "engine/interface.h"
#include "model/tables/patcher.h"
#include "model/tables/rows.h"

struct PlayerSettingsVo {
    float Sensetivity = 0.5f;      // not used by any rule
    float NearbyDistance = 5;      // metres
    int FullReviveCoinsPrice = 10; // not used by any rule

    FIELDS(PlayerSettingsVo, Sensetivity, NearbyDistance, FullReviveCoinsPrice)
};

/// Not used by any rule.
struct MapSettingsVo {
    Vector3 MoveStart{0, 0, -2.4f}, MoveEnd{0, 0, 2.4f};
    int SpeedMultiplier = 1, MaxSpeed = 5;
    int GroundTileXCount = 0, GroundTileZCount = 0, GroundTileSize = 0;
    int LocationThresholdDisance = 0;
    int TileCenterOffset = 0, SecondTutorialTilesOffset = 0;
    float RailLenght = 0;

    FIELDS(MapSettingsVo, MoveStart, MoveEnd, SpeedMultiplier, MaxSpeed, GroundTileXCount, GroundTileZCount,
           GroundTileSize, LocationThresholdDisance, TileCenterOffset, SecondTutorialTilesOffset, RailLenght)
};

struct IGameSettingsBase : IPatcher {
    virtual const PlayerSettingsVo& PlayerSettings() const = 0;
    virtual const MapSettingsVo& MapSettings() const = 0;
};

struct InitialPlayerParameters {
    int initialCoins = 0;
    float initialHealth = 0, initialHunger = 0, initialThirst = 0, initialStamina = 0, initialStrength = 0;
    float initialOxygen = 0, initialVitality = 0;
    int initialFuel = 0, initialSurvivalPoints = 0;

    FIELDS(InitialPlayerParameters, initialCoins, initialHealth, initialHunger, initialThirst, initialStamina,
           initialStrength, initialOxygen, initialVitality, initialFuel, initialSurvivalPoints)
};

struct IPlayerParametersBase : Interface {
    virtual const InitialPlayerParameters& Parameters() const = 0;
};

struct ISwimmingSettingsBase : Interface {
    virtual float SwimmingSpeed() const = 0;
    virtual float DivingSpeed() const = 0;
    /// The depth at which the player stops rising.
    virtual float SubmergenceBorder() const = 0;
};

struct ClimbSettingsVo {
    float climbingSpeed = 0;
    float distanceToTopUntilClimb = 0; // at this distance, the player climbs over the edge
    float climbUpMotion = 0, climbForwardMotion = 0;

    FIELDS(ClimbSettingsVo, climbingSpeed, distanceToTopUntilClimb, climbUpMotion, climbForwardMotion)
};

struct IClimbingSettingsBase : Interface {
    virtual const ClimbSettingsVo& Settings() const = 0;
};

struct SecondBreathSettings {
    int clicksNumberToActivate = 0;
    FIELDS(SecondBreathSettings, clicksNumberToActivate)
};

struct HealthInvulnerabilityBuff {
    std::string buffName;
    float multiplierToStopHealthChanges = 0;
    float duration = 0; // seconds
    FIELDS(HealthInvulnerabilityBuff, buffName, multiplierToStopHealthChanges, duration)
};

/// Not used by any rule.
struct PushOutSettings {
    float radius = 0, throwDistance = 0;
    FIELDS(PushOutSettings, radius, throwDistance)
};

struct ISecondBreathSettingsBase : Interface {
    virtual const ::SecondBreathSettings& SecondBreathSettings() const = 0;
    virtual const ::HealthInvulnerabilityBuff& HealthInvulnerabilityBuff() const = 0;
    virtual const ::PushOutSettings& PushOutSettings() const = 0;
};

struct CameraSettingsVo {
    Vector3 BasicOffset;                       // not used by any rule
    float MaxRotationMagnitudePerSecond = 370; // not used by any rule
    float MinEulerX = -30, MaxEulerX = 20;     // degrees; negative is up
    int PitchRemainTime = 3;                   // seconds after a look round, in which the camera follows at once
    float CenteringSpeed = 60;                 // degrees per second, with which the camera returns after that
    float DefaultPitch = -30;
    float DefaultFOV = 60, ZoomedFOV = 45, ZoomSpeed = 5;

    FIELDS(CameraSettingsVo, BasicOffset, MaxRotationMagnitudePerSecond, MinEulerX, MaxEulerX, PitchRemainTime,
           CenteringSpeed, DefaultPitch, DefaultFOV, ZoomedFOV, ZoomSpeed)
};

std::string ToText(const CameraSettingsVo& settings);

struct ICameraBase : IPatcher {
    virtual const CameraSettingsVo& Settings() const = 0;
};

struct IDebugSettingsBase : Interface {
    virtual bool EnableTutorial() const = 0;
    virtual float MouseSensitivity() const = 0;
    /// Whether keys and mouse control the player directly, without the HUD.
    virtual bool KeyboardAndMouse() const = 0;
};
