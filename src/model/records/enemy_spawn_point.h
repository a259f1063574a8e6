/*
 * Pairs an enemy type with the position where that enemy spawns.
 */
#pragma once

#include "engine/math/math.h"
#include "model/records/keys.h"

struct EnemySpawnPoint {
    EEnemyType EnemyType{};
    Vector3 Position;
};
