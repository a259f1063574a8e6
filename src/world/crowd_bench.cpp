// A crowded location: 300 obstacles on 100 × 100 m and 50 walking zombies, each with 14 hitboxes on its bones.
#include "engine/engine.h"
#include "engine/log/log.h"
#include "engine/navigation/nav_mesh_agent.h"
#include "engine/navigation/nav_mesh_surface.h"
#include "engine/physics/character_controller.h"

#include <benchmark/benchmark.h>

namespace {

// The constructor builds the whole place and warms it up, so benchmarks create it before their
// timed loop. The fixed seed gives each `Location` the same sequence of random numbers, which
// keeps runs comparable.
struct Location {
    Engine engine;
    SceneObject* ground = nullptr;
    std::vector<NavMeshAgent*> agents;
    CharacterController* player = nullptr;
    LogCapture silence;
    uint32_t random = 1;

    // The multiplication wraps at 32 bits on purpose. The shift leaves 24 bits, which a float
    // holds exactly, and dividing by 2^24 gives a share from 0 to just below 1. The first call
    // yields about 0.2365, so `Next(-45, 45)` returns about -23.72.
    float Next(float from, float to) {
        return from + (to - from) * static_cast<float>((random = random * 1664525 + 1013904223) >> 8) / (1 << 24);
    }
    Vector3 Somewhere() { return {Next(-45, 45), 0, Next(-45, 45)}; }

    Location(int zombies, bool models) {
        auto box = [&](const Vector3& at, const Vector3& size, float turn) {
            SceneObject& object = engine.scenes.Create("Box");
            object.GetTransform().Place(at, Quaternion::Euler(0, turn, 0));
            object.Add<BoxCollider>().Size(size);
            return &object;
        };
        // The ground is 1 m thick around -0.5, so its top is at 0. The obstacles are 2 m high
        // around 1 and stand on it.
        ground = box({0, -0.5f, 0}, {100, 1, 100}, 0);
        for (int i = 0; i < 300; i++)
            box(Somewhere() + Vector3{0, 1, 0}, {Next(0.5f, 3), 2, Next(0.5f, 3)}, Next(0, 360));
        engine.scenes.Create("Location").Add<NavMeshSurface>();
        // The zombies are placed with `SamplePosition`, which needs the finished mesh.
        engine.navigation.Finish();
        for (int i = 0; i < zombies; i++) {
            SceneObject& object = engine.scenes.Create("Zombie");
            object.Layer(Layers::ByName("Ai"));
            object.Add<CapsuleCollider>().Center({0, 1, 0});
            NavMeshHit hit;
            // A random point may lie inside an obstacle, so the zombie goes to a point of the mesh
            // within 10 m.
            engine.navigation.SamplePosition(Somewhere(), hit, 10);
            object.GetTransform().Position(hit.position);
            agents.push_back(&object.Add<NavMeshAgent>());
            if (!models) continue;
            SceneObject& model = engine.scenes.Instantiate("characters/skeleton", {.parent = &object});
            auto& animator = model.Add<Animator>();
            animator.Controller("tutorial_zombie");
            animator.SetBool(Animator::Hash("Run"), true);
            for (EBone bone : AllOf<EBone>()) {
                if (bone == EBone::Hips || bone == EBone::Chest || bone == EBone::Neck || bone == EBone::LeftShoulder ||
                    bone == EBone::RightShoulder)
                    continue;
                SceneObject& part = animator.Bone(bone)->GetObject();
                part.Layer(Layers::ByName("ZombieTorso"));
                part.Add<BoxCollider>().Size({0.15f, 0.3f, 0.15f});
            }
        }
        SceneObject& object = engine.scenes.Create("Player");
        object.Layer(Layers::ByName("Player"));
        player = &object.Add<CharacterController>();
        player->Center({0, 1, 0});
        player->Radius(0.3f);
        // Half a second of play without rays, so that first paths and other starting work are not
        // measured.
        for (int i = 0; i < 30; i++) Frame(0);
    }

    void Frame(int rays) {
        // Zombies without a path get a new goal, which keeps the crowd walking however long the
        // benchmark runs.
        for (NavMeshAgent* agent : agents)
            if (!agent->HasPath()) agent->Destination(Somewhere());
        RaycastHit hit;
        for (int i = 0; i < rays; i++)
            benchmark::DoNotOptimize(
                engine.physics.Raycast(Somewhere() + Vector3{0, 1, 0}, {Next(-1, 1), 0, Next(-1, 1)}, hit, 20));
        engine.Step(1 / 60.f);
    }
};

// The arguments are zombies, models and rays. Neighbouring rows isolate one cost: 50/1/1000
// against 50/1/0 shows the rays, 50/1/0 against 50/0/0 the animated models with their hitboxes.
void FrameWithACrowd(benchmark::State& state) {
    Location location(static_cast<int>(state.range(0)), state.range(1));
    for (auto _ : state) location.Frame(static_cast<int>(state.range(2)));
}
BENCHMARK(FrameWithACrowd)
    ->ArgNames({"zombies", "models", "rays"})
    ->Args({50, 1, 1000})
    ->Args({50, 1, 0})
    ->Args({50, 0, 0})
    ->Args({0, 0, 1000})
    ->Args({0, 0, 0})
    ->Unit(benchmark::kMicrosecond);

void CharacterMoves(benchmark::State& state) {
    Location location(0, false);
    float turn = 0;
    // Half a degree more per move closes a circle after 720 moves, 720 × 0.07 = 50.4 m if nothing
    // is in the way. The downward part presses the character to the ground.
    for (auto _ : state) location.player->Move(Quaternion::Euler(0, turn += 0.5f, 0) * Vector3{0, -1, 0.07f});
}
BENCHMARK(CharacterMoves)->Unit(benchmark::kMicrosecond);

void BuildsTheMesh(benchmark::State& state) {
    Location location(0, false);
    float height = -0.5f;
    for (auto _ : state) {
        location.ground->GetTransform().Position({0, height -= 0.001f, 0}); // so that no mesh comes from the cache
        // Waiting inside the loop makes the time cover the whole build and not just its start.
        location.engine.navigation.Finish();
    }
}
BENCHMARK(BuildsTheMesh)->Unit(benchmark::kMillisecond);

} // namespace
