// Checks the game mode.
#pragma once

#include "model/game.h"
#include "model/records/game_mode.h"

// Without a game mode the result is false; testing this first avoids reading a missing component.
inline bool IsIn(const GameContext& game, std::initializer_list<GameMode> modes) {
    return game.hasGameMode() && std::ranges::find(modes, game.gameMode()) != modes.end();
}
