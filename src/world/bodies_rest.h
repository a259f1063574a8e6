#pragma once

#include "engine/interface.h"
#include "engine/streams/subscription.h"
#include "model/game.h"

/// Whether bodies rest. While a window is open, even on the death screen, nobody hunts, strikes, burns, bleeds, heals
/// or grows hungry, and no trap goes off. Crafting, trips, the store and the time of day go on. To count time for a
/// body, use `IBodyTime`.
inline bool BodiesRest(const GameContext& game) { return game.isWindowOpened() || game.isGamePaused(); }

/// The time of bodies, in seconds. It stands still while they rest, and everything that uses it stops too: fires,
/// projectiles, noises and staggering.
struct IBodyTime : Interface {
    virtual float Time() const = 0;
    /// The length of the last frame; 0 while bodies rest.
    virtual float DeltaTime() const = 0;
    /// Calls the callback once.
    virtual Subscription After(float seconds, std::function<void()> callback) = 0;
};
