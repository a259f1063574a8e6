#pragma once

#include "model/records/keys.h"

class IAttributePointsService {
public:
    virtual ~IAttributePointsService() = default;
    /// Returns the sum for that many points. Points beyond the last upgrade, as after an update, add nothing.
    virtual float GetDeltaByPoints(EPlayerAttribute attribute, int points) = 0;
};
