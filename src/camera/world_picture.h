// Collects everything that is visible now, ready to be drawn.
#pragma once

#include "engine/display/clearing.h"
#include "engine/display/daylight.h"

class Engine;

/// Draws what the main camera sees: the first active camera with the tag "MainCamera", or else the first active one
/// that does not look at a canvas. Without a camera there is only the canvas. If `clearing` is given, fills it with the
/// things that may fade in front of the player.
Picture TakePicture(Engine& engine, const Palette& palette, const Daylight& daylight, Clearing* clearing = nullptr);
/// Returns what the active `Portrait` sees, with the same light at any hour. None without a portrait.
std::optional<Picture> TakePortrait(Engine& engine, const Palette& palette);
