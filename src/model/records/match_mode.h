/*
 * Numbers the modes from 1, so a zero value matches neither.
 */
#pragma once

#include "engine/data/enums.h"

ENUM(EMatchMode, Regular = 1, Waves)
