// Checks that each window can be loaded and drawn. Set PICTURES=folder to keep the pictures.

#include "camera/world_picture.h"
#include "engine/display/display.h"
#include "engine/engine.h"
#include "engine/log/log.h"

#include <gtest/gtest.h>

namespace {

// The parameter is the name of a view under "ui/".
class WindowPictures : public testing::TestWithParam<const char*> {};

TEST_P(WindowPictures, LoadWithoutErrors) {
    // Created before the engine, so that errors from its start are captured too.
    LogCapture log;
    Engine engine;
    SceneObject& canvas = engine.scenes.Instantiate("ui/MenuCanvas");
    engine.scenes.Instantiate(Format("ui/{0}", GetParam()), {.parent = &canvas});
    engine.Step(0.1f);
    engine.Step(0.1f);
    // Read before drawing, so it covers loading and the two steps. EXPECT lets the test go on, so
    // a window with errors can still be drawn.
    EXPECT_EQ(log.Errors(), std::vector<std::string>());
    if (const char* folder = std::getenv("PICTURES")) {
        Art art(engine.resources);
        Daylight daylight(engine.resources);
        Display display(art, {.window = false});
        display.Draw(TakePicture(engine, art.palette, daylight));
        display.SavePng(std::filesystem::path(folder) / Format("{0}.png", GetParam()));
    }
}

// Each name gives both the resource and the picture: "LoadView" loads ui/LoadView and is saved as
// LoadView.png.
INSTANTIATE_TEST_SUITE_P(All, WindowPictures,
                         testing::Values("AlertView", "ConfirmationView", "LoadView", "MainMenuView", "MainSubmenuView",
                                         "InGameMenuView", "InGameSettingsView", "SettingsView"));

} // namespace
