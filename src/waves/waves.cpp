// A match in wave mode: time to prepare, a wave, and so on until the player or the train is lost.
#include "engine/ecs/interval_execute_system.h"
#include "engine/ecs/reactive_system.h"
#include "engine/loading/loading_progress.h"
#include "engine/signals/windows.h"
#include "engine/streams/frame_streams.h"
#include "environment/hour.h"
#include "items/object_settings.h"
#include "model/action.h"
#include "model/attribute.h"
#include "model/components/wave.h"
#include "model/components/wave_mode_stats.h"
#include "model/game.h"
#include "model/game_ecs_systems.h"
#include "model/input.h"
#include "model/records/wave_mode_stats.h"
#include "model/wave.h"
#include "model/wave_action.h"
#include "vitals/attribute_commands.h"
#include "waves/wave_mode_stats_service.h"
#include "waves/wave_weapons.h"
#include "waves/waves_settings.h"

// Defined in hud_windows.cpp.
struct WavesGameHudWindow;
struct WaveModeEndWindow;

namespace {

using M = WaveActionMatcher;

/// Reacts to a command. If there are several of the same type in a frame, only one is carried out.
template <auto* Command>
class AWaveCommandSystem : public AReactiveSystemWithPool<WaveActionEntity> {
protected:
    using AReactiveSystemWithPool::AReactiveSystemWithPool;
    virtual void CarryOut() = 0;

    Trigger GetTrigger() const final { return Command().Added(); }
    bool Filter(const WaveActionEntity& command) const final { return !command.isDestroyed(); }
    void Execute(std::span<WaveActionEntity* const> commands) final {
        for (WaveActionEntity* command : commands) command->isDestroyed(true);
        CarryOut();
    }
};

/// Returns the time left, or none when it is up.
std::optional<float> Left(float timer, ITimeProvider& time) {
    float left = timer - time.DeltaTime();
    return left > 0 ? std::optional(left) : std::nullopt;
}

// --- the start of a match ---

struct WavesWindowInitializeSystem final : IInitializeSystem {
    void Initialize() override { OpenWindow<WavesGameHudWindow>(bus_, EWindowLayer::Local); }

    SignalBus& bus_ = Need();
};
REGISTER_GAME_SYSTEM(WavesWindowInitializeSystem)

/// Starts the match when everything is loaded.
struct WaveModeInitializeSystem final : IInitializeSystem {
    void Initialize() override {
        waiting_ = EveryFixedStep(loop_).Subscribe([this] {
            if (progress_.Value()) return;
            waveAction_.CreateEntity().isStartWaveMode(true);
            waiting_.End();
        });
    }

    FrameLoop& loop_ = Need();
    WaveActionContext& waveAction_ = Need();
    ILoadingProgressHolder& progress_ = Need();
    Subscription waiting_;
};
REGISTER_GAME_SYSTEM(WaveModeInitializeSystem)

/// Starts the first match, and each new match after that.
struct StartWavesSystem final : AWaveCommandSystem<M::StartWaveMode> {
    void CarryOut() override {
        const Wave& first = waves_.GetFirstWave();
        wave_.ReplaceCurrentWave(first);
        wave_.ReplacePreparationTimer(static_cast<float>(first.preparationTimeS));
        wave_.ReplaceWaveStats({});
        wave_.isPlaying(true);
        weapons_.Equip(defaultItems_.Items());
        StandWhereTheFirstMatchBegan();
        BeginAtTheSameHour();
        action_.CreateEntity().AddRevive(true);
    }

    /// Moves the player out of the cab, where they could not see the enemies.
    void StandWhereTheFirstMatchBegan() {
        GameEntity& train = *game_.locomotiveEntity();
        if (train.hasPlayerRespawnPoints()) train.RemovePlayerRespawnPoints();
        if (action_.hasLookTo()) action_.RemoveLookTo(); // stops looking at the exploded train
        if (!look_ && input_.hasRotation()) look_ = input_.rotation();
        if (look_) input_.ReplaceRotation(*look_);
    }

