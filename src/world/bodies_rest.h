#pragma once

#include "engine/streams/subscription.h"
#include "model/game.h"

/// Behind a window, and so on the death screen too, nobody hunts, strikes, burns, bleeds, heals or grows hungry, and no
/// trap goes off. Whoever counts the time of a body asks here, or goes by `IBodyTime`. Crafts, trips, the store and the
/// day go on.
inline bool BodiesRest(const GameContext& game) { return game.isWindowOpened() || game.isGamePaused(); }

/// The time of bodies, in seconds. It stands still while they rest, and so does what goes by it: what burns or flies,
/// what is heard, who reels.
class IBodyTime {
public:
    virtual ~IBodyTime() = default;
    virtual float Time() const = 0;
    /// Of the last frame; none while they rest.
    virtual float DeltaTime() const = 0;
    /// Once.
    virtual Subscription After(float seconds, std::function<void()> callback) = 0;
};
