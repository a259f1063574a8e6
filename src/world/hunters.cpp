/*
 * Keeps two groups of enemies up to date through component matchers and searches either one for
 * the enemy nearest to the player.
 */
#include "world/hunters.h"

#include "model/game.h"

Hunters::Hunters()
    : hunters_(game_.GetGroup(GameMatcher::AllOf(GameMatcher::Ai(), GameMatcher::Target(), GameMatcher::Position())
                                  .NoneOf(GameMatcher::Dead(), GameMatcher::FakeDead(), GameMatcher::Destroyed()))),
      risers_(game_.GetGroup(GameMatcher::AllOf(GameMatcher::Ai(), GameMatcher::Position())
                                 .AnyOf(GameMatcher::FakeDead(), GameMatcher::AiWaking())
                                 .NoneOf(GameMatcher::Dead(), GameMatcher::Destroyed()))) {}

const GameEntity* Hunters::NearestOf(const Group<GameEntity>& enemies, float within,
                                     Call<bool(const GameEntity&)> counts) const {
    constexpr float Floor = 2; // metres
    const GameEntity *player = game_.playerEntity(), *nearest = nullptr;
    if (!player || !player->hasPosition()) return nullptr;
    for (const GameEntity* enemy : enemies) {
        // Enemies without a target pass, because `risers_` does not require one; those after
        // somebody else are skipped.
        if (enemy->hasTarget() && enemy->target().Uid != player->uid()) continue;
        Vector3 way = enemy->position() - player->position();
        // `counts` comes last, so it is asked only about an enemy that would become the nearest.
        if (std::abs(way.y) >= Floor || way.Magnitude() >= within || !counts(*enemy)) continue;
        // The limit shrinks to the best distance so far: from 12, enemies at 9, 10 and 4 metres
        // give 9, a refusal, then 4.
        within = way.Magnitude();
        nearest = enemy;
    }
    return nearest;
}
