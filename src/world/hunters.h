// Whoever fights is neither told stories nor given an axe for his gun.
#pragma once

#include "engine/container/service.h"
#include "engine/ecs/group.h"

class GameContext;
class GameEntity;

/// Metres. Whoever is hunted from there has no time to read.
inline constexpr float TooNearToRead = 12;

/// The enemies that are after the player.
class Hunters {
public:
    Hunters();

    /// On the player's own floor, and not so many metres away.
    const GameEntity* Nearest(float within) const;
    bool AreWithin(float metres) const { return Nearest(metres); }

private:
    GameContext& game_ = Need();
    Group<GameEntity> hunters_;
};
