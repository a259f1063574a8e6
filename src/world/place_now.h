// Puts the player somewhere else.
#pragma once

class GameEntity;
struct Vector3;

/// Puts the player's view there at once.
void PlaceNow(GameEntity& player, const Vector3& position);
