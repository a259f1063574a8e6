// What walking, swimming and climbing share.
#pragma once

#include "model/game.h"
#include "world/place_now.h"

/// The player whom the rules of movement can move now; null if there is none with a view.
GameEntity* MovablePlayer(GameContext& game);

/// Moves the player's view at once, by so many metres. Its position follows.
void MoveNow(GameEntity& player, const Vector3& displacement);

/// Less than anybody could walk in a frame.
inline bool IsMoving(const Vector3& displacement) { return displacement.SqrMagnitude() >= 9.9999994e-11f; }
/// That step, or as far towards the ladder that is offered if he walks at it: he looks past his own shoulder, and would
/// walk past what he sees there.
Vector3 TowardsLadder(GameContext& game, const GameEntity& player, const Vector3& step);
