// Passes events from the window to the game.
#pragma once

#include "engine/device/device.h"
#include "engine/display/display.h"
#include "engine/input/input.h"

/// Sends keys, mouse and fingers to the input, and the size and focus of the window to the device. Returns false once
/// the player has closed the window.
bool HandOn(std::span<const DisplayEvent> events, Input& input, IDevice& device);
