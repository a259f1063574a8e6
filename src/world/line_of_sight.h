// Where the player's line of sight begins.
#pragma once

#include "engine/math/math.h"

struct IPlayerCameraHolder;

/// Returns the point on the camera's line of sight that is half a metre behind the player's head. Ray casts start
/// there, so the distance of the camera does not matter, and only things close behind the player can be in the way.
/// There must be a camera.
Vector3 StartOfSight(const IPlayerCameraHolder& camera);
