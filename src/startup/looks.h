// Pictures of places, for those who build them.
#pragma once

#include "engine/display/clearing.h"
#include "engine/display/daylight.h"
#include "startup/options.h"

class Program;

/// Waits until the match is up, brings about hour and weather, and has the player stand behind the eye.
Picture TakeLook(Program& program, const Look& look, const Palette& palette, const Daylight& daylight, Water* water);
