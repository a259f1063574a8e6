/*
 * Plain data that pairs an enemy type with a position.
 */
#pragma once

#include "engine/math/math.h"
#include "persistence/tables/keys.h"

struct EnemySpawnPoint {
    EEnemyType EnemyType{};
    Vector3 Position;
};
