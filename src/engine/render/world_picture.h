// Everything that can be seen now, ready to be drawn.
#pragma once

#include "engine/display/clearing.h"
#include "engine/display/daylight.h"

class Engine;

/// Looks through the main camera: the first active one that is tagged "MainCamera", or else the first that does not
/// look at a canvas. Without any there is only the canvas. Also tells what may fade out before the player, if asked.
Picture TakePicture(Engine& engine, const Palette& palette, const Daylight& daylight, Clearing* clearing = nullptr);
/// What the active `Portrait` sees, by the same light at any hour; none without one.
std::optional<Picture> TakePortrait(Engine& engine, const Palette& palette);
