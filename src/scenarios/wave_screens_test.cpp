// A match against waves as its player sees it, from the menu to the end and back.

#include "scenarios/harness/play_test.h"

#include "model/attribute.h"
#include "model/records/wave_mode_stats.h"
#include "model/wave.h"
#include "ui/menu/menu_windows.h"
#include "ui/waves/wave_end.h"

namespace {

class WaveScreensScenario : public PlayTest {
protected:
    void SubstituteResources() override { StartAfresh(); }
};

TEST_F(WaveScreensScenario, FromTheMenuAndBack) {
    LoadWaveMode("WaveModeLocation");
    Picture("waves_1_preparation");
    Press("[WavesInteractView] Button - TogglePerson");
    EXPECT_TRUE(Player().isFirstPerson());
    Picture("waves_1_first_person");
    Press("[WavesInteractView] Button - TogglePerson");
    Press("[WavesInteractView] - ButtonInGameMenu");
    ObjectInactive("WavesInteractView");
    ObjectInactive("[InGameMenuView] - ButtonSaveInCloud"); // there is nothing to keep
    Press("[InGameMenuView] - ButtonContinue");
    ObjectActive("WavesInteractView");
    auto& wave = Contexts::sharedInstance().wave();
    wave.ReplacePreparationTimer(1);
    WaitUntil([&] { return wave.isWaveActive(); }, 2, "a wave");
    Frames(5);
    Picture("waves_2_begin");

    Vector3 place = Player().position();
    SetPlayerPosition({-24, 0.1f, 0}); // nobody finds him behind the wagons
    GameEntity& train = *GameWorld().locomotiveEntity();
    WaitUntil([&] { return train.health() < train.permanentMaxHealth(); }, 80, "a blow against the train");
    SetPlayerPosition(place);
    Contexts::sharedInstance().attribute().playerEntity()->ReplaceHealth(12);
    LookAt(train.transform()->Position() + Vector3::Up());
    Frames(8);
    Picture("waves_3_fight");

    wave.ReplaceWaveStats({.wavesCompleted = 12, .damageDealt = 48250, .zomsKilled = 217});
    train.ReplaceHealth(0);
    auto& end = AssertUiViewActive<WavesStatsView>();
    EXPECT_EQ(end.TotalScore->textBest->Value(), "60901");
    Pause(0.5f);
    Picture("waves_4_end");
    Press(*end.ButtonExit);
    AssertUiViewActive<MainMenuView>(false, 20);
}

TEST_F(WaveScreensScenario, ANewMatchBeginsWhereTheFirstOneDid) {
    LoadWaveMode("WaveModeLocation");
    Pause(0.5f);
    Vector3 place = Player().position(), look = Player().lookDirection();
    GameEntity& train = *GameWorld().locomotiveEntity();
    SetPlayerPosition(train.transform()->TransformPoint({2.5f, 0, -3.5f})); // at the steps of the cab
    LookAt(Player().position() - look * 5);
    train.ReplaceHealth(0);
    Press(*AssertUiViewActive<WavesStatsView>().ButtonPlayAgain);
    Pause(0.5f);
    EXPECT_LT(Distance(Player().position(), place), 1);
    EXPECT_LT(Angle(Player().lookDirection(), look), 5);
}

} // namespace
