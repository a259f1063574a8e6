// A match against waves as its player sees it, from the menu to the end and back.

#include "scenarios/harness/play_test.h"

#include "model/attribute.h"
#include "model/wave.h"
#include "ui/menu/menu_windows.h"
#include "ui/waves/wave_end.h"
#include "ui/waves/wave_hud.h"

namespace {

class WaveScreensScenario : public PlayTest {
protected:
    void SubstituteResources() override { StartAfresh(); }
};

TEST_F(WaveScreensScenario, FromTheMenuAndBack) {
    LoadWaveMode("WaveModeLocation");
    Picture("waves_1_preparation");
    auto& wave = Contexts::sharedInstance().wave();
    WaitUntil([&] { return wave.isWaveActive(); }, 40, "a wave");
    Frames(5);
    Picture("waves_2_begin");
    Contexts::sharedInstance().attribute().playerEntity()->ReplaceHealth(12);
    GameEntity& train = *GameWorld().locomotiveEntity();
    WaitUntil([&] { return train.health().Value < train.permanentMaxHealth().Value; }, 80, "a blow against the train");
    LookAt(train.transform().Value->Position() + Vector3::Up());
    Frames(8);
    Picture("waves_3_fight");
    train.ReplaceHealth(0);
    auto& end = AssertUiViewActive<WavesStatsView>();
    Pause(0.5f);
    Picture("waves_4_end");
    end.ButtonExit->onClick.Notify();
    AssertUiViewActive<MainMenuView>(false, 20);
}

} // namespace
