// The clock, the sky and the weather.
#pragma once

#include "engine/data/curves.h"
#include "engine/interface.h"
#include "engine/render/material.h"
#include "model/tables/patcher.h"

struct IEnvironmentSettings : IPatcher {
    virtual float DecreaseHungerPerSec() const = 0;
    virtual float DecreaseThirstPerSec() const = 0;
    virtual float DecreaseEnergyPerSec() const = 0; // lowers the active maximum of stamina
    virtual float DecreaseHealthPerSecFromHunger() const = 0;
    virtual float DecreaseHealthPerSecFromThirst() const = 0;
    /// The look of loot that was picked up, while it fades.
    virtual const Material& GetPreviewLootCollectedMaterial() const = 0;
    virtual float PreviewLootDestroyDelaySec() const = 0;
    virtual int RealSecondToGameSeconds() const = 0;
};

struct TimeSettings {
    float startTime = 0, endTime = 0; // hours of the day
    FIELDS(TimeSettings, startTime, endTime)
};

struct ITimeOfDayBase : Interface {
    virtual const TimeSettings& DayTimeSettings() const = 0;
};

struct CloudsColorSettings {
    float speedMultiplierToChangeColor = 0;
    Color lightColor, shadowColor;
    FIELDS(CloudsColorSettings, speedMultiplierToChangeColor, lightColor, shadowColor)
};

struct CloudsSettings {
    CloudsColorSettings dayCloudsColorSettings, nightCloudsColorSettings;
    float rotationSpeed = 0;       // degrees per frame
    float speedMovingToPlayer = 0; // share of the way per second
    FIELDS(CloudsSettings, dayCloudsColorSettings, nightCloudsColorSettings, rotationSpeed, speedMovingToPlayer)
};

struct RainyWeatherSettings {
    float chanceOfSpawning = 0; // 0 to 1
    CloudsColorSettings cloudsColorSettings;
    float duration = 0, cooldownAfterTrying = 0, cooldownAfterSpawn = 0; // game hours
    FIELDS(RainyWeatherSettings, chanceOfSpawning, cloudsColorSettings, duration, cooldownAfterTrying,
           cooldownAfterSpawn)
};

struct AngleSettings {
    float sunrise = 0, sunset = 0; // degrees
    FIELDS(AngleSettings, sunrise, sunset)
};

struct SunSettings {
    TimeSettings timeSettings;
    AngleSettings angleSettings;
    Curve nightSunIntensity; // over the night: 0 is dusk, 1 is dawn
    FIELDS(SunSettings, timeSettings, angleSettings, nightSunIntensity)
};

/// The light from above and from the sides, depending on the strength of the sun.
struct EnvironmentSettings {
    Gradient skyGradient, equatorGradient;
    FIELDS(EnvironmentSettings, skyGradient, equatorGradient)
};

struct IWeatherBase : Interface {
    virtual const ::CloudsSettings& CloudsSettings() const = 0;
    virtual const ::RainyWeatherSettings& RainyWeatherSettings() const = 0;
    virtual const ::SunSettings& SunSettings() const = 0;
    virtual const ::EnvironmentSettings& EnvironmentSettings() const = 0;
};