    /// All matches begin at the same hour: at night the enemies are harder to see.
    void BeginAtTheSameHour() {
        EnvironmentEntity* world = environment_.environmentEntity();
        if (!world) return;
        if (hour_) SetHour(*world, *hour_);
        else hour_ = static_cast<float>(world->timeTotalSeconds()) / 3600;
    }

    WaveContext& wave_ = Need();
    ActionContext& action_ = Need();
    GameContext& game_ = Need();
    InputContext& input_ = Need();
    EnvironmentContext& environment_ = Need();
    std::optional<Quaternion> look_;
    std::optional<float> hour_;
    IWavesSettingsBase& waves_ = Need();
    IDefaultItemsBase& defaultItems_ = Need();
    WaveWeapons weapons_;
};
REGISTER_GAME_SYSTEM(StartWavesSystem)

// --- from wave to wave ---

struct PreparationTimerSystem final : IExecuteSystem {
    void Execute() override {
        if (!wave_.hasPreparationTimer()) return;
        if (auto left = Left(wave_.preparationTimer().CurrentTimeS, time_)) return wave_.ReplacePreparationTimer(*left);
        wave_.RemovePreparationTimer();
        waveAction_.CreateEntity().isBeginWave(true);
    }

    WaveContext& wave_ = Need();
    WaveActionContext& waveAction_ = Need();
    ITimeProvider& time_ = Need();
};
REGISTER_GAME_SYSTEM(PreparationTimerSystem)

struct BeginWaveSystem final : AWaveCommandSystem<M::BeginWave> {
    void CarryOut() override {
        if (!wave_.isPlaying()) return;
        const Wave& wave = wave_.currentWave();
        wave_.ReplaceSpawnsRemainingCount(wave.spawnsCount);
        wave_.ReplaceWaveTimer(static_cast<float>(wave.waveLengthS));
        wave_.ReplaceSpawnTimer(0);
        wave_.isWaveActive(true);

        GameEntity& train = *game_.locomotiveEntity();
        train.ReplacePermanentMaxHealth(wave.trainMaxHealth);
        train.ReplaceHealth(std::clamp(train.health() + wave.trainRepairOnStart, 0.f, wave.trainMaxHealth));
    }

    WaveContext& wave_ = Need();
    GameContext& game_ = Need();
};
REGISTER_GAME_SYSTEM(BeginWaveSystem)

struct WaveTimerSystem final : IExecuteSystem {
    void Execute() override {
        if (!wave_.hasWaveTimer()) return;
        if (auto left = Left(wave_.waveTimer().CurrentTimeS, time_)) wave_.ReplaceWaveTimer(*left);
        else wave_.RemoveWaveTimer();
    }

    WaveContext& wave_ = Need();
    ITimeProvider& time_ = Need();
};
REGISTER_GAME_SYSTEM(WaveTimerSystem)

/// Ends a wave when its time is up. Living enemies remain. The player gets back half of the maximum health.
struct WaveEndTimerSystem final : AReactiveSystemWithPool<WaveEntity> {
    Trigger GetTrigger() const override { return WaveMatcher::WaveTimer().Removed(); }
    bool Filter(const WaveEntity&) const override {
        return !wave_.hasWaveTimer() && wave_.isPlaying() && wave_.isWaveActive();
    }
    void Execute(std::span<WaveEntity* const>) override {
        wave_.isWaveActive(false);
        waveAction_.CreateEntity().isChangeWave(true);
        if (AttributeEntity* body = attribute_.playerEntity())
            AttributeActionExtensions::ChangeHealth(attributeAction_, body->uid(), body->permanentMaxHealth() / 2);
    }

