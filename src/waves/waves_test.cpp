/*
 * Plays the wave mode in a small world and checks what its systems do over the frames; the last
 * test checks how the best results are stored. The fixture sets up tables and services, then a
 * location with three spawn points and a damaged train. Tests begin a match with `Start` or
 * `StartFirstWave`, pass time with `Seconds` and remove enemies with `Kill`, then compare `State`,
 * the equipment and the statistics. Commands are entities that systems pick up, so frames have to
 * run before a test looks at the result.
 */
#include "engine/container/named_services.h"
#include "engine/files/player_prefs.h"
#include "engine/loading/loading_progress.h"
#include "engine/math/random.h"
#include "items/item_harness.h"
#include "model/action.h"
#include "model/attribute.h"
#include "model/attribute_action.h"
#include "model/components/enemy_spawn_point.h"
#include "model/components/wave.h"
#include "model/components/wave_mode_stats.h"
#include "model/environment.h"
#include "model/game.h"
#include "model/records/enemy_type.h"
#include "model/records/object_type.h"
#include "model/wave.h"
#include "model/wave_action.h"
#include "waves/wave_mode_stats_service.h"
#include "waves/waves_settings.h"

#include <gmock/gmock.h>

using testing::UnorderedElementsAre;
using enum EObjectType;

// Only its type id is needed, so a declaration is enough. It stands outside the unnamed namespace,
// where it would be another type and its id would match no window.
struct WaveModeEndWindow;

namespace {

/// A match with three places for enemies and the waves 1 and 2. Frames last 1/8 s, as such times add up exactly.
struct WavesTest : testing::Test {
    ItemWorld world{{"wave_enemies.cpp", "EngineTimeProvider", "WaveModeInitializeSystem", "WavePlayerDeathSystem",
                     "WaveTrainDeathSystem", "WaveEndGameSystem", "WaveTimerSystem", "WaveEndTimerSystem",
                     "PreparationTimerSystem", "BeginWaveSystem", "ChangeWaveSystem", "StartWavesSystem",
                     "WavesSaveInterruptSystem"}};
    WaveContext& wave = world.contexts.wave();
    WaveActionContext& commands = world.contexts.waveAction();
    GameContext& game = world.contexts.game();
    GameEntity &location = game.CreateEntity(), &train = game.CreateEntity();
    Group<GameEntity> enemies = game.GetGroup(GameMatcher::AllOf(GameMatcher::Ai()).NoneOf(GameMatcher::Dead()));
    LoadingProgressHolder loading;
    int endWindows = 0;
    // Its callback changes `endWindows`; as the last member it is destroyed before that counter
    // and the world.
    Subscription ear;

