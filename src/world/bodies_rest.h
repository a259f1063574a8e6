#pragma once

#include "engine/interface.h"
#include "engine/streams/subscription.h"
#include "model/game.h"

/// Whether time stands still for all bodies, which are the player and the enemies, and for traps. This is so while a
/// window is open, even on the death screen. Crafting, trips, the store and the time of day go on. To count time for a
/// body, use `IBodyTime`.
inline bool BodiesRest(const GameContext& game) { return game.isWindowOpened() || game.isGamePaused(); }

/// A clock in seconds that stops while `BodiesRest` is true. Fires, projectiles, noises and staggering use it too.
struct IBodyTime : Interface {
    virtual float Time() const = 0;
    /// The length of the last frame; 0 while bodies rest.
    virtual float DeltaTime() const = 0;
    virtual Subscription After(float seconds, std::function<void()> callback) = 0;
};
