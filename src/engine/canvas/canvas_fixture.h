// For tests of elements on a canvas.
#pragma once

#include "engine/canvas/controls.h"
#include "engine/canvas/scroll_list.h"
#include "engine/data/text.h"
#include "engine/engine.h"
#include "engine/files/temporary_folder.h"

#include <gtest/gtest.h>

/// An engine with its own data folder, and a canvas as large as the screen: one unit is one pixel.
struct CanvasFixture : testing::Test {
    TemporaryFolder folder;
    Engine engine{folder.Path()};
    SceneObject& canvas = engine.scenes.Create("Canvas");

    CanvasFixture() {
        Screen(1920, 1080);
        canvas.Add<Canvas>();
    }

    void Screen(int width, int height) {
        ScreenInfo screen = engine.device.Screen();
        screen.width = width;
        screen.height = height;
        engine.device.Screen(screen);
    }
    /// Copies the game's plain templates and its colours.
    void UseShippedParts() {
        std::filesystem::create_directories(folder.Path() / "templates");
        for (const char* path : {"templates/plain", "palette.json"})
            std::filesystem::copy(Resources::ShippedData() / path, folder.Path() / path);
    }
    /// The outer braces of the text may be left out.
    void Template(const std::string& name, std::string_view text) {
        std::string json(text);
        folder.Write("templates/" + name + ".json", json.starts_with('{') ? json : "{" + json + "}");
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
