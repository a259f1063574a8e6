#pragma once

#include "model/tables/patcher.h"
#include "model/tables/rows.h"

struct NoiseVo {
    ENoiseType Type{};
    float Radius = 0;
    float TimerLengthS = 0;

    FIELDS(NoiseVo, (Type, Key()), Radius, TimerLengthS)
};

class INoiseSettingsBase : public IPatcher {
public:
    /// An error for a kind without a row.
    virtual const NoiseVo& GetNoise(ENoiseType type) const = 0;
};
