// One wave of enemies in the wave mode.
#pragma once

#include "engine/data/fields.h"
#include "model/records/keys.h"

struct EnemySpawnPattern {
    std::vector<EEnemyType> enemyTypes; // one enemy for each element

    FIELDS(EnemySpawnPattern, enemyTypes)
};

struct Wave {
    int waveIndex = 0; // the number of the wave; the next wave is `waveIndex + 1`
    int waveLengthS = 0;
    int spawnsCount = 0;
    int preparationTimeS = 0;
    float timeBetweenSpawnS = 0;
    float trainMaxHealth = 0;
    float trainRepairOnStart = 0;
    std::vector<EnemySpawnPattern> enemySpawnPatterns;
    EObjectType reward{}; // the weapon for beating this wave; None: there is no new one

    FIELDS(Wave, waveIndex, waveLengthS, spawnsCount, preparationTimeS, timeBetweenSpawnS, trainMaxHealth,
           trainRepairOnStart, enemySpawnPatterns, reward)
};
