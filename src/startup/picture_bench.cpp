// The village as a player sees it, at 1280 × 720.
#include "engine/display/display.h"
#include "engine/log/log.h"
#include "engine/render/world_picture.h"
#include "startup/program.h"

#include <benchmark/benchmark.h>

namespace {

enum How { AsLargeAsTheCanvas, KeepingPace, WithoutParticles, OnlyTaken };

void VillagePicture(benchmark::State& state) {
    LogCapture silence;
    auto folder = std::filesystem::temp_directory_path() / "picture_bench";
    std::filesystem::remove_all(folder);
    Program program(folder);
    program.Start("FishermanVillage");
    for (int frame = 0; frame < 400; frame++) program.engine.Step(1 / 30.f);
    Art art(program.engine.resources);
    Daylight daylight(program.engine.resources);
    Display display(art, {.width = 1280, .height = 720, .window = false, .keepsPace = state.range(0) == KeepingPace});
    auto draw = [&] {
        Picture picture = TakePicture(program.engine, art.palette, daylight);
        if (state.range(0) == OnlyTaken) return;
        if (state.range(0) == WithoutParticles) picture.particles.clear();
        display.Draw(picture);
        display.Read(); // waits until it is drawn
    };
    for (int i = 0; i < 50; i++) draw();
    for (auto _ : state) draw();
}
BENCHMARK(VillagePicture)
    ->ArgName("how")
    ->Arg(AsLargeAsTheCanvas)
    ->Arg(KeepingPace)
    ->Arg(WithoutParticles)
    ->Arg(OnlyTaken)
    ->Unit(benchmark::kMillisecond)
    ->UseRealTime();

} // namespace
