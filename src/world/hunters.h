// Whoever fights is neither told stories nor given an axe for his gun.
#pragma once

#include "engine/container/service.h"
#include "engine/ecs/group.h"

class GameContext;
class GameEntity;

/// Metres. Whoever is hunted from there has no time to read.
inline constexpr float TooNearToRead = 12;
/// Seconds: who has just got up looks round for the player, and hunts nobody yet.
inline constexpr float LooksRoundS = 1.5f;

/// The enemies that are after the player.
class Hunters {
public:
    Hunters();

    /// On the player's own floor, and not so many metres away.
    const GameEntity* Nearest(float within) const { return NearestOf(hunters_, within); }
    /// Who has fallen and will get up hunts nobody, but the fight goes on.
    bool AreWithin(float metres) const { return Nearest(metres) || NearestOf(risers_, metres); }

private:
    const GameEntity* NearestOf(const Group<GameEntity>& enemies, float within) const;

    GameContext& game_ = Need();
    Group<GameEntity> hunters_, risers_;
};
