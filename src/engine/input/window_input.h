// From the window to the game.
#pragma once

#include "engine/device/device.h"
#include "engine/display/display.h"
#include "engine/input/input.h"

/// Keys, mouse and fingers go to the input, the size of the window and its focus to the device. False once the player
/// closed it.
bool HandOn(std::span<const DisplayEvent> events, Input& input, IDevice& device);
