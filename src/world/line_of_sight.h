// Where what the player sees begins to count as before him.
#pragma once

#include "engine/math/math.h"

class IPlayerCameraHolder;

/// The point of the camera's line of sight where it comes past the player's head. Reach is measured from there, however
/// far behind him the camera is, and nothing behind him is in his way. The camera must be there.
Vector3 StartOfSight(const IPlayerCameraHolder& camera);
