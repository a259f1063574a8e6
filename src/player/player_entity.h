/*
 * Declares two ways to a player entity: creating one with a uid, or equipping an existing one.
 */
#pragma once

#include "model/uid.h"

class GameContext;
class GameEntity;
struct IPlayerGameParameters;

namespace GameExtensions {

GameEntity& CreatePlayer(GameContext& game, Uid player, const IPlayerGameParameters& parameters);
void InitPlayer(GameEntity& player, const IPlayerGameParameters& parameters);

} // namespace GameExtensions
