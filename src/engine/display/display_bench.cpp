/*
 * Times how long a full sample picture takes from the call of Draw until its pixels can be read,
 * where the benchmark's argument leaves out a part of the picture, blurs it or lets the display
 * lower its resolution.
 */
#include "pch.h"

#include "engine/display/display.h"

#include "engine/display/sample_picture.h"

#include <benchmark/benchmark.h>

namespace {

enum Part { Everything, WorldOnly, CanvasOnly, Blurred, KeepingPace };

/// A clearing with 2,000 objects under a canvas of 300 elements, at 1280 × 720.
void DrawPicture(benchmark::State& state) {
    Resources resources;
    Art art(resources);
    Daylight daylight(resources);
    Display display(art, {.width = 1280, .height = 720, .window = false, .keepsPace = state.range(0) == KeepingPace});

    SamplePicture sample{art, daylight};
    sample.AddClearing(30);
    // The limit is the size of the list, so objects from AddClearing count towards the 2,000.
    for (int i = 0; sample.picture.instances.size() < 2000; i++)
        sample.Put(i % 8 ? "crate" : "person", {-30.f + i % 40, 0, 8.f + i / 40}, i * 17.f, 0.5f);
    sample.AddHud({1280, 720});
    for (int i = 0; sample.picture.canvas.size() < 300; i++) {
        Vector2 at{360 + i % 12 * 48.f, 120 + i / 12 * 48.f};
        if (i % 2) sample.Icon("bandage", at, 40, sample.Paint("paper"));
        else sample.Text("Plank x" + std::to_string(i), {at.x - 20, at.y - 10, 90, 20}, 13, sample.Paint("paper"));
    }
    Picture& picture = sample.picture;
    if (state.range(0) == WorldOnly) picture.canvas.clear();
    if (state.range(0) == CanvasOnly) picture.hasWorld = false;
    if (state.range(0) == Blurred) picture.blur = 1;

    // These frames are not timed, so that work needed only at the start, and the first changes of
    // scale with KeepingPace, do not count.
    for (int i = 0; i < 50; i++) display.Draw(picture);
    for (auto _ : state) {
        display.Draw(picture);
        display.Read(); // waits until the picture is drawn
    }
}
BENCHMARK(DrawPicture)
    ->ArgName("part")
    ->Arg(Everything)
    ->Arg(WorldOnly)
    ->Arg(CanvasOnly)
    ->Arg(Blurred)
    ->Arg(KeepingPace)
    ->Unit(benchmark::kMillisecond)
    ->UseRealTime();

} // namespace
