// The player holds the train against waves.
#include "characters/ai/enemy_settings.h"
#include "foundation/vzutils/prefs/player_prefs.h"
#include "missions/waves/wave_mode_stats.h"
#include "missions/waves/waves_settings.h"
#include "model/attribute.h"
#include "model/components/standard.h"
#include "model/components/wave.h"
#include "model/components/wave_mode_stats.h"
#include "model/wave.h"
#include "persistence/tables/tables.h"
#include "scenarios/harness/doubles.h"
#include "scenarios/harness/play_test.h"
#include "ui/waves/wave_end.h"

namespace {

class WaveModeTest : public PlayTest {
protected:
    void UseWaves(const std::string& name) {
        ResourceSubstitute::AddSubstitute(Tables::Load<IWavesSettingsBase>(Game().engine.resources, "BaseGameLoop/WaveMode/" + name));
    }
    static WaveContext& Wave() { return Contexts::sharedInstance().wave(); }
    static size_t Enemies() { return GameWorld().GetGroup(GameMatcher::Ai()).Count(); }

    void WaitUntilWave() {
        ASSERT_TRUE(Wave().hasPreparationTimer());
        WaitUntil([] { return Wave().isWaveActive(); }, Wave().preparationTimer().CurrentTimeS, "a wave");
        Frame();
    }
    void WaitUntilPreparation() {
        ASSERT_TRUE(Wave().hasWaveTimer());
        WaitUntil([] { return !Wave().isWaveActive(); }, Wave().waveTimer().CurrentTimeS, "preparation");
        Frame();
    }
    static std::string State() {
        std::string state;
        auto add = [&](bool has, const char* what) { state += has ? std::string(what) + " " : ""; };
        add(Wave().isPlaying(), "playing");
        add(Wave().isWaveActive(), "wave");
        add(Wave().hasWaveTimer(), "waveTimer");
        add(Wave().hasSpawnTimer(), "spawnTimer");
        add(Wave().hasPreparationTimer(), "preparationTimer");
        return state;
    }
    static void AssertIsWave() { ASSERT_EQ(State(), "playing wave waveTimer spawnTimer "); }
    static void AssertIsPreparation() { ASSERT_EQ(State(), "playing preparationTimer "); }
    static void AssertGameOver() {
        ASSERT_EQ(State(), "");
        ASSERT_FALSE(Wave().hasSpawnsRemainingCount());
    }
};

// --- a wave ends ---

class WaveModeCompleteByKillPlayableTest : public WaveModeTest {
protected:
    void SubstituteResources() override {
        StartAfresh();
        UseWaves("Test_CompleteByKill_WavesSettingsBase");
        ResourceSubstitute::AddSubstitute(Tables::Load<IZombieSettingsBase>(Game().engine.resources, "BaseGameLoop/WaveMode/Test_CompleteByKill_ZombieSettingsBase"));
        ResourceSubstitute::AddSubstitute<IDefaultItemsBase>(std::make_shared<Mock::DefaultItemBase>(std::vector<ItemVo>{{EObjectType::Ak47, 1}}));
    }
};

TEST_F(WaveModeCompleteByKillPlayableTest, CompleteFirstWave_ByKill_StartSecondWave) {
    LoadWaveMode();
    Picture("waves_preparation");
    FakeTouchLeft(50);
    WaitUntilWave();
    Picture("waves_wave");
    auto dead = GameWorld().GetGroup(GameMatcher::AllOf(GameMatcher::Ai(), GameMatcher::Dead()));
    while (dead.Count() == 0) {
        ASSERT_NO_FATAL_FAILURE(AssertIsWave());
        Frame();
        Attack();
        Pause(1);
    }
    Picture("waves_reward");
    ASSERT_NO_FATAL_FAILURE(AssertIsPreparation());
    Pause(1);
    auto alive = GameWorld().GetGroup(GameMatcher::AllOf(GameMatcher::Ai()).NoneOf(GameMatcher::Dead()));
    EXPECT_EQ(alive.Count(), 0u);
    WaitUntilWave();
    AssertIsWave();
    EXPECT_GT(alive.Count(), 0u);
    const WaveModeStats& stats = Wave().waveStats().Value;
    EXPECT_EQ(stats.wavesCompleted, 1);
    EXPECT_EQ(stats.zomsKilled, 1);
    EXPECT_GE(stats.damageDealt, 20);
    Pause(1);
}

class WaveModeCompleteByTimePlayableTest : public WaveModeTest {
protected:
    void SubstituteResources() override {
        StartAfresh();
        UseWaves("Test_CompleteByTime_WavesSettingsBase");
    }
};

TEST_F(WaveModeCompleteByTimePlayableTest, CompleteFirstWave_ByTimer) {
    LoadWaveMode();
    ASSERT_NO_FATAL_FAILURE(AssertIsPreparation());
    WaitUntilWave();
    AssertIsWave();
    WaitUntilPreparation();
    AssertIsPreparation();
    Pause(1);
}

// --- the match ends ---

class WaveModeEndPlayableTest : public WaveModeTest {
protected:
    void SubstituteResources() override {
        StartAfresh();
        UseWaves("Test_TrainDead_WavesSettingsBase");
    }
    void CheckGameOverAndRestart() {
        ASSERT_NO_FATAL_FAILURE(AssertGameOver());
        auto& window = AssertUiViewActive<WavesStatsView>();
        Pause(1);
        Picture("waves_end");
        EXPECT_GT(Enemies(), 0u);
        window.ButtonPlayAgain->onClick.Notify();
        Pause(1);
        EXPECT_EQ(Enemies(), 0u);
        AssertIsPreparation();
        Picture("waves_again");
    }
};

TEST_F(WaveModeEndPlayableTest, EndBy_DeadTrain) {
    LoadWaveMode();
    AssertIsPreparation();
    WaitUntilWave();
    AssertIsWave();
    WaitUntil([] { return GameWorld().locomotiveEntity()->isDead(); }, 25, "a dead train");
    Pause(0.2f);
    CheckGameOverAndRestart();
}

TEST_F(WaveModeEndPlayableTest, EndBy_PlayerDead) {
    LoadWaveMode();
    AssertIsPreparation();
    WaitUntilWave();
    AssertIsWave();
    auto enemies = GameWorld().GetGroup(GameMatcher::Ai());
    ASSERT_GT(enemies.Count(), 0u);
    GameEntity& enemy = **enemies.begin();
    enemy.ReplaceTarget(Player().uid().Value);
    enemy.ReplaceAiKeepTargetTimer(999);
    GameWorld().locomotiveEntity()->ReplaceHealth(99999);
    Contexts::sharedInstance().attribute().playerEntity()->ReplaceHealth(3);
    WaitUntil([&] { return Player().isPlayerDead(); }, 30, "a dead player");
    Pause(0.2f);
    CheckGameOverAndRestart();
}

/// In the place that players get, with what they get.
TEST_F(PlayTest, WavesReachTheTrainAndLeaveTheSurvivalGameAlone) {
    StartAfresh();
    LoadWaveMode("WaveModeLocation");
    Picture("waves_place");
    GameEntity& train = *GameWorld().locomotiveEntity();
    WaitUntil([&] { return train.hasHealth() && train.health().Value < train.permanentMaxHealth().Value; }, 120, "a blow against the train");
    LookAt(train);
    Picture("waves_train");
}

} // namespace
