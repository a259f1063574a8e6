#include "engine/files/killed_files.h"
#include "engine/log/log.h"
#include "startup/program.h"

#include <gtest/gtest.h>

namespace {

TEST(DevelopScenes, RunWithoutErrors) {
    for (const std::string& scene : Resources().List("scenes/develop")) {
        LogCapture log;
        {
            TemporaryFolder folder;
            Program program(folder.Path());
            program.Start(scene.substr(std::string("scenes/").size()));
            for (int frame = 0; frame < 120; frame++) program.engine.Step(1 / 30.f);
        }
        EXPECT_EQ(log.Errors(), std::vector<std::string>()) << scene;
    }
}

} // namespace
