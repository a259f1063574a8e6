// Collects everything that is visible now, ready to be drawn.
#pragma once

#include "engine/display/clearing.h"
#include "engine/display/daylight.h"

class Engine;

/// Looks through the main camera: the first active one that is tagged "MainCamera", or else the first that does not
/// look at a canvas. Without a camera there is only the canvas. If `clearing` is given, it is filled with the things
/// that may fade in front of the player.
Picture TakePicture(Engine& engine, const Palette& palette, const Daylight& daylight, Clearing* clearing = nullptr);
/// What the active `Portrait` sees, lit the same at any hour. None without a portrait.
std::optional<Picture> TakePortrait(Engine& engine, const Palette& palette);
