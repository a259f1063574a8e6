// The wave mode as its player sees it, from the menu to the end and back.

#include "scenarios/harness/play_test.h"

#include "missions/waves/waves_settings.h"
#include "model/components/wave.h"
#include "model/components/wave_mode_stats.h"
#include "model/wave.h"
#include "model/wave_action.h"
#include "ui/waves/wave_end.h"
#include "ui/waves/wave_hud.h"

namespace {

class WaveScreensScenario : public PlayTest {
protected:
    void SubstituteResources() override { StartAfresh(); }
};

TEST_F(WaveScreensScenario, FromTheMenuAndBack) {
    LoadMenu();
    Press("[Menu] - WaveMode");
    Pause(3);
    PlayerExists(10, "PlayerExists");
    Pause(2);
    auto& wave = Contexts::sharedInstance().wave();
    GameWorld().locomotiveEntity()->ReplaceHealth(350);
    GameWorld().locomotiveEntity()->ReplacePermanentMaxHealth(500);
    wave.isPlaying(true);
    wave.ReplacePreparationTimer(27);
    Frames(3);
    Picture("wave_preparation");
}

} // namespace
