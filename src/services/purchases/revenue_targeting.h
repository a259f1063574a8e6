// Who pays and who does not: they are offered different things.
#pragma once

#include "engine/data/enums.h"

/// None: not known yet. A player who once paid stays `Paying`.
ENUM(ERevenueTargetingType, None, Paying, NonPaying)

class IRevenueTargetingHolder {
public:
    virtual ~IRevenueTargetingHolder() = default;
    virtual ERevenueTargetingType Type() const = 0;
    virtual void SetPlayerType(ERevenueTargetingType type) = 0;
};
