#pragma once

#include "engine/interface.h"
#include "model/tables/rows.h"

/// The total experience at which a level is reached.
struct PlayerLevelByExperienceVo {
    int Level = 0;
    int RequiredExperience = 0;
    FIELDS(PlayerLevelByExperienceVo, (Level, Key()), RequiredExperience)
};

struct IExperienceLevelBase : Interface {
    virtual int MaxLevel() const = 0;
    /// Returns 0 if the table does not have the level.
    virtual int GetExperienceByLevel(int level) const = 0;
    virtual int GetLevelByExperience(int experience) const = 0;
    virtual const std::vector<PlayerLevelByExperienceVo>& GetAllLevelsByExperience() const = 0;
};

struct IExperienceByActionBase : Interface {
    virtual int GetExperienceByAction(EPlayerAction action) const = 0;
};

struct ZombieKillToExperience {
    EEnemyType EnemyType{};
    int Experience = 0;
    int SuddenExperience = 0; // if the enemy had not noticed the player
    FIELDS(ZombieKillToExperience, (EnemyType, Key()), Experience, SuddenExperience)
};

struct IExperienceByKillBase : Interface {
    virtual const ZombieKillToExperience* GetExperienceByEnemyKill(EEnemyType enemyType) const = 0;
};
