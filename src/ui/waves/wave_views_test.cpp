// Checks that the views of the wave mode follow its components, without a match.

#include "enemies/enemy_settings.h"
#include "engine/audio/heard_audio.h"
#include "engine/engine.h"
#include "engine/log/log.h"
#include "engine/windows/bind_ui.h"
#include "items/fake_titles.h"
#include "items/object_localizer.h"
#include "model/components/marker_info.h"
#include "model/components/wave.h"
#include "model/components/wave_mode_stats.h"
#include "model/game.h"
#include "model/records/enemy_type.h"
#include "model/system_harness.h"
#include "model/tables/tables.h"
#include "model/wave.h"
#include "model/wave_action.h"
#include "ui/menu/scene_loading_manager.h"
#include "ui/waves/wave_end.h"
#include "ui/waves/wave_hud.h"
#include "waves/wave_mode_stats_service.h"
#include "waves/waves_settings.h"
#include "world/player_camera_holder.h"

#include <gtest/gtest.h>

namespace {

// Tests change components on the match's contexts, run match.Frames() so that the controllers
// react, and read the result off the view. Time for fades and pauses is separate: it moves only
// when Pass steps the engine's clock, which the controllers get through the container.
struct WaveViews : testing::Test {
    SystemHarness match{{}}; // contexts outlive the scene
    Engine engine;
    SceneObject& canvas = engine.scenes.Create("Canvas");
    GameEntity& train = match.contexts.game().CreateEntity();
    WaveContext& wave = match.contexts.wave();
    HeardAudio audio;
    FakeTitles titles;

