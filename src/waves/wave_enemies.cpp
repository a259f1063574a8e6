// The enemies of a wave, and what happens when they die.
#include "engine/data/collections.h"
#include "engine/ecs/interval_execute_system.h"
#include "engine/ecs/reactive_system.h"
#include "engine/log/log.h"
#include "engine/math/random.h"
#include "model/attribute.h"
#include "model/components/enemy_spawn_point.h"
#include "model/components/marker_info.h"
#include "model/components/wave.h"
#include "model/components/wave_mode_stats.h"
#include "model/game.h"
#include "model/game_ecs_systems.h"
#include "model/records/enemy_spawn_point.h"
#include "model/records/object_type.h"
#include "model/records/wave_mode_stats.h"
#include "model/systems/command_system.h"
#include "model/wave.h"
#include "model/wave_action.h"
#include "vitals/attribute_commands.h"
#include "waves/wave_weapons.h"
#include "waves/waves_settings.h"
#include "world/game_extensions.h"

namespace {

using M = WaveActionMatcher;

// Counts down to the next group of enemies and asks for it with a command. BeginWaveSystem sets
// the timer to 0, so the first group comes at once. One run asks for one group at most, however
// long the frame was.
struct WaveSpawnTimerSystem final : IExecuteSystem {
    void Execute() override {
        // The count is gone once the last group is spawned. That stops the countdown, although the
        // timer itself stays until the wave changes.
        if (!wave_.hasSpawnTimer() || !wave_.hasSpawnsRemainingCount()) return;
        float left = wave_.spawnTimer().CurrentTimeS - time_.DeltaTime();
        if (left <= 0) {
            waveAction_.CreateEntity().isSpawnEnemies(true);
            left = wave_.currentWave().timeBetweenSpawnS;
        }
        wave_.ReplaceSpawnTimer(left);
    }

    WaveContext& wave_ = Need();
    WaveActionContext& waveAction_ = Need();
    ITimeProvider& time_ = Need();
};
REGISTER_GAME_SYSTEM(WaveSpawnTimerSystem)

struct WaveSpawnEnemiesSystem final : ACommandSystem<M::SpawnEnemies> {
    void CarryOut(WaveActionEntity&) override {
        if (!wave_.hasSpawnsRemainingCount()) return;
        int remaining = wave_.spawnsRemainingCount() - 1;
        // The count is removed rather than left at 0, because its presence tells the other systems
        // that groups are still to come. From 3 it goes to 2, then 1; the third group removes it
        // but still appears.
        if (remaining < 1) wave_.RemoveSpawnsRemainingCount();
        else wave_.ReplaceSpawnsRemainingCount(remaining);

        GameEntity& location = *game_.locationEntity();
        if (!location.hasSpawnEnemyPoints())
            return Log::Error("[WaveSpawnEnemiesSystem] The location has no place for enemies");
        // This is a copy, so shuffling does not reorder the location's own points.
        points_ = location.spawnEnemyPoints();
        Shuffle(points_, random_);

        auto& patterns = wave_.currentWave().enemySpawnPatterns;
        auto& group = patterns[random_.Range(0, static_cast<int>(patterns.size()))].enemyTypes;
        for (size_t i = 0; i < group.size(); i++) {
            // Enemies share a point only if the group is larger than the list: five enemies on
            // three points take the shuffled points 0, 1, 2, 0, 1.
            GameEntity& enemy = GameExtensions::CreateAi(game_, group[i], points_[i % points_.size()].Position);
            enemy.AddOwner(location.uid());
            enemy.AddMarked(mark_); // the player can see where each enemy is
        }
    }

    static MarkerInfo AboveHead() {
        MarkerInfo mark(EMarkerType::Circle);
        mark.Offset = Vector3{0, 2, 0};
        return mark;
    }

    WaveContext& wave_ = Need();
    GameContext& game_ = Need();
    IRandomProvider& random_ = Need();
    std::vector<EnemySpawnPoint> points_;
    MarkerInfo mark_ = AboveHead();
};
REGISTER_GAME_SYSTEM(WaveSpawnEnemiesSystem)

class AEnemyDeathSystem : public AReactiveSystemWithPool<GameEntity> {
protected:
    // The train can be marked dead too, so the condition on Ai keeps it out of the kills.
    Trigger GetTrigger() const final { return GameMatcher::Dead().Added().If(GameMatcher::Ai()); }
};

struct WaveEndKillsSystem final : AEnemyDeathSystem {
    void Execute(std::span<GameEntity* const>) override {
        // Nothing happens while groups are still to come, after the timer has already ended the
        // wave, or while any enemy lives, including those left from earlier waves.
        if (wave_.hasSpawnsRemainingCount() || !wave_.isWaveActive() || alive_.Count() > 0) return;
        wave_.isWaveActive(false);
        waveAction_.CreateEntity().isChangeWave(true);
        // A wave that runs out of time brings no reward, just the half health from
        // WaveEndTimerSystem.
        waveAction_.CreateEntity().isSpawnReward(true);
    }

