// Who comes in a wave, and what becomes of them.
#include "engine/data/collections.h"
#include "engine/ecs/interval_execute_system.h"
#include "engine/ecs/reactive_system.h"
#include "engine/log/log.h"
#include "engine/math/random.h"
#include "model/components/enemy_spawn_point.h"
#include "model/components/wave.h"
#include "model/components/wave_mode_stats.h"
#include "model/game.h"
#include "model/game_ecs_systems.h"
#include "model/records/enemy_spawn_point.h"
#include "model/records/wave_mode_stats.h"
#include "model/systems/command_system.h"
#include "model/wave.h"
#include "model/wave_action.h"
#include "waves/waves_settings.h"
#include "world/game_extensions.h"

namespace {

using M = WaveActionMatcher;

class WaveSpawnTimerSystem final : public IExecuteSystem {
public:
    WaveSpawnTimerSystem(WaveContext& wave, WaveActionContext& commands, ITimeProvider& time)
        : wave_(wave), commands_(commands), time_(time) {}
    void Execute() override {
        if (!wave_.hasSpawnTimer() || !wave_.hasSpawnsRemainingCount()) return;
        float left = wave_.spawnTimer().CurrentTimeS - time_.DeltaTime();
        if (left <= 0) {
            commands_.CreateEntity().isSpawnEnemies(true);
            left = wave_.currentWave().Value.timeBetweenSpawnS;
        }
        wave_.ReplaceSpawnTimer(left);
    }

private:
    WaveContext& wave_;
    WaveActionContext& commands_;
    ITimeProvider& time_;
};
REGISTER_GAME_SYSTEM(WaveSpawnTimerSystem)

class WaveSpawnEnemiesSystem final : public ACommandSystem<M::SpawnEnemies> {
public:
    WaveSpawnEnemiesSystem(WaveActionContext& commands, WaveContext& wave, GameContext& game, IRandomProvider& random)
        : ACommandSystem(commands), wave_(wave), game_(game), random_(random) {}

protected:
    void CarryOut(WaveActionEntity&) override {
        if (!wave_.hasSpawnsRemainingCount()) return;
        int remaining = wave_.spawnsRemainingCount().Value - 1;
        if (remaining < 1) wave_.RemoveSpawnsRemainingCount();
        else wave_.ReplaceSpawnsRemainingCount(remaining);

        GameEntity& location = *game_.locationEntity();
        if (!location.hasSpawnEnemyPoints())
            return Log::Error("[WaveSpawnEnemiesSystem] The location has no place for enemies");
        points_ = location.spawnEnemyPoints().Value;
        Shuffle(points_, random_);

        auto& patterns = wave_.currentWave().Value.enemySpawnPatterns;
        auto& group = patterns[random_.Range(0, static_cast<int>(patterns.size()))].enemyTypes;
        for (size_t i = 0; i < group.size(); i++)
            GameExtensions::CreateAi(game_, group[i], points_[i % points_.size()].Position)
                .AddOwner(location.uid().Value);
    }

private:
    WaveContext& wave_;
    GameContext& game_;
    IRandomProvider& random_;
    std::vector<EnemySpawnPoint> points_;
};
REGISTER_GAME_SYSTEM(WaveSpawnEnemiesSystem)

/// Hears of enemies that died.
class AEnemyDeathSystem : public AReactiveSystemWithPool<GameEntity> {
protected:
    explicit AEnemyDeathSystem(GameContext& game) : AReactiveSystemWithPool(game) {}
    Trigger GetTrigger() const final { return GameMatcher::Dead().Added(); }
    bool Filter(const GameEntity& entity) const final {
        return entity.isAi() && entity.isDead() && !entity.isDestroyed();
    }
};

class WaveEndKillsSystem final : public AEnemyDeathSystem {
public:
    WaveEndKillsSystem(GameContext& game, WaveContext& wave, WaveActionContext& commands)
        : AEnemyDeathSystem(game), wave_(wave), commands_(commands),
          alive_(game.GetGroup(GameMatcher::AllOf(GameMatcher::Ai()).NoneOf(GameMatcher::Dead()))) {}

protected:
    void Execute(std::span<GameEntity* const>) override {
        if (wave_.hasSpawnsRemainingCount() || !wave_.isWaveActive() || alive_.Count() > 0) return;
        wave_.isWaveActive(false);
        commands_.CreateEntity().isChangeWave(true);
        commands_.CreateEntity().isSpawnReward(true);
    }

private:
    WaveContext& wave_;
    WaveActionContext& commands_;
    Group<GameEntity> alive_;
};
REGISTER_GAME_SYSTEM(WaveEndKillsSystem)

/// The HUD tells of it. What it is shall be decided one day.
class WaveSpawnRewardSystem final : public ACommandSystem<M::SpawnReward> {
public:
    explicit WaveSpawnRewardSystem(WaveActionContext& commands) : ACommandSystem(commands) {}

protected:
    void CarryOut(WaveActionEntity&) override { Log::Info("[WaveSpawnRewardSystem] SpawnReward!"); }
};
REGISTER_GAME_SYSTEM(WaveSpawnRewardSystem)

// --- statistics; the damage is counted where the signals of hits are ---

class WavesCompletedStatsSystem final : public AReactiveSystemWithPool<WaveEntity> {
public:
    WavesCompletedStatsSystem(WaveContext& wave, IWavesSettingsBase& waves)
        : AReactiveSystemWithPool(wave), wave_(wave), waves_(waves) {}

protected:
    Trigger GetTrigger() const override { return WaveMatcher::CurrentWave().Added(); }
    bool Filter(const WaveEntity& entity) const override {
        return entity.hasCurrentWave() && entity.currentWave().Value.waveIndex != waves_.GetFirstWave().waveIndex;
    }
    void Execute(std::span<WaveEntity* const>) override {
        WaveModeStats stats = wave_.waveStats().Value;
        stats.wavesCompleted++;
        wave_.ReplaceWaveStats(stats);
    }

private:
    WaveContext& wave_;
    IWavesSettingsBase& waves_;
};
REGISTER_GAME_SYSTEM(WavesCompletedStatsSystem)

class ZomsKilledStatsSystem final : public AEnemyDeathSystem {
public:
    ZomsKilledStatsSystem(GameContext& game, WaveContext& wave) : AEnemyDeathSystem(game), wave_(wave) {}

protected:
    void Execute(std::span<GameEntity* const> enemies) override {
        if (!wave_.hasWaveStats()) return;
        WaveModeStats stats = wave_.waveStats().Value;
        stats.zomsKilled += static_cast<int>(enemies.size());
        wave_.ReplaceWaveStats(stats);
    }

private:
    WaveContext& wave_;
};
REGISTER_GAME_SYSTEM(ZomsKilledStatsSystem)

} // namespace
