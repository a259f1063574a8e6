#include "world/hunters.h"

bool Hunters::AreWithin(float metres) const {
    constexpr float Floor = 2; // metres
    const GameEntity* player = game_.playerEntity();
    if (!player || !player->hasPosition()) return false;
    for (const GameEntity* enemy : hunters_) {
        if (enemy->target().Uid != player->uid()) continue;
        Vector3 way = enemy->position() - player->position();
        if (std::abs(way.y) < Floor && way.SqrMagnitude() < metres * metres) return true;
    }
    return false;
}
