// Finds the enemies that are after the player, so that a fight is not interrupted.
#pragma once

#include "engine/container/service.h"
#include "engine/ecs/group.h"
#include "engine/streams/call.h"

class GameContext;
class GameEntity;

/// Metres. While a hunter is this near, the player has no time to read.
inline constexpr float TooNearToRead = 12;
/// Seconds for which an enemy that has just got up looks round for the player, and does not hunt yet.
inline constexpr float LooksRoundS = 1.5f;

/// The enemies that are after the player.
class Hunters {
public:
    Hunters();

    /// The nearest hunter on the player's own floor, within that many metres, out of those for which `counts` is true.
    const GameEntity* Nearest(float within, Call<bool(const GameEntity&)> counts = Any()) const {
        return NearestOf(hunters_, within, counts);
    }
    /// Fallen enemies that will get up count too: they do not hunt, but the fight goes on.
    bool AreWithin(float metres) const { return Nearest(metres) || NearestOf(risers_, metres); }

private:
    struct Any {
        bool operator()(const GameEntity&) const { return true; }
    };
    const GameEntity* NearestOf(const Group<GameEntity>& enemies, float within,
                                Call<bool(const GameEntity&)> counts = Any()) const;

    GameContext& game_ = Need();
    Group<GameEntity> hunters_, risers_;
};
