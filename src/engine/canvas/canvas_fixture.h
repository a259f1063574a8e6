// For tests of elements on a canvas.
#pragma once

#include "engine/canvas/controls.h"
#include "engine/canvas/scroll_list.h"
#include "engine/data/text.h"
#include "engine/engine.h"

#include <fstream>
#include <gtest/gtest.h>

/// An engine with its own data folder, and a canvas as large as the screen: one unit is one pixel.
struct CanvasFixture : testing::Test {
    std::filesystem::path folder =
        std::filesystem::temp_directory_path() / ("canvas_test" + std::to_string(::getpid()));
    Engine engine{folder};
    SceneObject& canvas = engine.scenes.Create("Canvas");

    CanvasFixture() {
        Screen(1920, 1080);
        canvas.Add<Canvas>();
    }
    ~CanvasFixture() override { std::filesystem::remove_all(folder); }

    void Screen(int width, int height) {
        ScreenInfo screen = engine.device.Screen();
        screen.width = width;
        screen.height = height;
        engine.device.Screen(screen);
    }
    /// Copies the game's plain templates and its colours.
    void UseShippedParts() {
        std::filesystem::create_directories(folder / "templates");
        std::filesystem::copy(Resources::ShippedData() / "templates" / "plain", folder / "templates" / "plain");
        std::filesystem::copy(Resources::ShippedData() / "palette.json", folder / "palette.json");
    }
    /// The outer braces of the text may be left out.
    void Template(const std::string& name, std::string_view text) {
        std::filesystem::create_directories(folder / "templates");
        bool braces = text.starts_with('{');
        std::ofstream(folder / "templates" / (name + ".json")) << (braces ? "" : "{") << text << (braces ? "" : "}");
    }
    /// Builds an object on the canvas from the text of a template, and lays it out.
    SceneObject& Make(std::string_view text) {
        std::string name = "made" + std::to_string(made_++);
        Template(name, text);
        SceneObject& object = engine.scenes.Instantiate(name, {.parent = &canvas});
        engine.canvases.Layout();
        return object;
    }
    /// Moves a finger of the player in the next frame.
    void Touch(ETouchPhase phase, Vector2 at, int finger = 0) {
        engine.input.Touch(finger, phase, at);
        engine.Step(0.02f);
    }
    static Vector2 CenterOf(const SceneObject& object) { return RectTransform::Of(object).ScreenRect().Center(); }

private:
    int made_ = 0;
};

/// The rectangle on the screen as "x y width height", in whole pixels.
inline std::string PlaceOf(const SceneObject& object) {
    Rect r = RectTransform::Of(object).ScreenRect();
    return Format("{0} {1} {2} {3}", RoundToInt(r.x), RoundToInt(r.y), RoundToInt(r.width), RoundToInt(r.height));
}
