// Common functions for walking, swimming and climbing.
#pragma once

#include "model/game.h"
#include "world/place_now.h"

/// Returns the player if the rules of movement can move them now, or null.
GameEntity* MovablePlayer(GameContext& game);

/// Moves the player's scene object at once, by that many metres. The component `Position` is updated from it.
void MoveNow(GameEntity& player, const Vector3& displacement);

/// Whether the step counts as movement. The limit is less than anyone could walk in a frame.
inline bool IsMoving(const Vector3& displacement) { return displacement.SqrMagnitude() >= 9.9999994e-11f; }
/// Returns the step. If the player walks at the ladder that the use button offers, returns a step towards that ladder
/// instead: the camera looks past the player's shoulder, so they would otherwise walk past.
Vector3 TowardsLadder(GameContext& game, const GameEntity& player, const Vector3& step);
