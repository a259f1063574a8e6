/*
 * Places a spawn point and lists its possible loot with weights.
 */
#pragma once

#include "engine/data/math_fields.h"
#include "model/records/items.h"

struct SpawnPointVo {
    Vector3 Position;
    Quaternion Rotation;
    std::vector<LootChanceVo> LootChances;

    FIELDS(SpawnPointVo, Position, Rotation, LootChances)
};
