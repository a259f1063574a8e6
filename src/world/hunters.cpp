#include "world/hunters.h"

const GameEntity* Hunters::Nearest(float within) const {
    constexpr float Floor = 2; // metres
    const GameEntity *player = game_.playerEntity(), *nearest = nullptr;
    if (!player || !player->hasPosition()) return nullptr;
    for (const GameEntity* enemy : hunters_) {
        if (enemy->target().Uid != player->uid()) continue;
        Vector3 way = enemy->position() - player->position();
        if (std::abs(way.y) >= Floor || way.Magnitude() >= within) continue;
        within = way.Magnitude();
        nearest = enemy;
    }
    return nearest;
}
