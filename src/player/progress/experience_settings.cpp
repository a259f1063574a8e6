/*
 * Answers questions about experience from three tables: which level an amount reaches, and what an
 * action or a kill pays. The lookups go by key and treat a missing row as normal, giving 0 or null
 * instead of an error. Only the kill table has a check that each enemy type has a row.
 */
#include "player/progress/experience_settings.h"

#include "model/tables/tables.h"

namespace {

struct ExperienceLevelBase final : IExperienceLevelBase {
    std::vector<PlayerLevelByExperienceVo> levelByExperienceVos;

    // With the largest int, each row counts as reached, so the result is the highest level in the
    // table, or 0 if the table is empty.
    int MaxLevel() const override { return GetLevelByExperience(std::numeric_limits<int>::max()); }

    int GetExperienceByLevel(int level) const override {
        auto* row = FindRow(levelByExperienceVos, &PlayerLevelByExperienceVo::Level, level);
        return row ? row->RequiredExperience : 0;
    }

    // Goes through all rows and keeps the highest level whose requirement is met, so the rows may
    // be in any order. If levels 1, 2 and 3 require 0, 100 and 250, then 120 experience gives
    // level 2. Below the lowest requirement the result is 0.
    int GetLevelByExperience(int experience) const override {
        int reached = 0;
        for (auto& row : levelByExperienceVos)
            if (row.RequiredExperience <= experience) reached = std::max(reached, row.Level);
        return reached;
    }

    const std::vector<PlayerLevelByExperienceVo>& GetAllLevelsByExperience() const override {
        return levelByExperienceVos;
    }

    FIELDS(ExperienceLevelBase, levelByExperienceVos)
};

struct ActionToExperience {
    EPlayerAction actionToExperience{};
    int experience = 0;
    FIELDS(ActionToExperience, (actionToExperience, Key()), experience)
};

struct ExperienceByActionBase final : IExperienceByActionBase {
    std::vector<ActionToExperience> experienceByActionVos;

    int GetExperienceByAction(EPlayerAction action) const override {
        auto* row = FindRow(experienceByActionVos, &ActionToExperience::actionToExperience, action);
        return row ? row->experience : 0;
    }

    FIELDS(ExperienceByActionBase, experienceByActionVos)
};

struct ExperienceByKillBase final : IExperienceByKillBase {
    std::vector<ZombieKillToExperience> experienceByEnemyKillVos;

    // The pointer leads into the table's own vector and is null for an enemy type without a row.
    const ZombieKillToExperience* GetExperienceByEnemyKill(EEnemyType enemyType) const override {
        return FindRow(experienceByEnemyKillVos, &ZombieKillToExperience::EnemyType, enemyType);
    }

    void Check(TableCheck& check) const {
        check.ExpectEach<EEnemyType>("{0} pays no experience",
                                     [&](EEnemyType type) { return GetExperienceByEnemyKill(type); });
    }

    FIELDS(ExperienceByKillBase, experienceByEnemyKillVos)
};

} // namespace

REGISTER_TABLE(IExperienceLevelBase, ExperienceLevelBase)
REGISTER_TABLE(IExperienceByActionBase, ExperienceByActionBase)
REGISTER_TABLE(IExperienceByKillBase, ExperienceByKillBase)
