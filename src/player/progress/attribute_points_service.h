#pragma once

#include "engine/interface.h"
#include "model/records/keys.h"

struct IAttributePointsService : Interface {
    /// Returns the sum of the upgrades for that many points. After an update, the last points may have no upgrade.
    virtual float GetDeltaByPoints(EPlayerAttribute attribute, int points) = 0;
};
