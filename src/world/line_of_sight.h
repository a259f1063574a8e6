// Where the player's line of sight begins.
#pragma once

#include "engine/math/math.h"

struct IPlayerCameraHolder;

/// The point of the camera's line of sight that is level with the player's head. Reach is measured from there, however
/// far back the camera is, and nothing behind the player can be in the way. Needs a camera.
Vector3 StartOfSight(const IPlayerCameraHolder& camera);
