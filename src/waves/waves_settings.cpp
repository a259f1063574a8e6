// The settings of the wave mode.
#include "waves/waves_settings.h"

#include "enemies/ai_trees.h"
#include "enemies/enemy_settings.h"
#include "model/records/object_type.h"
#include "model/tables/tables.h"

namespace {

struct WavesSettings {
    std::vector<Wave> waves;
    FIELDS(WavesSettings, waves)
};

struct WavesSettingsBase final : IWavesSettingsBase {
    WavesSettings value;

    // The first wave is the first row, whatever its number; `at` throws if the list is empty.
    const Wave& GetFirstWave() const override { return value.waves.at(0); }
    const Wave* TryGetWaveByIndex(int index) const override { return FindRow(value.waves, &Wave::waveIndex, index); }

    void Check(TableCheck& check) const {
        check.Expect(!value.waves.empty(), "there are no waves");
        auto& enemies = check.Table<IZombieSettingsBase>("tables/waves/ZombieSettingsBase");
        auto& trees = check.Table<IAiBTreeSettingsBase>("tables/waves/AiBTreeSettingsBase");
        for (const Wave& wave : value.waves) {
            // The first row is where play starts, so it needs no predecessor. Any other wave needs
            // a row numbered one lower: with 1, 2 and 4 the check reports 4.
            bool isReached = &wave == &value.waves[0] || TryGetWaveByIndex(wave.waveIndex - 1);
            check.Expect(isReached, "wave {0} is never reached: there is no wave with the number before it",
                         wave.waveIndex);
            check.Expect(!wave.enemySpawnPatterns.empty(), "wave {0} has no enemies", wave.waveIndex);
            for (const EnemySpawnPattern& pattern : wave.enemySpawnPatterns)
                for (EEnemyType enemy : pattern.enemyTypes) { // `Get` throws if the table does not have the type
                    enemies.Get(enemy);
                    trees.Get(enemy);
                }
        }
    }

    FIELDS(WavesSettingsBase, value)
};

} // namespace

// Walks down from `index` until a wave has a reward: if wave 2 has none and wave 1 gives
// BaseballBat, 2 yields BaseballBat. The walk ends at the first number without a row, so an index
// above the last wave gives `None` even when earlier waves have rewards.
EObjectType BestWeapon(const IWavesSettingsBase& waves, int index) {
    while (const Wave* wave = waves.TryGetWaveByIndex(index--))
        if (wave->reward != EObjectType::None) return wave->reward;
    return EObjectType::None;
}

REGISTER_TABLE(IWavesSettingsBase, WavesSettingsBase, BoundBy::Installer)
