#pragma once

#include "engine/data/enums.h"

ENUM(EDropContainerType, Simple, Locked, Complex)

/// The type of a container that is placed in a location. The members are in `container_id.h`, because new ones are
/// added often.
ENUM_ELSEWHERE(EContainerID)
