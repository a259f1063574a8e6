#pragma once

class GameEntity;
struct Vector3;

/// Moves the player's view to that position at once.
void PlaceNow(GameEntity& player, const Vector3& position);
