#pragma once

#include "engine/data/enums.h"

/// Units for a position on a path: path points, metres, or a share of the whole path.
ENUM(PositionUnits, PathUnits, Distance, Normalized)