    WavesTest() {
        // Wave 1 lasts 20 s and has 3 groups, 5 s of preparation, 4 s between groups and a train
        // with at most 60 health. Each group has the five enemies listed, so 3 × 5 = 15 come in
        // all. Wave 2 has one group of one tank and no reward, which the check of the missed
        // weapon relies on.
        world.Table<IWavesSettingsBase>(R"({ "value": { "waves": [
            [1, 20, 3, 5, 4, 60, 50, [[["T1_Zombie_simple", "T1_Zombie_simple", "T1_Zombie_simple", "T1_Zombie_simple", "T1_Zombie_fast"]]], "BaseballBat"],
            [2, 10, 1, 3, 4, 80,  0, [[["T1_Zombie_tank"]]]]] } })");
        world.Table<IDefaultItemsBase>(R"({ "items": [["Ak47", 1], ["Axe", 2]] })");
        world.container->Bind<Clock>().FromInstance(world.clock);
        world.container->Bind<FrameLoop>().FromInstance(world.loop);
        world.container->Bind<ILoadingProgressHolder>().FromInstance(loading);
        world.container->BindInterfacesTo<SystemRandomProvider>().AsSingle();
        world.container->BindInterfacesTo<InMemoryPlayerPrefsManager>().AsSingle();
        BindServices(*world.container, {"WaveModeStatsService"});
        DeclareSignals<SignalOpenWindow>(*world.container, {.id = EWindowLayer::Local, .subscriberNeeded = false});
        ear = world.bus.Subscribe<SignalOpenWindow>(
            [this](auto& open) { endWindows += open.Type == IdOf<WaveModeEndWindow>; }, EWindowLayer::Local);

        location.AddUid(UidGenerator::Next());
        location.isLocation(true);
        location.AddSpawnEnemyPoints({{{}, {1, 0, 0}}, {{}, {2, 0, 0}}, {{}, {3, 0, 0}}});
        train.isLocomotive(true);
        train.AddPermanentMaxHealth(60);
        train.AddHealth(20);
        world.contexts.attribute().playerEntity()->AddPermanentMaxHealth(100);
    }
    // The cast drops any part of a frame, so pass multiples of 1/8: 4.875 s are 39 frames.
    void Seconds(float seconds) { world.Frames(static_cast<int>(seconds * 8), 0.125f); }
    // The frame that begins the match takes nothing from the preparation, which still stands at 5
    // s after it. A failed `ASSERT_TRUE` leaves only this method, not the test that called it.
    void Start() {
        world.Frames(1, 0.125f);
        ASSERT_TRUE(wave.isPlaying());
    }
    void StartFirstWave() {
        Start();
        Seconds(5);
        ASSERT_TRUE(wave.isWaveActive());
    }
    // Marks up to `count` living enemies as dead. Dead ones drop out of `enemies`, so the loop
    // goes over `GetEntities()` and not over the group that it changes. The frame after it has no
    // length: systems react to the deaths while the timers stand still.
    void Kill(size_t count) {
        for (GameEntity* enemy : enemies.GetEntities())
            if (count-- > 0) enemy->isDead(true);
            else break;
        world.Frames(1, 0);
    }
    // An absent component adds no text, so one comparison also shows that none of the other parts
    // is set.
    std::string State() const {
        std::string state = wave.hasCurrentWave() ? Format("wave {0}:", wave.currentWave().waveIndex) : "none:";
        if (wave.isPlaying()) state += " playing";
        if (wave.isWaveActive()) state += " active";
        if (wave.hasPreparationTimer()) state += Format(" preparation {0}", wave.preparationTimer().CurrentTimeS);
        if (wave.hasWaveTimer()) state += Format(" timer {0}", wave.waveTimer().CurrentTimeS);
        if (wave.hasSpawnTimer()) state += " spawning";
        if (wave.hasSpawnsRemainingCount()) state += Format(" {0} to come", wave.spawnsRemainingCount());
        return state;
    }
    const WaveModeStats& Stats() const { return wave.waveStats(); }
};

TEST_F(WavesTest, TheMatchBeginsAfterLoadingAndGivesTheStartItems) {
    Subscription shown = loading.Show(std::make_shared<Progressable>([] { return 0.5f; }));
    Seconds(2);
    EXPECT_EQ(State(), "none:");
    shown.End();
    Start();
    EXPECT_EQ(State(), "wave 1: playing preparation 5");
    EXPECT_EQ(world.In(world.equipment), "0: 1 Ak47, 1: 2 Axe");
    for (ContainerItemEntity* item : world.contexts.containerItem().GetEntitiesWithInContainer(world.equipment))
        EXPECT_TRUE(item->isNonDestroyable());
    EXPECT_EQ(world.contexts.action().GetGroup(ActionMatcher::Revive()).Count(), 1u);

    // A second beginning would put the timer back to 5; 5 - 2 = 3 shows that there was none.
    Seconds(2);
    EXPECT_EQ(State(), "wave 1: playing preparation 3") << "the match begins twice";
}

