// Wave mode: the player defends the train.
#include "enemies/enemy_settings.h"
#include "engine/files/player_prefs.h"
#include "engine/scene/camera.h"
#include "engine/signals/windows.h"
#include "model/attribute.h"
#include "model/components/standard.h"
#include "model/components/wave.h"
#include "model/components/wave_mode_stats.h"
#include "model/contexts.h"
#include "model/game.h"
#include "model/marker.h"
#include "model/records/enemy_type.h"
#include "model/records/marker_types.h"
#include "model/records/object_type.h"
#include "model/tables/tables.h"
#include "model/wave.h"
#include "scenarios/harness/doubles.h"
#include "scenarios/harness/match_play.h"
#include "ui/menu/menu_windows.h"
#include "ui/waves/wave_end.h"
#include "waves/wave_mode_stats_service.h"
#include "waves/waves_settings.h"
#include "world/camera_holders.h"
#include "world/game_extensions.h"
#include "world/ray_cast_provider.h"

#include <fstream>

namespace {

// Base of the wave mode fixtures, which differ in the tables they put in place before the game
// loads. A match alternates between preparation and wave until the train or the player is lost.
// The tests follow it through the flags and timers of the wave context, which `State` turns into
// one comparable text.
class WaveModeTest : public PlayTest {
protected:
    // Loads a table of wave settings by name and puts it in place of the usual one. The fixtures
    // call it from `SubstituteResources`, after `StartAfresh`.
    void UseWaves(const std::string& name) {
        ResourceSubstitute::AddSubstitute(
            Tables::Load<IWavesSettingsBase>(Game().engine.resources, "BaseGameLoop/WaveMode/" + name));
    }
    static WaveContext& Wave() { return Contexts::sharedInstance().wave(); }
    static size_t Enemies() { return GameWorld().GetGroup(GameMatcher::Ai()).Count(); }

    void WaitUntilWave() {
        ASSERT_TRUE(Wave().hasPreparationTimer());
        // The time left on the timer is also the limit of the wait, read once at the call. A test
        // that wants a shorter preparation must replace the timer first.
        WaitUntil([] { return Wave().isWaveActive(); }, Wave().preparationTimer().CurrentTimeS,
                  "the start of the wave");
        // One more frame lets the timers follow the flag, since the next step is often a
        // comparison of the whole state.
        Frame();
    }
    void WaitUntilPreparation() {
        ASSERT_TRUE(Wave().hasWaveTimer());
        WaitUntil([] { return !Wave().isWaveActive(); }, Wave().waveTimer().CurrentTimeS, "preparation");
        Frame();
    }
    // Lists what is set, in a fixed order and with a blank after each word, so the expected texts
    // end in a blank too. Comparing the whole text also catches what should be gone: a spawn timer
    // left over in preparation gives "playing spawnTimer preparationTimer " and fails.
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
    // A failed ASSERT leaves just this helper, not the test that calls it. Where the next steps
    // depend on the state, wrap the call in ASSERT_NO_FATAL_FAILURE.
    static void AssertIsWave() { ASSERT_EQ(State(), "playing wave waveTimer spawnTimer "); }
    static void AssertIsPreparation() { ASSERT_EQ(State(), "playing preparationTimer "); }
    // After the end even the playing flag is gone, so the expected text is empty. The count of
    // remaining spawns is no part of `State` and is checked apart.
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
        ResourceSubstitute::AddSubstitute(Tables::Load<IZombieSettingsBase>(
            Game().engine.resources, "BaseGameLoop/WaveMode/Test_CompleteByKill_ZombieSettingsBase"));
        // One rifle as the only default item fixes the weapon that `Attack` uses, whatever the
        // usual equipment is.
        ResourceSubstitute::AddSubstitute<IDefaultItemsBase>(
            std::make_shared<Mock::DefaultItemBase>(std::vector<ItemVo>{{EObjectType::Ak47, 1}}));
    }
};

