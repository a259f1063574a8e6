// What driving the train does: at the border of a location the map opens.
#pragma once

#include "engine/container/holder.h"
#include "train/locomotive_service.h"

/// Empty outside of the tutorial.
class ILocomotiveCustomThrottleUsableHandlerHolder : public IHolder<ILocomotiveThrottleUsableHandler*> {
public:
    using Interfaces = TypeList<ILocomotiveCustomThrottleUsableHandlerHolder>;
};
