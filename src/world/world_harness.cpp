/*
 * Runs a chosen set of game systems in a small world of its own. The constructor binds the
 * contexts and the parts of the engine, and the first call of Frames binds the systems and starts
 * the container. Whatever else the systems need must therefore be bound between these two.
 */
#include "world/world_harness.h"

#include "model/all_contexts.h"
#include "model/event_systems.h"
#include "model/game_ecs_systems.h"
#include "model/systems/bootstrap.h"
#include "model/systems/common_systems.h"

WorldHarness::WorldHarness(std::vector<std::string_view> systems) : systems_(std::move(systems)) {
    BindContexts(*container, contexts);
    container->Bind<Contexts>().FromInstance(contexts);
    container->Bind<Engine>().FromInstance(engine);
    container->Bind<Clock>().FromInstance(engine.clock);
    container->Bind<FrameLoop>().FromInstance(engine.loop);
    container->Bind<Timers>().FromInstance(engine.timers);
    container->Bind<Tweens>().FromInstance(engine.tweens);
    container->Bind<Resources>().FromInstance(engine.resources);
    container->Bind<Scenes>().FromInstance(engine.scenes);
    container->Bind<Input>().FromInstance(engine.input);
    container->BindInterfacesTo<LinkedEntityRepository>().AsSingle();
}

// Disposed in the body, while the engine and contexts that it refers to still exist, because
// members are destroyed only afterwards.
WorldHarness::~WorldHarness() { container->Dispose(); }

void WorldHarness::Frames(int count, float seconds) {
    // The exchange returns the old value, so Start runs once, even if count is 0.
    if (!std::exchange(started_, true)) Start();
    while (count-- > 0) engine.Step(seconds);
}

bool WorldHarness::Until(const std::function<bool()>& holds, float seconds) {
    for (int frame = 0; frame * 0.02f < seconds; frame++, Frames())
        if (holds()) return true;
    return holds();
}

void WorldHarness::Start() {
    // The countdown systems are bound only if a date and time service was bound before the first
    // frame.
    if (container->HasBinding<IDateTimeService>()) BindCountdownSystems(*container);
    container->BindInterfacesTo<EngineTimeProvider>().AsSingle();
    GameEcsSystems::Install(*container, systems_);
    EachEventSystems([&]<class TEvents>() { container->Bind<ISystem, TEvents>().AsSingle(); });
    BindDestroyedCleaners(*container, contexts);
    container->Bind<CustomFeature, GameFeature>().AsSingle();
    container->BindInterfacesTo<Bootstrap>().AsSingle();
    container->Start(engine.clock, engine.loop);
}
