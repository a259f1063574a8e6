#pragma once

#include "engine/interface.h"
#include "model/records/keys.h"

struct IAttributePointsService : Interface {
    /// Returns the sum for that many points. Points beyond the last upgrade, as after an update, add nothing.
    virtual float GetDeltaByPoints(EPlayerAttribute attribute, int points) = 0;
};
