#pragma once

#include "model/records/keys.h"

class IAttributePointsService {
public:
    virtual ~IAttributePointsService() = default;
    /// What so many invested points add up to.
    virtual float GetDeltaByPoints(EPlayerAttribute attribute, int points) = 0;
};
