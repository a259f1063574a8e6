// Measures a frame in the village while a window is open.
#include "engine/canvas/controls.h"
#include "engine/files/temporary_folder.h"
#include "engine/log/log.h"
#include "startup/program.h"

#include <benchmark/benchmark.h>

namespace {

// Opens one window by raising its button's click event, with no real input. Everything before the
// last loop is untimed setup.
void Window(benchmark::State& state, const char* button) {
    LogCapture silence;
    TemporaryFolder folder;
    Program program(folder.Path());
    program.Start("FishermanVillage");
    auto frames = [&](int count) {
        while (count--) program.engine.Step(1 / 30.f);
    };
    // 300 steps of 1/30 s let the village run for 10 simulated seconds first. The 60 steps after
    // the click give the window 2 more.
    frames(300);
    program.engine.scenes.FindObject(button, true)->Get<Button>()->onClick.Notify();
    frames(60);
    for (auto _ : state) frames(1);
}
// The iteration count is fixed, so each window is timed over the same 300 frames.
#define WINDOW(Name, button) BENCHMARK_CAPTURE(Window, Name, button)->Unit(benchmark::kMillisecond)->Iterations(300)
WINDOW(Inventory, "[InteractView] Button - Inventory");
WINDOW(Craft, "[InteractView] - ButtonCraft");
WINDOW(Diary, "[InteractView] - ButtonDiary");
WINDOW(Map, "[InteractView] - ButtonMap");
WINDOW(Store, "[InteractView] - ButtonStore");
WINDOW(Building, "[InteractView] - ButtonFastBuilding");
WINDOW(Menu, "[InteractView] - ButtonInGameMenu");

} // namespace
