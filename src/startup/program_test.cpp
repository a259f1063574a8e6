#include "startup/program.h"

#include "engine/files/killed_files.h"
#include "engine/log/log.h"
#include "startup/scenes/scene_loading_manager.h"
#include "ui/framework/windows_controller.h"

#include <gtest/gtest.h>

namespace {

struct ProgramTest : testing::Test {
    LogCapture log;
    TemporaryFolder folder;
    Program program{folder.Path()};

    /// Until a container stands; a limit of game time that is never reached.
    void PlayUntil(const char* context) {
        for (int frame = 0; frame < 1000 && !IsUp(context); frame++) program.engine.Step(1 / 30.f);
        EXPECT_TRUE(IsUp(context));
    }
    bool IsUp(const char* context) const {
        auto* container = SceneContainer::Find(program.engine.scenes, context);
        return container && container->GetContainer() && !Project().Resolve<ILoadingProgressHolder>().Value();
    }
    Container& Project() const { return *ProgramContainer::Find(program.engine.scenes)->GetContainer(); }
};

TEST_F(ProgramTest, FromTheSplashScreenToTheMenu) {
    program.engine.scenes.LoadAsync("Splash");
    PlayUntil(SceneContexts::MENU_CONTEXT);
    EXPECT_EQ(program.engine.scenes.Loaded().size(), 1u);
    EXPECT_EQ(program.engine.scenes.Active().Name(), "Menu");
    EXPECT_EQ(Project().Resolve<IWindowState>().CurrentWindowName(), "Empty");
    EXPECT_EQ(log.Errors(), std::vector<std::string>());
}

} // namespace
