// The screens of wave mode, from the menu to the end of a match and back.

#include "scenarios/harness/match_play.h"

#include "engine/engine.h"
#include "model/attribute.h"
#include "model/components/marker_info.h"
#include "model/components/wave.h"
#include "model/contexts.h"
#include "model/game.h"
#include "model/marker.h"
#include "model/records/enemy_type.h"
#include "model/records/marker_types.h"
#include "model/records/wave_mode_stats.h"
#include "model/wave.h"
#include "ui/hud/danger_panels.h"
#include "ui/menu/menu_windows.h"
#include "ui/waves/wave_end.h"
#include "ui/waves/wave_hud.h"
#include "world/game_extensions.h"

namespace {

// Fixture for the screens of wave mode. The tests load the location themselves, then push the
// match along by writing timers, statistics and health straight into the entities, and read the
// result from the views, the signs and pictures. The helpers below need a loaded match, so call
// them after `LoadWaveMode`.
class WaveScreensScenario : public PlayTest {
protected:
    void SubstituteResources() override { StartAfresh(); }

    static WaveContext& Wave() { return Contexts::sharedInstance().wave(); }
    static AttributeEntity& Body() { return *Contexts::sharedInstance().attribute().playerEntity(); }
    /// Begins a wave without enemies. Use `Send` to add some.
    void BeginEmptyWave() {
        Wave().ReplacePreparationTimer(0.1f);
        WaitUntil([] { return Wave().isWaveActive(); }, 2, "the start of the wave");
        // The long spawn timer must be set before the clean-up: otherwise new enemies could follow
        // those that `DestroyZombies` removes. The five frames in between let enemies of the
        // wave's first moment appear, so that they are removed too.
        Wave().ReplaceSpawnTimer(999);
        Frames(5);
        DestroyZombies();
        Frames(5);
    }
    /// Creates an enemy so many metres ahead of the player, and to the right.
    GameEntity& Send(EEnemyType type, float ahead, float aside) {
        // The height is dropped from the look and the length brought back to 1, so `ahead` and
        // `aside` are metres on the ground even if the player looks up or down.
        Vector3 look = Player().lookDirection();
        look = look.Flat().Normalized();
        // {look.z, 0, -look.x} is the look turned a quarter to the right: a look of {0, 0, 1}
        // gives {1, 0, 0}. With ahead -7 and aside 1 the enemy then stands at {1, 0, -7} from the
        // player, behind and slightly to the right.
        GameEntity& enemy = GameExtensions::CreateAi(
            GameWorld(), type, Player().position() + look * ahead + Vector3{look.z, 0, -look.x} * aside);
        enemy.AddMarked(MarkerInfo(EMarkerType::Circle));
        return enemy;
    }
    // Finds the sign by the uid of its owner and takes the first one without a check, so the enemy
    // must already have a marker entity. `Send` marks its enemies for this.
    static MarkerEntity& SignOf(const GameEntity& enemy) {
        return **Contexts::sharedInstance().marker().GetEntitiesWithOwner(enemy.uid()).begin();
    }
    // Waits for the end of a match in three steps: the table appears, its buttons are still
    // locked, then they unlock. Call it soon after the match ends, as a table whose buttons
    // already work fails the middle check. On return the buttons can be pressed at once.
    WavesStatsView& TableOfMatch() {
        auto& end = AssertUiViewActive<WavesStatsView>();
        WaitUntil([&] { return end.Table->ActiveSelf(); }, 4, "the table of results");
        EXPECT_FALSE(end.ButtonPlayAgain->Interactable())
            << "the player could close the table by accident, while still tapping to get up";
        WaitUntil([&] { return end.ButtonPlayAgain->Interactable(); }, 2, "the buttons of the table");
        return end;
    }
};

TEST_F(WaveScreensScenario, AWaveMatchEndsInTheMenu) {
    LoadWaveMode("WaveModeLocation");
    Picture("waves_1_preparation");
    Press("[WavesInteractView] Button - TogglePerson");
    EXPECT_TRUE(Player().isFirstPerson());
    Picture("waves_1_first_person");
    // The second press returns to the view the match began with, so the later pictures do not
    // depend on the check of the first person.
    Press("[WavesInteractView] Button - TogglePerson");
    Press("[WavesInteractView] - ButtonInGameMenu");
    ObjectInactive("WavesInteractView");
    ObjectInactive("[InGameMenuView] - ButtonSaveInCloud"); // wave mode has nothing to save
    Press("[InGameMenuView] - ButtonContinue");
    ObjectActive("WavesInteractView");
    auto& wave = Contexts::sharedInstance().wave();
    wave.ReplacePreparationTimer(1);
    WaitUntil([&] { return wave.isWaveActive(); }, 2, "the start of the wave");
    Frames(5);
    Picture("waves_2_begin");

    Vector3 place = Player().position();
    SetPlayerPosition({-24, 0.1f, 0}); // behind the wagons, where no enemy looks
    GameEntity& train = *GameWorld().locomotiveEntity();
    // A loss of health of whatever size is enough. The long limit covers the enemies' walk to the
    // train, which nothing here shortens.
    WaitUntil([&] { return train.health() < train.permanentMaxHealth(); }, 80, "a blow against the train");
    SetPlayerPosition(place);
    Contexts::sharedInstance().attribute().playerEntity()->ReplaceHealth(12);
    LookAt(train.transform()->Position() + Vector3::Up());
    Frames(8);
    Picture("waves_3_fight");

    // The statistics must be in place before the train dies, as the table shows them. The expected
    // score fits 1000 for a wave, 1 for a point of damage and 3 for a kill: 12000 + 48250 + 651 =
    // 60901.
    wave.ReplaceWaveStats({.wavesCompleted = 12, .damageDealt = 48250, .zomsKilled = 217});
    train.ReplaceHealth(0);
    auto& end = TableOfMatch();
    EXPECT_EQ(end.TotalScore->textBest->Value(), "60901");
    Pause(0.5f);
    Picture("waves_4_end");
    for (EKey key : {EKey::I, EKey::K, EKey::J, EKey::M, EKey::P, EKey::B}) PressKey(key);
    // A window opened by one of these keys gets time to show itself and displace the table before
    // the check.
    Frames(30);
    ObjectActive("[WavesStatsView] - ButtonPlayAgain");
    PressEscape();
    AssertUiViewActive<MainMenuView>(false, 20);
}

TEST_F(WaveScreensScenario, ANewMatchBeginsInTheSamePlace) {
    LoadWaveMode("WaveModeLocation");
    Pause(0.5f);
    // Both values are taken before the player is moved and turned, as they are what the new match
    // must restore.
    Vector3 place = Player().position(), look = Player().lookDirection();
    GameEntity& train = *GameWorld().locomotiveEntity();
    SetPlayerPosition(train.transform()->TransformPoint({2.5f, 0, -3.5f})); // at the steps of the cab
    // The point lies five metres against the first look, so the player turns about half a circle.
    // A restart that left the view alone would miss the limit of 5 degrees below by far.
    LookAt(Player().position() - look * 5);
    train.ReplaceHealth(0);
    Press(*TableOfMatch().ButtonPlayAgain);
    Pause(0.5f);
    EXPECT_LT(Distance(Player().position(), place), 1);
    EXPECT_LT(Angle(Player().lookDirection(), look), 5);
}

TEST_F(WaveScreensScenario, SignsPointToEnemiesOutOfSight) {
    LoadWaveMode("WaveModeLocation");
    BeginEmptyWave();
    Press("[WavesInteractView] Button - TogglePerson");
    // `behind` and `farther` lie about 8 and 6 degrees off the line straight back (1 m aside at 7
    // m and at 9 m), so they share one direction and the nearer one gets the sign. `before` and
    // `beside` are in the picture, and the crawler is close enough to slip below its edge.
    GameEntity &before = Send(EEnemyType::T1_Zombie_simple, 9, 0), &beside = Send(EEnemyType::T1_Zombie_simple, 10, 1),
               &behind = Send(EEnemyType::T1_Zombie_simple, -7, 1),
               &farther = Send(EEnemyType::T1_Zombie_simple, -9, 1),
               &atFeet = Send(EEnemyType::T1_Zombe_crawler, 1.3f, 0);
    Pause(0.6f);
    Picture("waves_signs");
    EXPECT_FALSE(SignOf(before).isVisible() || SignOf(beside).isVisible()) << "visible enemies have a sign";
    EXPECT_TRUE(SignOf(behind).isVisible());
    EXPECT_FALSE(SignOf(farther).isVisible()) << "two enemies in one direction have two signs";
    EXPECT_FALSE(SignOf(atFeet).isVisible()) << "an enemy has a sign although its head is visible";
    // Raising the view pushes the crawler at the player's feet out of the picture, which is when
    // it needs a sign.
    FakeTouchUp(600);
    Pause(0.6f);
    ASSERT_TRUE(SignOf(atFeet).isVisible()) << "an enemy below the picture has no sign";
    EXPECT_LT(SignOf(atFeet).position().y, -80);
    // Twice the movement up, so the view goes back past its starting height and the crawler is in
    // the picture again.
    FakeTouchDown(1200);
    Pause(0.3f);
    EXPECT_FALSE(SignOf(atFeet).isVisible());
}

TEST_F(WaveScreensScenario, ThePlayerSeesTheEndOfTheMatch) {
    LoadWaveMode("WaveModeLocation");
    GameEntity& train = *GameWorld().locomotiveEntity();
    // The train and its wreck are looked up once but read in both rounds, so the test relies on a
    // new match reusing these objects.
    SceneObject& wreck = *train.transform()->GetObject().Find("Wreck");
    Press("[WavesInteractView] Button - TogglePerson");
    // The second round starts from the match that the first one restarted. The player's fall
    // switches to the third person and leaves the train whole; the loss of the train keeps the
    // first person and shows the wreck.
    for (bool isPlayerLost : {true, false}) {
        BeginEmptyWave();
        GameEntity& enemy = Send(EEnemyType::T1_Zombie_simple, 20, 4);
        Pause(0.5f);
        if (isPlayerLost) Body().ReplaceHealth(0);
        else train.ReplaceHealth(0);
        Pause(0.5f);
        // Taken half a second after the end and compared 1.2 seconds later, so the distance covers
        // movement after the match was decided and not the approach before it.
        Vector3 place = enemy.position();
        Pause(1.2f);
        Picture(isPlayerLost ? "waves_fallen" : "waves_burst");
        ObjectInactive("WavesInteractView");
        EXPECT_FALSE(AssertUiViewActive<WavesStatsView>().Table->ActiveSelf());
        EXPECT_GT(Distance(enemy.position(), place), 0.5f) << "the enemies stop before the table is shown";
        EXPECT_EQ(Player().isFirstPerson(), !isPlayerLost) << "the view is wrong for the end of the match";
        EXPECT_EQ(wreck.ActiveSelf(), !isPlayerLost);
        WavesStatsView& end = TableOfMatch();
        place = enemy.position();
        Pause(1);
        // `TableOfMatch` has waited for the buttons by now, so the enemies had that time to come
        // to rest. The small tolerance leaves room for a last shift.
        EXPECT_LT(Distance(enemy.position(), place), 0.3f) << "the enemies still move behind the table";
        Press(*end.ButtonPlayAgain);
        Pause(0.5f);
        EXPECT_TRUE(Player().isFirstPerson()) << "the chosen view is not kept";
        EXPECT_FALSE(wreck.ActiveSelf());
    }
}

TEST_F(WaveScreensScenario, ANewMatchKeepsNothingOfThePreviousMatch) {
    LoadWaveMode("WaveModeLocation");
    BeginEmptyWave();
    GameEntity& train = *GameWorld().locomotiveEntity();
    auto& info = AssertUiViewActive<WaveInfoView>();
    auto& seen = AssertUiViewActive<EnemyParametersView>();
    // Read before the train loses health, as the colour that the bar must have again in the new
    // match.
    Color usual = info.ImageHealthFill->Color();
    train.ReplacePermanentMaxHealth(900); // as in a later wave
    train.ReplaceHealth(900);
    GameEntity& enemy = Send(EEnemyType::T1_Zombie_simple, 6, 0);
    Pause(0.2f);
    LookAt(enemy);
    WaitUntil([&] { return seen.Root->ActiveSelf(); }, 3, "the health of the enemy");
    train.ReplaceHealth(880);
    Attack();
    // Shows that there is something to clear: without a marked train and an aiming player, the
    // checks after the restart would pass for nothing.
    EXPECT_TRUE(train.hasMarked() && Player().isAiming());
    Body().ReplaceHealth(0);
    Press(*TableOfMatch().ButtonPlayAgain);
    // A few frames and no pause, so remains of the old match must vanish at once and may not run
    // out slowly behind the new one.
    Frames(4);
    Picture("waves_anew");
    EXPECT_FALSE(seen.Root->ActiveSelf());
    EXPECT_FALSE(train.hasMarked());
    EXPECT_FALSE(Player().isAiming());
    EXPECT_EQ(info.ImageHealthFill->Color(), usual);
}

/// The click closes the window and locks the mouse within a frame.
TEST_F(WaveScreensScenario, AClickThatClosesAWindowDoesNotShoot) {
    LoadWaveMode("WaveModeLocation");
    Input& input = Game().engine.input;
    // A weapon with a countdown is taken as the sign of a shot, so the test needs neither a target
    // nor a hit.
    auto shots = GameWorld().GetGroup(GameMatcher::AllOf(GameMatcher::Weapon(), GameMatcher::Countdown()));
    auto shootsByClick = [&](Vector2 at) {
        input.MouseMove(at, {1, 0});
        Frame();
        // Press and release arrive without a frame between them, after the frame that has taken in
        // the new mouse position.
        for (bool down : {true, false}) input.MouseButton(EMouseButton::Left, down);
        bool shoots = false;
        // Looks at 20 frames in turn and remembers a hit, as a late shot counts too and its
        // countdown may be over before the last frame.
        for (int i = 0; i < 20; i++) {
            Frame();
            shoots |= shots.Count() > 0;
        }
        return shoots;
    };
    Press("[WavesInteractView] - ButtonInGameMenu");
    const SceneObject& goOn = *InScenes().FindObject("[InGameMenuView] - ButtonContinue");
    EXPECT_FALSE(shootsByClick(goOn.GetTransform().Rectangle()->ScreenRect().Center()));
    // The locked cursor proves that the click reached the button and closed the window. A click
    // that missed would not shoot either.
    EXPECT_TRUE(input.CursorLocked());
    // The counter-check: the same steps do shoot once the window is gone, so the silence above is
    // not due to a player who cannot shoot.
    EXPECT_TRUE(shootsByClick({640, 360})) << "the next click does not shoot";
}

} // namespace
