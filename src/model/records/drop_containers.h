#pragma once

#include "engine/data/enums.h"

ENUM(EDropContainerType, Simple, Locked, Complex)

/// Which container of a location it was placed as. The members stand in `container_id.h`, since they grow often.
ENUM_ELSEWHERE(EContainerID)
