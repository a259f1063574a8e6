// What happens when the train is driven: at the border of a location the map opens.
#pragma once

#include "engine/container/holder.h"
#include "train/locomotive_service.h"

/// Holds the throttle's special behaviour in the tutorial; empty otherwise.
struct ILocomotiveCustomThrottleUsableHandlerHolder : IHolder<ILocomotiveThrottleUsableHandler*> {
    using Interfaces = TypeList<ILocomotiveCustomThrottleUsableHandlerHolder>;
};
