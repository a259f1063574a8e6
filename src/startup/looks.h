// Takes pictures of locations, for developers who build them.
#pragma once

#include "engine/display/clearing.h"
#include "engine/display/daylight.h"
#include "startup/options.h"

class Program;

/// Waits for the match, sets the hour and the weather, and places the player behind the camera.
Picture TakeLook(Program& program, const Look& look, const Palette& palette, const Daylight& daylight, Water* water);