    WaveContext& wave_ = Need();
    WaveActionContext& waveAction_ = Need();
    GameContext& game_ = Need();
    // Dead enemies remain as entities for a while, so they must be left out here, or the last kill
    // would not end the wave. Declared after game_, which its initializer uses.
    Group<GameEntity> alive_ = game_.GetGroup(GameMatcher::AllOf(GameMatcher::Ai()).NoneOf(GameMatcher::Dead()));
};
REGISTER_GAME_SYSTEM(WaveEndKillsSystem)

/// Restores the player's health, repairs a quarter of the train, and gives the player the best weapon up to this wave.
struct WaveSpawnRewardSystem final : ACommandSystem<M::SpawnReward> {
    void CarryOut(WaveActionEntity&) override {
        constexpr float PartOfTrain = 0.25f;
        Log::Info("[WaveSpawnRewardSystem] SpawnReward!");
        AttributeEntity& body = *attribute_.playerEntity();
        AttributeActionExtensions::ChangeActiveMaxHealth(attributeAction_, body.uid(), body.permanentMaxHealth());
        AttributeActionExtensions::ChangeHealth(attributeAction_, body.uid(), body.permanentMaxHealth());
        GameEntity& train = *game_.locomotiveEntity();
        float most = train.permanentMaxHealth(),
              repair = std::round(most * PartOfTrain); // whole points, as the HUD shows fractions
        // A maximum of 250 gives a repair of 62.5, rounded to 63. At 200 health that makes 263,
        // which is cut to 250.
        train.ReplaceHealth(std::min(train.health() + repair, most));
        // If no weapon is found for this wave, the player keeps the present ones.
        if (EObjectType weapon = BestWeapon(waves_, wave_.currentWave().waveIndex); weapon != EObjectType::None)
            weapons_.Equip(std::array{ItemVo{weapon, 1}});
    }

    WaveContext& wave_ = Need();
    IWavesSettingsBase& waves_ = Need();
    WaveWeapons weapons_;
    AttributeContext& attribute_ = Need();
    AttributeActionContext& attributeAction_ = Need();
    GameContext& game_ = Need();
};
REGISTER_GAME_SYSTEM(WaveSpawnRewardSystem)

// --- statistics; damage is counted with the signals of hits ---

struct WavesCompletedStatsSystem final : AReactiveSystemWithPool<WaveEntity> {
    Trigger GetTrigger() const override { return WaveMatcher::CurrentWave().Added(); }
    bool Filter(const WaveEntity& entity) const override {
        // Entering any wave but the first means that the one before it is over, whether by kills
        // or by time. The component is checked first, as the match may have ended since the
        // trigger.
        return entity.hasCurrentWave() && entity.currentWave().waveIndex != waves_.GetFirstWave().waveIndex;
    }
    void Execute(std::span<WaveEntity* const>) override {
        WaveModeStats stats = wave_.waveStats();
        stats.wavesCompleted++;
        wave_.ReplaceWaveStats(stats);
    }

    WaveContext& wave_ = Need();
    IWavesSettingsBase& waves_ = Need();
};
REGISTER_GAME_SYSTEM(WavesCompletedStatsSystem)

/// Counts dead enemies, and removes them after a while, as a long match would leave hundreds.
struct ZomsKilledStatsSystem final : AEnemyDeathSystem {
    void Execute(std::span<GameEntity* const> enemies) override {
        constexpr float BodyLies = 12;
        // Set before the check for statistics, so that bodies disappear without them too. The time
        // is absolute: an enemy handled at 30 seconds is removed at 42.
        for (GameEntity* enemy : enemies) enemy->ReplaceDestroyAfterTime(time_.Time() + BodyLies);
        if (!wave_.hasWaveStats()) return;
        WaveModeStats stats = wave_.waveStats();
        stats.zomsKilled += static_cast<int>(enemies.size());
        wave_.ReplaceWaveStats(stats);
    }

    WaveContext& wave_ = Need();
    ITimeProvider& time_ = Need();
};
REGISTER_GAME_SYSTEM(ZomsKilledStatsSystem)

} // namespace
