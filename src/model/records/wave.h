// One attack on the train in the wave mode.
#pragma once

#include "engine/data/fields.h"
#include "model/records/keys.h"

struct EnemySpawnPattern {
    std::vector<EEnemyType> enemyTypes; // one enemy each

    FIELDS(EnemySpawnPattern, enemyTypes)
};

struct Wave {
    int waveIndex = 0; // the next wave is the one whose number is one higher
    int waveLengthS = 0;
    int spawnsCount = 0;
    int preparationTimeS = 0;
    float timeBetweenSpawnS = 0;
    float trainMaxHealth = 0;
    float trainRepairOnStart = 0;
    std::vector<EnemySpawnPattern> enemySpawnPatterns;
    EObjectType reward{}; // the weapon that whoever beats it holds from now on, None: as before

    FIELDS(Wave, waveIndex, waveLengthS, spawnsCount, preparationTimeS, timeBetweenSpawnS, trainMaxHealth,
           trainRepairOnStart, enemySpawnPatterns, reward)
};
