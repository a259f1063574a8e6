/*
 * Tells apart a crosshair at rest from one that is focused.
 */
#pragma once

#include "engine/data/enums.h"

ENUM(ECrosshairState, Idle, Focused)
