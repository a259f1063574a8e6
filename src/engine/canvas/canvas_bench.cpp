/*
 * Measures the time a filled canvas needs for an idle frame, a touch test, a changed text, a
 * toggled window and drawing. Each benchmark builds its own `Hud` before the timed loop, and the
 * constructor ends with a step, so that the setup is not part of the result.
 */
#include "engine/canvas/controls.h"
#include "engine/engine.h"

#include <benchmark/benchmark.h>

namespace {

/// A HUD of 300 elements in 20 windows, four of which are columns.
struct Hud {
    Engine engine;
    SceneObject& canvas = engine.scenes.Create("Canvas");
    Text* title = nullptr; // in a column

    Hud() {
        canvas.Add<Canvas>();
        // A window counts with its seven buttons and their labels: 20 * (1 + 7 * 2) = 300
        // elements, before the title is added.
        for (int i = 0; i < 20; i++) {
            SceneObject& window = canvas.AddChild("Window");
            // `i / 5` is an integer division and gives the row: window 7 spans (0.4, 0.25) to
            // (0.58, 0.45).
            RectTransform::Of(window).Anchors({i % 5 * 0.2f, i / 5 * 0.25f},
                                              {i % 5 * 0.2f + 0.18f, i / 5 * 0.25f + 0.2f});
            if (i < 4) window.Add<Column>();
            for (int j = 0; j < 7; j++) {
                SceneObject& button = window.AddChild("Button");
                button.Add<Image>();
                button.Add<Button>();
                button.AddChild("Label").Add<Text>().Value("Label " + std::to_string(j));
            }
        }
        title = &canvas.Children()[0]->AddChild("Title").Add<Text>();
        engine.Step(0.02f);
    }
};

void IdleFrame(benchmark::State& state) {
    Hud hud;
    for (auto _ : state) hud.engine.Step(0.001f);
}
BENCHMARK(IdleFrame)->Unit(benchmark::kMicrosecond);

void TouchTest(benchmark::State& state) {
    Hud hud;
    for (auto _ : state)
        benchmark::DoNotOptimize(hud.engine.canvases.HitTest({3, 3})); // the first window, which is checked last
}
BENCHMARK(TouchTest)->Unit(benchmark::kMicrosecond);

void ChangedText(benchmark::State& state) {
    Hud hud;
    int i = 0;
    for (auto _ : state) {
        // The counter makes the text differ in each pass; an equal text might leave nothing to lay
        // out.
        hud.title->Value(std::to_string(i++));
        hud.engine.canvases.Layout();
    }
}
BENCHMARK(ChangedText)->Unit(benchmark::kMicrosecond);

void WindowOpensAndCloses(benchmark::State& state) {
    Hud hud;
    for (auto _ : state) {
        hud.canvas.Children()[0]->SetActive(false);
        // Asks for the elements in the hidden state too, so that a pass covers closing as well as
        // opening.
        hud.engine.canvases.Elements();
        hud.canvas.Children()[0]->SetActive(true);
        hud.engine.canvases.Layout();
        hud.engine.canvases.Elements();
    }
}
BENCHMARK(WindowOpensAndCloses)->Unit(benchmark::kMicrosecond);

void DrawnFrame(benchmark::State& state) {
    Hud hud;
    for (auto _ : state) {
        Picture picture;
        hud.engine.canvases.Draw(picture);
        benchmark::DoNotOptimize(picture);
    }
}
BENCHMARK(DrawnFrame)->Unit(benchmark::kMicrosecond);

} // namespace
