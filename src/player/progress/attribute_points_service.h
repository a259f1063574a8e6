#pragma once

#include "model/records/keys.h"

class IAttributePointsService {
public:
    virtual ~IAttributePointsService() = default;
    /// What so many invested points add up to. Points beyond the last upgrade, as after an update, give nothing.
    virtual float GetDeltaByPoints(EPlayerAttribute attribute, int points) = 0;
};