TEST_F(WavesTest, EnemiesOfAWaveAppearInGroupsAtAllPlaces) {
    Start();
    // One frame short of the preparation, so the next one has to bring the first group.
    Seconds(4.875f);
    EXPECT_EQ(enemies.Count(), 0u);
    Seconds(0.125f);
    EXPECT_EQ(State(), "wave 1: playing active timer 20 spawning 2 to come");
    EXPECT_EQ(train.health(), 60) << "repaired, but not beyond its maximum";

    std::map<float, int> places;
    std::vector<EEnemyType> types;
    for (GameEntity* enemy : enemies) {
        places[enemy->position().x]++;
        types.push_back(enemy->enemyType());
        EXPECT_EQ(enemy->owner().Uid, location.uid());
    }
    std::vector<int> counts;
    for (auto& [place, count] : places) counts.push_back(count);
    // Five enemies over three places make 2, 2 and 1; which place gets only one is left open.
    EXPECT_THAT(counts, UnorderedElementsAre(2, 2, 1));
    EXPECT_EQ(std::ranges::count(types, EEnemyType::T1_Zombie_fast), 1);

    Seconds(3.875f);
    EXPECT_EQ(enemies.Count(), 5u);
    Seconds(0.125f);
    EXPECT_EQ(enemies.Count(), 10u);
    Seconds(4);
    EXPECT_EQ(enemies.Count(), 15u);
    Seconds(8);
    EXPECT_EQ(enemies.Count(), 15u);
    // 16 of the 20 s have passed, which leaves 4. No group is left, so the count is gone, but the
    // spawn timer is still there.
    EXPECT_EQ(State(), "wave 1: playing active timer 4 spawning");
}

TEST_F(WavesTest, AWaveEndsWithItsLastEnemy) {
    StartFirstWave();
    Kill(5);
    EXPECT_TRUE(wave.isWaveActive()) << "more will come";
    // Two more groups come in these 8 s, which makes 10 enemies. Killing 9 leaves one that keeps
    // the wave going.
    Seconds(8);
    Kill(9);
    EXPECT_TRUE(wave.isWaveActive());
    train.ReplaceHealth(20);
    train.ReplacePermanentMaxHealth(62);
    Kill(1);
    EXPECT_EQ(State(), "wave 2: playing preparation 3");
    EXPECT_EQ(train.health(), 36) << "the train is not repaired by a whole number of points";
    EXPECT_EQ(world.In(world.equipment), "0: 1 BaseballBat") << "the player does not get the new weapon";
    EXPECT_EQ(world.contexts.attributeAction().GetGroup(AttributeActionMatcher::ChangeHealth()).Count(), 1u);
    // One wave, no damage, as `Kill` only sets a flag, and 5 + 9 + 1 = 15 kills.
    EXPECT_EQ(Stats(), (WaveModeStats{1, 0, 15}));

    train.ReplaceHealth(0);
    world.Frames(2);
    commands.CreateEntity().isStartWaveMode(true);
    world.Frames(1, 0);
    EXPECT_EQ(world.In(world.equipment), "0: 1 Ak47, 1: 2 Axe") << "a new match begins as the first one did";
}

TEST_F(WavesTest, AWaveEndsWithItsTimeAndTheLastWaveRepeats) {
    StartFirstWave();
    Seconds(20);
    EXPECT_EQ(State(), "wave 2: playing preparation 3");
    EXPECT_EQ(enemies.Count(), 15u) << "the enemies disappear with the wave";
    Seconds(3);
    EXPECT_EQ(State(), "wave 2: playing active timer 10 spawning");
    EXPECT_EQ(enemies.Count(), 16u);
    EXPECT_EQ(train.permanentMaxHealth(), 80);
    // There is no wave 3, so wave 2 is prepared again, yet it counts as completed.
    Seconds(10);
    EXPECT_EQ(State(), "wave 2: playing preparation 3");
    EXPECT_EQ(Stats().wavesCompleted, 2);
    Seconds(3);
    // Wave 1 ran out of time and gave no weapon. Wave 2 has no reward of its own, so beating it
    // hands out the one from wave 1.
    Kill(enemies.Count());
    EXPECT_EQ(world.In(world.equipment), "0: 1 BaseballBat") << "a missed weapon is lost for the whole match";
}

