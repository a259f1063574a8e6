// Draws the village as a player sees it, at 1280 × 720.
#include "camera/world_picture.h"
#include "engine/display/display.h"
#include "engine/files/temporary_folder.h"
#include "engine/log/log.h"
#include "player/player_view.h"
#include "startup/program.h"

#include <benchmark/benchmark.h>

namespace {

// Measures how long a frame of the village takes, from reading the running game to the finished
// image. The game is first stepped through 400 frames of 1/30 s, about 13 seconds, so that the
// scene has settled. The argument selects what is left out or changed.
enum How { AsLargeAsTheCanvas, KeepingPace, WithoutParticles, OnlyTaken, BehindTheWell };

void VillagePicture(benchmark::State& state) {
    LogCapture silence;
    TemporaryFolder folder;
    Program program(folder.Path());
    program.Start("FishermanVillage");
    for (int frame = 0; frame < 400; frame++) program.engine.Step(1 / 30.f);
    if (state.range(0) == BehindTheWell) { // the well fades out to show the player
        program.engine.scenes.FindFirst<PlayerView>()->GetTransform().Position({9.3f, 0.05f, -2.4f});
        for (int frame = 0; frame < 60; frame++) program.engine.Step(1 / 30.f);
    }
    Art art(program.engine.resources);
    Daylight daylight(program.engine.resources);
    Display display(art, {.width = 1280, .height = 720, .window = false, .keepsPace = state.range(0) == KeepingPace});
    auto draw = [&] {
        Clearing clearing;
        Picture picture = TakePicture(program.engine, art.palette, daylight, &clearing);
        // Returning before the display is used leaves just the cost of TakePicture.
        if (state.range(0) == OnlyTaken) return;
        if (state.range(0) == WithoutParticles) picture.particles.clear();
        display.Draw(picture, {}, clearing);
        display.Read(); // waits until it is drawn
    };
    // Draws unmeasured pictures first, so that work done once at the start does not count.
    for (int i = 0; i < 50; i++) draw();
    for (auto _ : state) draw();
}
// Real time is measured because the thread spends part of it waiting for the drawing.
BENCHMARK(VillagePicture)
    ->ArgName("how")
    ->Arg(AsLargeAsTheCanvas)
    ->Arg(KeepingPace)
    ->Arg(WithoutParticles)
    ->Arg(OnlyTaken)
    ->Arg(BehindTheWell)
    ->Unit(benchmark::kMillisecond)
    ->UseRealTime();

} // namespace