    // Binds what the controllers ask for through Need(), so it has to be done before Open resolves
    // one. A test whose controller needs more binds that first, as the one for the statistics
    // does.
    WaveViews() {
        canvas.Add<Canvas>();
        train.isLocomotive(true);
        match.container->Bind<Scenes>().FromInstance(engine.scenes);
        match.container->Bind<Clock>().FromInstance(engine.clock);
        match.container->Bind<IVzAudio>().FromInstance(audio);
        match.container->Bind<IZombieSettingsBase>().FromInstance(
            Tables::Load<IZombieSettingsBase>(engine.resources, "tables/waves/ZombieSettingsBase"));
        // The table has a single row, and its weapon is the one that the reward message and the
        // end screen are expected to name.
        match.Table<IWavesSettingsBase>(R"({ "value": { "waves": [[2, 0, 0, 0, 0, 0, 0, [], "SteyrAUG"]] } })");
        match.container->Bind<IObjectLocalizer>().FromInstance(titles);
    }
    // Steps the engine until the time is up. The margin of 0.001 absorbs rounding: four steps of
    // 0.05 may add up to slightly less than 0.2, and without it a fifth step would follow.
    void Pass(float seconds) {
        for (float end = engine.clock.Time() + seconds; engine.clock.Time() < end - 0.001f;) engine.Step(0.05f);
    }
    // Brings a view up as far as a player would see it. Components set before the call count too:
    // the first test adds the train's health beforehand and expects it on the view at once.
    // InitializeUi is called by hand, and the check at compile time lets controllers without it
    // use this helper as well.
    template <class TController, class TView>
    TView& Open(const std::string& view) {
        BindUiView<TController, TView>(*match.container, "ui/" + view, &canvas);
        match.Frames();
        auto& controller = match.container->Resolve<TController>();
        if constexpr (std::derived_from<TController, IUiInitializable>) controller.InitializeUi();
        controller.SetState({.IsActive = true});
        controller.ProcessState();
        match.Frames();
        return match.container->Resolve<TView>();
    }
};

TEST_F(WaveViews, TheHealthOfTheTrainAndTheTimeAreShown) {
    train.AddHealth(350);
    train.AddPermanentMaxHealth(500);
    auto& view = Open<WaveInfoViewController, WaveInfoView>("WaveInfoView");
    EXPECT_EQ(view.TextHealth->Value(), "350/500");
    EXPECT_FLOAT_EQ(view.ImageHealthFill->Amount(), 0.7f);
    train.ReplaceHealth(0);
    // 65.9 seconds are 1 minute and 5.9 seconds. The fraction is cut off, not rounded, so the
    // timer reads 01:05 and not 01:06.
    wave.SetPreparationTimer(65.9f);
    match.Frames();
    EXPECT_EQ(view.TextHealth->Value(), "0/500");
    EXPECT_EQ(view.ImageHealthFill->Amount(), 0);
    EXPECT_EQ(view.TextStatus->Value() + view.TextTimer->Value(), "START:01:05");
    EXPECT_EQ(view.TextTimer->Color(), view.ColorPreparation);

    wave.SetCurrentWave({.waveIndex = 3});
    wave.SetWaveTimer(9.5f);
    match.Frames();
    // The 3 is the number of the wave, not minutes: 9.5 seconds leave only 09 for the time.
    EXPECT_EQ(view.TextStatus->Value() + view.TextTimer->Value(), "WAVE 3:09");
    EXPECT_EQ(view.TextTimer->Color(), view.ColorWave);
}

TEST_F(WaveViews, ANewBannerReplacesTheOldBanner) {
    auto& view = Open<WaveStatusViewController, WaveStatusView>("WaveStatusView");
    Text& text = *view.TextTempStatus;
    EXPECT_EQ(text.Color().a, 0);
    wave.isPlaying(true);
    match.Frames();
    EXPECT_EQ(text.Value(), "PROTECT THE TRAIN");
    // Halfway through the fade, so about half of the opacity is left. One step of the engine
    // changes it by 0.05 if the fade takes a second, so the tolerance of 0.1 allows for two steps.
    Pass(view.TimeBeforeFade + view.FadeTime / 2);
    EXPECT_NEAR(text.Color().a, 0.5f, 0.1f);

    // The second banner arrives while the first is still fading. If the old fade went on, it would
    // spoil the new text well before the next check, which expects the full colour just 0.1
    // seconds before the new fade is due.
    match.contexts.waveAction().CreateEntity().isSpawnReward(true);
    match.Frames();
    EXPECT_EQ(text.Value(), "REWARD SPAWNED");
    Pass(view.TimeBeforeFade - 0.1f);
    EXPECT_EQ(text.Color(), view.ColorImportant);
    Pass(view.FadeTime + 0.2f);
    EXPECT_EQ(text.Color().a, 0);
}

TEST_F(WaveViews, MessagesAnnounceAttacksOnTheTrainAndNewWaves) {
    auto& view = Open<WaveStatusViewController, WaveStatusView>("WaveStatusView");
    // Runs a frame first, so that changes made just before the call reach the view. Each message
    // read this way is also checked for width, so a longer text or a narrower view fails here.
    auto shown = [&] {
        match.Frames();
        const Text& meaning = *view.TextMeaning;
        EXPECT_LE(meaning.ContentLength(0), meaning.Rectangle().Size().x) << meaning.Value() << "\nneeds more lines";
        return view.TextTempStatus->Value() + ": " + meaning.Value();
    };
    wave.isPlaying(true);
    train.AddHealth(500);
    // This frame lets the controller take note of 500 as the health so far. Only then is 498 a
    // drop, and thus a hit.
    match.Frames();
    train.ReplaceHealth(498);
    EXPECT_EQ(shown(), "TRAIN UNDER ATTACK: Follow the train's marker");
    EXPECT_TRUE(train.hasMarked());
    EXPECT_EQ(audio.played, std::vector<std::string>{"TrainHit"});
    Pass(6);
    EXPECT_FALSE(train.hasMarked()) << "still marked after the attack";

    // Fights one wave and starts the pause after it. It runs no frame after the last changes, so
    // the caller can add a reward that lands in the same frame as the end of the wave. Both
    // patterns hold the same enemy, which the message should name once.
    auto finish = [&](int next, EEnemyType enemy) {
        wave.isWaveActive(true);
        EXPECT_EQ(shown().substr(0, 14), "NEW WAVE BEGIN");
        wave.isWaveActive(false);
        wave.ReplaceCurrentWave({.waveIndex = next, .enemySpawnPatterns = {{{enemy}}, {{enemy}}}});
        wave.ReplacePreparationTimer(20);
    };
    Pass(25); // long enough for another warning
    finish(2, EEnemyType::T1_Zombe_crawler);
    const char* timeIsUp = "TIME IS UP: Catch your breath, but the dead that are left fight on\nWave 2: Crawler";
    EXPECT_EQ(shown(), timeIsUp);
    // Another drop, from 498 to 490, but right after an announcement.
    train.ReplaceHealth(490);
    EXPECT_EQ(shown(), timeIsUp) << "a warning replaces the message before it can be read";
    finish(3, EEnemyType::T1_Zombie_fast);
    match.contexts.waveAction().CreateEntity().isSpawnReward(true); // in the same frame
    EXPECT_EQ(shown(), "REWARD SPAWNED: In your hand: SteyrAUG. Full health and train repairs\nWave 3: Runner");
    // The next index is the same as that of the wave just fought, so the message says that the
    // last wave repeats and names no enemies.
    finish(3, EEnemyType::T1_Zombie_fast);
    EXPECT_EQ(shown(), "TIME IS UP: Catch your breath, but the dead that are left fight on\nThat was every wave. The "
                       "last one comes again");
}

// Keeps the record in memory, so each match is compared with what the matches before it have
// saved.
struct Stats final : IWaveModeStatsService {
    StatsWithTotalScore best;
    StatsWithTotalScore LoadStats() override { return best; }
    void SaveStats(const StatsWithTotalScore& stats) override { best = stats; }
};
struct Menu final : ISceneLoadingManager {
    int visits = 0;
    void LoadMenuFromSplash() override {}
    void LoadGameFromMenu() override {}
    void LoadMenuFromGame() override { visits++; }
};

TEST_F(WaveViews, EachStatisticHasItsOwnRecord) {
    Stats stats;
    Menu menu;
    PlayerCameraHolder camera;
    match.container->Bind<IWaveModeStatsService>().FromInstance(stats);
    match.container->Bind<ISceneLoadingManager>().FromInstance(menu);
    match.container->Bind<IPlayerCameraHolder>().FromInstance(camera);
    auto& view = Open<WavesStatsViewController, WavesStatsView>("WavesStatsView");

    // Each pair is the value of this match and the record. The expected totals fit 1000 points a
    // wave, one for each point of damage and three a kill: 1000 + 250 + 30 = 1280. The third match
    // sets a record for kills alone, so 150 replaces 120 while the other records stay, and its
    // lower total earns no praise.
    struct {
        WaveModeStats reached;
        std::string shown, reason;
    } matches[] = {{{.wavesCompleted = 1, .damageDealt = 250, .zomsKilled = 10},
                    "1/1 250/250 10/10 1280/1280",
                    "The train was destroyed. Clear wave 2 in time for a weapon: SteyrAUG"},
                   {{.wavesCompleted = 3, .damageDealt = 5000, .zomsKilled = 120},
                    "3/3 5000/5000 120/120 8360/8360",
                    "The train was destroyed. Your best match yet!"},
                   {{.wavesCompleted = 2, .damageDealt = 900, .zomsKilled = 150},
                    "2/3 900/5000 150/150 3350/8360",
                    "The train was destroyed"}};
    for (auto& m : matches) {
        wave.isPlaying(true);
        wave.ReplaceWaveStats(m.reached);
        match.Frames();
        // The results are shown when the match stops, so the statistics are in place before this.
        // The frame in between lets the start be noticed before the end.
        wave.isPlaying(false);
        match.Frames();
        std::string shown;
        for (auto& row : {view.WavesCompleted, view.DamageDealt, view.ZomsKilled, view.TotalScore})
            shown += (shown.empty() ? "" : " ") + row->textYour->Value() + "/" + row->textBest->Value();
        EXPECT_EQ(shown, m.shown);
        EXPECT_EQ(view.TextReason->Value(), m.reason);
    }
    EXPECT_EQ(stats.best.totalScore, 8360);

    view.ButtonPlayAgain->onClick.Notify();
    view.ButtonExit->onClick.Notify();
    // No frame has run since the click, so the request for a new match is still there to be
    // counted.
    EXPECT_EQ(match.contexts.waveAction().GetGroup(WaveActionMatcher::StartWaveMode()).Count(), 1u);
    EXPECT_EQ(menu.visits, 1);
}

} // namespace