    AttributeContext& attribute_ = Need();
    AttributeActionContext& attributeAction_ = Need();
    WaveContext& wave_ = Need();
    WaveActionContext& waveAction_ = Need();
};
REGISTER_GAME_SYSTEM(WaveEndTimerSystem)

struct ChangeWaveSystem final : AWaveCommandSystem<M::ChangeWave> {
    void CarryOut() override {
        if (!wave_.isPlaying()) return; // the match was lost in the same moment
        if (wave_.hasSpawnTimer()) wave_.RemoveSpawnTimer();
        if (wave_.hasSpawnsRemainingCount()) wave_.RemoveSpawnsRemainingCount();
        if (wave_.hasWaveTimer()) wave_.RemoveWaveTimer();

        Wave wave = wave_.currentWave();
        if (const Wave* next = waves_.TryGetWaveByIndex(wave.waveIndex + 1)) wave = *next;
        wave_.ReplacePreparationTimer(static_cast<float>(wave.preparationTimeS));
        wave_.ReplaceCurrentWave(std::move(wave)); // even if the last wave is repeated, as this counts the waves
    }

    WaveContext& wave_ = Need();
    IWavesSettingsBase& waves_ = Need();
};
REGISTER_GAME_SYSTEM(ChangeWaveSystem)

// --- the end of a match ---

struct WavePlayerDeathSystem final : AReactiveSystemWithPool<GameEntity> {
    Trigger GetTrigger() const override { return GameMatcher::PlayerDead().Added().If(GameMatcher::Player()); }
    void Execute(std::span<GameEntity* const>) override { waveAction_.CreateEntity().isEndGame(true); }

    WaveActionContext& waveAction_ = Need();
};
REGISTER_GAME_SYSTEM(WavePlayerDeathSystem)

/// Turns the view to the train, so that the player sees it explode.
struct WaveTrainDeathSystem final : AReactiveSystemWithPool<GameEntity> {
    Trigger GetTrigger() const override { return GameMatcher::Health().Added(); }
    bool Filter(const GameEntity& entity) const override {
        return entity.isLocomotive() && entity.hasHealth() && std::nearbyint(entity.health()) <= 0 &&
               !entity.isDead() && !entity.isDestroyed();
    }
    void Execute(std::span<GameEntity* const> trains) override {
        GameEntity& train = *trains.front();
        train.isDead(true);
        if (train.hasUid()) action_.ReplaceLookTo(train.uid(), {}, Vector3::Up() * 2);
        waveAction_.CreateEntity().isEndGame(true);
    }

    ActionContext& action_ = Need();
    WaveActionContext& waveAction_ = Need();
};
REGISTER_GAME_SYSTEM(WaveTrainDeathSystem)

/// Ends a match, but keeps the statistics for the window. If the player leaves during a match, only saves the results.
struct WaveEndGameSystem final : AWaveCommandSystem<M::EndGame>, ITearDownSystem {
    void TearDown() override {
        if (wave_.isPlaying())
            records_.SaveStats(records_.LoadStats().TakeBetterParams(StatsWithTotalScore::Of(wave_.waveStats())));
    }

    void CarryOut() override {
        if (!wave_.isPlaying()) return;
        wave_.isPlaying(false);
        wave_.isWaveActive(false);
        if (wave_.hasCurrentWave()) wave_.RemoveCurrentWave();
        if (wave_.hasSpawnTimer()) wave_.RemoveSpawnTimer();
        if (wave_.hasSpawnsRemainingCount()) wave_.RemoveSpawnsRemainingCount();
        if (wave_.hasPreparationTimer()) wave_.RemovePreparationTimer();
        if (wave_.hasWaveTimer()) wave_.RemoveWaveTimer();
        OpenWindow<WaveModeEndWindow>(bus_, EWindowLayer::Local);
    }

    WaveContext& wave_ = Need();
    IWaveModeStatsService& records_ = Need();
    SignalBus& bus_ = Need();
};
REGISTER_GAME_SYSTEM(WaveEndGameSystem)

/// Saves nothing, so that the saves of the survival game remain as they are.
struct WavesSaveInterruptSystem final : AEachReactiveSystem<ActionEntity> {
    Trigger GetTrigger() const override { return ActionMatcher::SaveGame().Added(); }
    bool Filter(const ActionEntity& request) const override { return !request.isDestroyed(); }
    void ExecuteOne(ActionEntity& request) override { request.isDestroyed(true); }
};
REGISTER_GAME_SYSTEM(WavesSaveInterruptSystem)

} // namespace
