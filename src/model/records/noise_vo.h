#pragma once

#include "model/tables/patcher.h"
#include "model/tables/rows.h"

struct NoiseVo {
    ENoiseType Type{};
    float Radius = 0;
    float TimerLengthS = 0;

    FIELDS(NoiseVo, (Type, Key()), Radius, TimerLengthS)
};

struct INoiseSettingsBase : IPatcher {
    /// Throws if there is no row for this type.
    virtual const NoiseVo& GetNoise(ENoiseType type) const = 0;
};
