#include "engine/engine.h"
#include "engine/physics/collider.h"

#include <benchmark/benchmark.h>

namespace {

/// All things are in one place, as after loading a save, for one fixed step.
void ThingsOnOneSpot(benchmark::State& state) {
    for (auto _ : state) {
        Engine engine;
        for (int64_t i = 0; i < state.range(0); i++) {
            SceneObject& thing = engine.scenes.Create("Thing");
            thing.GetTransform().Position({3, 0, 4});
            thing.Add<BoxCollider>();
        }
        engine.Step(0.02f);
    }
    state.SetComplexityN(state.range(0));
}
BENCHMARK(ThingsOnOneSpot)->Arg(1000)->Arg(4000)->Arg(16000)->Unit(benchmark::kMillisecond)->Complexity();

} // namespace
