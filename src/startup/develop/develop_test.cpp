/*
 * Runs the developers' scenes in the complete program, each time with a temporary folder of its
 * own. Time passes in steps of 1/30 second that the tests make themselves, so nothing waits for a
 * real clock.
 */
#include "engine/canvas/controls.h"
#include "engine/files/temporary_folder.h"
#include "engine/log/log.h"
#include "services/ads/ads_service.h"
#include "startup/program.h"
#include "ui/hud/message_panels.h"

#include <gtest/gtest.h>

namespace {

TEST(DevelopScenes, RunWithoutErrors) {
    // The scenes come from the resources, so a new one in this folder is tested without a change
    // here.
    for (const std::string& scene : Resources().List("scenes/develop")) {
        LogCapture log;
        {
            // The inner block ends the program before the log is checked, so errors while it shuts
            // down count as well.
            TemporaryFolder folder;
            Program program(folder.Path());
            // `Start` takes the name without the first folder: "scenes/develop/Ads" becomes
            // "develop/Ads".
            program.Start(scene.substr(std::string("scenes/").size()));
            for (int frame = 0; frame < 120; frame++) program.engine.Step(1 / 30.f);
        }
        EXPECT_EQ(log.Errors(), std::vector<std::string>()) << scene;
    }
}

TEST(DevelopScenes, ThreeNoticesFollowEachOther) {
    TemporaryFolder folder;
    Program program(folder.Path());
    program.Start("develop/Notifications");
    std::string shown, last;
    for (int frame = 0; frame < 600; frame++) {
        program.engine.Step(1 / 30.f);
        // A notice counts once it is almost opaque, and only if its text differs from the last
        // one. Otherwise it would be added again in each frame it is visible.
        for (NotificationView* view : program.engine.scenes.FindAll<NotificationView>())
            if (std::string text = view->TextMessage->Value(); view->CanvasGroup->Alpha() > 0.9f && text != last)
                shown += last = text;
    }
    // The texts are joined without a separator, so the spaces after each notice are part of the
    // texts themselves.
    EXPECT_EQ(shown, "Test One Test Two Test Final ");
}

TEST(DevelopScenes, AnAdCanBeLoadedByHand) {
    LogCapture log;
    TemporaryFolder folder;
    Program program(folder.Path());
    program.Start("develop/Ads");
    auto play = [&](float seconds) {
        for (float time = 0; time < seconds; time += 1 / 30.f) program.engine.Step(1 / 30.f);
    };
    play(1);
    // Calls the button's listeners directly, so the test does not depend on where the button is on
    // the screen.
    program.engine.scenes.FindObject("[AdTestView] - Video")->Get<Button>()->onClick.Notify();
    // About three frames: enough for the window to open, but too short for the ad to finish
    // loading.
    play(0.1f);
    EXPECT_TRUE(program.Project().Resolve<ILoadController>().IsActive());
    play(10);
    EXPECT_FALSE(program.Project().Resolve<ILoadController>().IsActive());
}

} // namespace