TEST_F(WaveModeCompleteByKillPlayableTest, CompleteFirstWave_ByKill_StartSecondWave) {
    LoadWaveMode();
    Picture("waves_preparation");
    // The view is turned before the wave, as the loop below attacks without aiming.
    FakeTouchLeft(50);
    WaitUntilWave();
    Picture("waves_wave");
    auto dead = GameWorld().GetGroup(GameMatcher::AllOf(GameMatcher::Ai(), GameMatcher::Dead()));
    while (dead.Count() == 0) {
        // Checked before each attack, and it also ends the loop: if the wave runs out with no
        // enemy dead, this fails and leaves the test instead of attacking forever.
        ASSERT_NO_FATAL_FAILURE(AssertIsWave());
        Frame();
        Attack();
        Pause(1);
    }
    Picture("waves_reward");
    // No wait before this check: with these settings the first death must already have ended the
    // wave.
    ASSERT_NO_FATAL_FAILURE(AssertIsPreparation());
    Pause(1);
    // Bodies may still lie there, so the dead are left out. The group follows the world, so the
    // same object counts the enemies of the second wave further down.
    auto alive = GameWorld().GetGroup(GameMatcher::AllOf(GameMatcher::Ai()).NoneOf(GameMatcher::Dead()));
    EXPECT_EQ(alive.Count(), 0u);
    EXPECT_EQ(GameWorld().GetGroup(GameMatcher::DropContainer()).Count(), 0u)
        << "enemies leave loot, which the player could not carry";
    WaitUntilWave();
    AssertIsWave();
    EXPECT_GT(alive.Count(), 0u);
    const WaveModeStats& stats = Wave().waveStats();
    // The second wave is already running here, so the count covers finished waves and not started
    // ones.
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
    // Nobody attacks, so the wave has to end by its own timer, whose remaining time is the limit
    // of this wait.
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
    // Takes over right after a loss. The state and the reason are checked before the table
    // appears, then the button starts a new match. Enemies must still exist behind the table and
    // be gone afterwards, which shows that the restart removes them and not the end of the match.
    void CheckGameOverAndRestart(const std::string& reason) {
        ASSERT_NO_FATAL_FAILURE(AssertGameOver());
        auto& window = AssertUiViewActive<WavesStatsView>();
        EXPECT_EQ(window.TextReason->Value(), reason);
        WaitUntil([&] { return window.Table->ActiveSelf(); }, 4, "the table of results");
        // The buttons of the table stay locked for a moment after it appears, so pressing at once
        // would do nothing.
        Pause(1.1f);
        Picture("waves_end");
        EXPECT_GT(Enemies(), 0u);
        UiTest::Press(*window.ButtonPlayAgain);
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
    WaitUntil([] { return GameWorld().locomotiveEntity()->isDead(); }, 25, "the end of the train");
    // The match ends in answer to the death, so it gets a moment before the state must be empty.
    Pause(0.2f);
    CheckGameOverAndRestart("The train was destroyed");
}

TEST_F(WaveModeEndPlayableTest, EndBy_PlayerDead) {
    LoadWaveMode();
    AssertIsPreparation();
    WaitUntilWave();
    AssertIsWave();
    auto enemies = GameWorld().GetGroup(GameMatcher::Ai());
    ASSERT_GT(enemies.Count(), 0u);
    GameEntity& enemy = **enemies.begin();
    // Binds one enemy to the player, and the long timer keeps it from choosing the train again
    // during the test.
    enemy.ReplaceTarget(Player().uid());
    enemy.ReplaceAiKeepTargetTimer(999);
    // The train must outlast the player, or the match would end early and with the other reason.
    // With 3 health left the player falls after little damage.
    GameWorld().locomotiveEntity()->ReplaceHealth(99999);
    Contexts::sharedInstance().attribute().playerEntity()->ReplaceHealth(3);
    WaitUntil([&] { return Player().isPlayerDead(); }, 30, "the player's death");
    Pause(0.2f);
    CheckGameOverAndRestart("You have fallen");
}

// --- with a survival game ---

/// Uses the shipped location, weapon and waves, with a survival game on disk.
class WaveModeBesideSurvivalTest : public WaveModeTest {
protected:
    void SubstituteResources() override { StartUndisturbed(); }

    void EnterWaveMode() {
        Press("[Menu] - WaveMode");
        WaitUntil([] { return Wave().isPlaying(); }, 20, "the start of the match");
        LoadingEnds();
    }
    void MenuIsThere() {
        AssertUiViewActive<MainMenuView>(false, 20);
        LoadingEnds();
    }
    // Opens the menu by a signal and not by a button on screen, so it works from the survival game
    // and from wave mode, whose buttons differ.
    void LeaveByMenu() {
        OpenWindow(SceneServices().Resolve<SignalBus>(), "InGameMenu", EWindowLayer::Local);
        Press("[InGameMenuView] - ButtonToMenu");
        MenuIsThere();
    }
    IPlayerPrefsManager& Prefs() { return Game().Project().Resolve<IPlayerPrefsManager>(); }
    // Without a stored entry the result is a default value, so a test can compare its fields
    // before a match has ever counted.
    StatsWithTotalScore BestStats() {
        return Prefs().HasKey("wave_mode_stats")
                   ? FromJson<StatsWithTotalScore>(Json::Parse(Prefs().GetValue<std::string>("wave_mode_stats")))
                   : StatsWithTotalScore();
    }
    /// Returns the files of the survival game, byte by byte.
    std::map<std::string, std::string> SavedGame() {
        std::map<std::string, std::string> files;
        for (auto& file : std::filesystem::recursive_directory_iterator(DataFolder())) {
            std::string name = file.path().filename().string();
            // Preferences are left out because wave mode rightly writes its best result there. The
            // comparison by prefix also skips names with something appended, such as
            // "preferences.json.tmp".
            if (!file.is_regular_file() || name.starts_with("preferences.json") || name == "uid") continue;
            std::ifstream in(file.path(), std::ios::binary);
            files[name] = std::string(std::istreambuf_iterator<char>(in), {});
        }
        return files;
    }
    /// Fights the enemy nearest to the train, or one close to the player, until the wave is over. The player and the
    /// train are healed in each frame, as this does not test the aim.
    void Fight() {
        Step step(*this, "Fight");
        auto enemies = GameWorld().GetGroup(
            GameMatcher::AllOf(GameMatcher::Ai(), GameMatcher::Link()).NoneOf(GameMatcher::Dead()));
        GameEntity& locomotive = *GameWorld().locomotiveEntity();
        AttributeEntity& body = *Contexts::sharedInstance().attribute().playerEntity();
        Vector3 train = GameEntityExtensions::GetPosition(locomotive);
        while (Wave().isWaveActive()) {
            locomotive.ReplaceHealth(locomotive.permanentMaxHealth());
            body.ReplaceHealth(body.permanentMaxHealth());
            // Fetched anew in each round, as enemies die and appear during the fight. The list may
            // be empty; `min_element` then returns its end, which is why `target` is compared with
            // `all.end()` before each use.
            auto all = enemies.GetEntities();
            auto far = [&](GameEntity* enemy) { return Distance(enemy->position(), Player().position()); };
            auto target = std::ranges::min_element(all, {}, far);
            // An enemy within 8 metres of the player comes first, otherwise the one nearest to the
            // train. With enemies at 12 and 30 metres, the second closer to the train, the player
            // goes for the second.
            if (target != all.end() && far(*target) > 8)
                target = std::ranges::min_element(
                    all, {}, [&](GameEntity* enemy) { return Distance(enemy->position(), train); });
            // Within 15 metres the player stands and attacks, beyond that he walks towards the
            // target. An enemy at 20 metres is approached, one at 14 is attacked.
            bool isNear = target != all.end() && far(*target) < 15;
            if (target != all.end()) LookAt(**target);
            if (target == all.end() || isNear) FakeMoveStop();
            else FakeMoveForward();
            if (isNear) Attack();
        }
        // The wave can end while the player is walking, and the held movement would go on into the
        // next steps of the test.
        FakeMoveStop();
    }
};

TEST_F(WaveModeBesideSurvivalTest, AWonWaveLeavesTheSurvivalGameUntouched) {
    LoadAfterLocationBinding();
    GameStored();
    LeaveByMenu();
    // Taken after the survival game has been left, so that whatever it writes on leaving belongs
    // to the snapshot and is not blamed on wave mode.
    auto saved = SavedGame();
    // Two empty snapshots would be equal, and the comparisons below would prove nothing.
    ASSERT_FALSE(saved.empty());

    EnterWaveMode();
    AssertIsPreparation();
    Wave().ReplacePreparationTimer(1);
    WaitUntilWave();
    Fight();
    AssertIsPreparation();
    EXPECT_EQ(Wave().waveStats().wavesCompleted, 1);
    LeaveByMenu();
    EXPECT_EQ(BestStats().value.wavesCompleted, 1) << "a match that the player has left does not count";
    EXPECT_EQ(SavedGame(), saved);
    EXPECT_EQ(Prefs().GetValue("survival_points_limit", 0), 0)
        << "wave mode uses up the daily limit of survival points";

    EnterWaveMode();
    // The match left before had finished a wave, so index 1 and empty statistics show that a new
    // entry starts from the beginning.
    EXPECT_EQ(Wave().currentWave().waveIndex, 1);
    EXPECT_EQ(Wave().waveStats(), WaveModeStats());
    // 20 waves, 300 damage and 10 kills. The total of 20330 expected below fits 20 * 1000 + 300 +
    // 10 * 3.
    Wave().ReplaceWaveStats({20, 300, 10});
    GameWorld().locomotiveEntity()->ReplaceHealth(0);
    auto& end = AssertUiViewActive<WavesStatsView>();
    WaitUntil([&] { return end.Table->ActiveSelf() && end.ButtonExit->Interactable(); }, 5, "the table of results");
    UiTest::Press(*end.ButtonExit);
    MenuIsThere();
    EXPECT_EQ(Game().engine.render.blur, 0) << "the menu is blurred";
    EXPECT_EQ(SavedGame(), saved);

    // After a restart the best result has to come from the stored preferences, not from memory.
    // Loading the survival game then must not bring wave mode back.
    Restart();
    LoadAfterLocationBinding();
    EXPECT_EQ(BestStats().totalScore, 20330);
    EXPECT_EQ(BestStats().value.wavesCompleted, 20);
    EXPECT_FALSE(Wave().isPlaying());
}

TEST_F(WaveModeBesideSurvivalTest, EnemiesReachTheTrain) {
    LoadMenu();
    EnterWaveMode();
    SetPlayerPosition({46, 0, 46}); // where no enemy finds the player
    Wave().ReplacePreparationTimer(1);
    GameEntity& train = *GameWorld().locomotiveEntity();
    WaitUntil([&] { return train.health() < train.permanentMaxHealth(); }, 90, "a blow against the train");
}

TEST_F(WaveModeBesideSurvivalTest, CrawlersStopInFrontOfThePlough) {
    LoadMenu();
    EnterWaveMode();
    SetPlayerPosition({46, 0, 46});
    // The long preparation keeps the wave away, so the three crawlers created below are the ones
    // that strike the train.
    Wave().ReplacePreparationTimer(999);
    GameEntity& locomotive = *GameWorld().locomotiveEntity();
    const Transform& train = *locomotive.transform();
    // Places in the train's own coordinates: 12 metres ahead of it, one crawler in the middle and
    // one a metre to each side, so the sides of the plough are tried as well as its tip.
    for (float aside : {-1.f, 0.f, 1.f})
        GameExtensions::CreateAi(GameWorld(), EEnemyType::T1_Zombe_crawler, train.TransformPoint({aside, 0, 12}));
    auto crawlers = GameWorld().GetGroup(GameMatcher::AllOf(GameMatcher::Ai(), GameMatcher::LookPoint()));
    // Begins at the distance where the crawlers are placed and can only shrink.
    float nearest = 12;
    // Does two things on each call of the wait: it records how close a head has come along the
    // train's length, and tells whether the train was hit. The closest approach is therefore known
    // when the wait ends.
    auto isStruck = [&] {
        for (const GameEntity* crawler : crawlers)
            nearest = std::min(nearest, train.InverseTransformPoint(crawler->lookPoint()->Position()).z);
        return locomotive.health() < locomotive.permanentMaxHealth();
    };
    WaitUntil(isStruck, 60, "a blow against the train");
    constexpr float Tip = 6.55f;
    EXPECT_GT(nearest, Tip) << "the crawler's head is inside the plough";
    // The upper limit, 8.55 metres, catches the opposite mistake: crawlers that strike the air
    // well in front of the plough.
    EXPECT_LT(nearest, Tip + 2);
}

TEST_F(WaveModeBesideSurvivalTest, AnEnemyHiddenByTheTrainComesForThePlayer) {
    LoadMenu();
    EnterWaveMode();
    Wave().ReplacePreparationTimer(999);
    GameEntity& train = *GameWorld().locomotiveEntity();
    // Places are in the train's own coordinates. In the first case the player stands beside the
    // rear and the enemy 12 metres ahead; the second leaves more time for the longer way round.
    struct {
        Vector3 player, enemy;
        float seconds;
    } cases[] = {{{5, 0, -9}, {0, 0, 12}, 12}, {{-12, 0, -4}, {10, 0, 4}, 45}}; // the second: behind a row of wagons
    for (auto& c : cases) {
        SetPlayerPosition(train.transform()->TransformPoint(c.player));
        // Undoes the damage of the previous case, which would otherwise end the wait for a blow at
        // once.
        train.ReplaceHealth(train.permanentMaxHealth());
        GameEntity& enemy = GameExtensions::CreateAi(GameWorld(), EEnemyType::T1_Zombie_simple,
                                                     train.transform()->TransformPoint(c.enemy));
        auto canBeShot = [&] {
            return HasLineOfFire(SceneServices().Resolve<IRayCastProvider>(), Player().lookPoint()->Position(),
                                 enemy.aiBodyCenter()->Position());
        };
        WaitUntil([&] { return train.health() < train.permanentMaxHealth(); }, 30, "a blow against the train");
        // The order matters: the enemy must first be busy at the train and out of the line of
        // fire. Otherwise being in sight later would not show that it came out for the player.
        ASSERT_FALSE(canBeShot()) << "the train does not hide the enemy";
        WaitUntil(canBeShot, c.seconds, "the enemy in sight");
        // Removed so that it cannot strike the train in the next case, where the new enemy has to
        // do so.
        enemy.isDestroyed(true);
    }
}

TEST_F(WaveModeBesideSurvivalTest, TheTrainCannotLeaveInWaveMode) {
    LoadMenu();
    EnterWaveMode();
    Transform& lever = InScenes().FindObject("Throttle")->GetTransform();
    SetPlayerPosition(lever.TransformPoint({0, -0.5f, -1}));
    LookAt(lever.Position());
    // The view needs time to settle on the lever, as the touch below uses its place on the screen
    // at this moment.
    Pause(1);
    auto at = SceneServices().Resolve<IPlayerCameraHolder>().GetCamera()->WorldToScreen(lever.Position());
    ASSERT_TRUE(at);
    Vector3 train = GameWorld().locomotiveEntity()->transform()->Position();
    // A frame after each phase, so that the game sees a press and then a release, as with a real
    // tap.
    for (auto phase : {ETouchPhase::Down, ETouchPhase::Up}) {
        Touch(phase, {at->x, at->y});
        Frame();
    }
    // Enough time for a train set in motion to move well beyond the centimetre allowed below.
    Pause(8);
    EXPECT_LT(Distance(GameWorld().locomotiveEntity()->transform()->Position(), train), 0.01f);
    for (const MarkerEntity* sign : Contexts::sharedInstance().marker().GetGroup(MarkerMatcher::MarkerType()))
        EXPECT_NE(sign->markerType(), EMarkerType::Quest) << "a marker leads to the lever";
}

} // namespace