TEST_F(WavesTest, AMatchIsLostWhenTheTrainIsDestroyed) {
    StartFirstWave();
    // The limit lies above 0: with 0.6 health the match goes on, with 0.5 it is lost.
    train.ReplaceHealth(0.6f);
    world.Frames();
    EXPECT_TRUE(wave.isPlaying());
    Kill(2);
    train.ReplaceHealth(0.5f);
    world.Frames(2);
    EXPECT_EQ(State(), "none:");
    EXPECT_TRUE(train.isDead());
    EXPECT_EQ(Stats(), (WaveModeStats{0, 0, 2})) << "the statistics are gone before the window shows them";
    EXPECT_EQ(endWindows, 1);
}

TEST_F(WavesTest, AMatchEndsOnceAndCanBeginAgain) {
    EnvironmentEntity& clock = world.contexts.environment().CreateEntity();
    clock.isEnvironment(true);
    clock.AddTimeTotalSeconds(8 * 3600);
    StartFirstWave();
    Kill(1);
    // Player and train are lost together, yet only one window may open.
    game.playerEntity()->isPlayerDead(true);
    train.ReplaceHealth(0);
    world.Frames(2);
    EXPECT_EQ(State(), "none:");
    EXPECT_EQ(endWindows, 1);

    // commands that come too late change nothing
    commands.CreateEntity().isBeginWave(true);
    commands.CreateEntity().isChangeWave(true);
    commands.CreateEntity().isSpawnEnemies(true);
    commands.CreateEntity().isEndGame(true);
    world.Frames(2);
    EXPECT_EQ(State(), "none:");
    // One of the first five was killed, so 4 shows that the late command brought no group.
    EXPECT_EQ(enemies.Count(), 4u);
    EXPECT_EQ(endWindows, 1);

    // From 22 h the new match goes forward to 8 h on the next day, 24 + 8 = 32 h in total, and not
    // back to 8.
    clock.ReplaceTimeTotalSeconds(22 * 3600);
    commands.CreateEntity().isStartWaveMode(true);
    world.Frames(1, 0);
    EXPECT_EQ(State(), "wave 1: playing preparation 5");
    EXPECT_EQ(clock.timeTotalSeconds(), (24 + 8) * 3600) << "the new match begins at night";
    EXPECT_EQ(Stats(), WaveModeStats());
    EXPECT_EQ(world.In(world.equipment), "0: 1 Ak47, 1: 2 Axe") << "the start items are given twice";
}

TEST_F(WavesTest, NothingIsSavedInWaveMode) {
    Start();
    ActionEntity& request = world.contexts.action().CreateEntity();
    auto open = world.contexts.action().GetGroup(
        ActionMatcher::AllOf(ActionMatcher::SaveGame()).NoneOf(ActionMatcher::Destroyed()));
    // The request is in the group as soon as the flag is set; the frame then has to take it out.
    request.isSaveGame(true);
    EXPECT_EQ(open.Count(), 1u);
    world.Frames();
    EXPECT_EQ(open.Count(), 0u);
}

// --- the best results ---

TEST(WaveModeStatsService, KeepsTheBestValueOfEachStatistic) {
    InMemoryPlayerPrefsManager prefs;
    Container container("test");
    container.Bind<IPlayerPrefsManager>().FromInstance(prefs);
    BindService(container, "WaveModeStatsService").AsSingle();
    auto& service = container.Resolve<IWaveModeStatsService>();
    EXPECT_EQ(service.LoadStats(), StatsWithTotalScore());

    service.SaveStats({5130, {5, 100, 10}});
    EXPECT_EQ(prefs.GetValue<std::string>("wave_mode_stats"),
              R"({"totalScore":5130,"value":{"wavesCompleted":5,"damageDealt":100,"zomsKilled":10}})");
    // The better value is taken field by field: 5130 over 3960 and 5 over 3 from the stored
    // results, 900 over 100 and 20 over 10 from the new ones.
    EXPECT_EQ(service.LoadStats().TakeBetterParams({3960, {3, 900, 20}}), (StatsWithTotalScore{5130, {5, 900, 20}}));

    // Text that cannot be parsed counts as no results, not as an error.
    prefs.SetValue("wave_mode_stats", "not what it was");
    EXPECT_EQ(service.LoadStats(), StatsWithTotalScore()) << "a match can end all the same";
}

} // namespace
