#pragma once

#include "model/game.h"

/// Behind a window, and so on the death screen too, nobody hunts, strikes, burns, bleeds, heals or grows hungry, and no
/// trap goes off. Whoever counts the time of a body asks here. Crafts, trips, the store and the day go on.
inline bool BodiesRest(const GameContext& game) { return game.isWindowOpened() || game.isGamePaused(); }
