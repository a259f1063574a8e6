#pragma once

#include "engine/data/enums.h"

/// How a place along a path is measured: in points of the path, in metres, or as a share of the whole.
ENUM(PositionUnits, PathUnits, Distance, Normalized)
