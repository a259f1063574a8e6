/*
 * Creates the chosen systems on the first call of `Frames`, then steps the loop and runs them once
 * per frame. The container owns these systems, while the harness owns the event systems that
 * follow them.
 */
#include "model/system_harness.h"

#include "engine/data/text.h"
#include "model/all_contexts.h"
#include "model/event_systems.h"
#include "model/game_ecs_systems.h"
#include "model/systems/reward_debts.h"

SystemHarness::SystemHarness(std::vector<std::string_view> systems) : systems_(std::move(systems)) {
    BindContexts(*container, contexts);
    container->Bind<RewardDebts>().AsSingle();
}

SystemHarness::~SystemHarness() {
    if (isStarted_) feature->TearDown();
    contexts.Reset(); // before the container, as values in entities may refer to systems
    container->Dispose();
}

void SystemHarness::Start() {
    GameEcsSystems::Install(*container, systems_);
    container->Start(clock, loop);

    // Set before `Initialize`, so the destructor still tears down if a system throws while
    // starting.
    isStarted_ = true;
    for (ISystem* system : container->ResolveAll<ISystem>()) {
        feature->Add(*system);
        late_.Add(*system);
    }
    EachEventSystems(
        [&]<class TEvents>() { feature->Add(*events_.emplace_back(std::make_unique<TEvents>(contexts))); });
    feature->Initialize();
}

void SystemHarness::Frames(int count, float seconds) {
    // A count of 0 starts the systems without running a frame.
    if (!isStarted_) Start();
    while (count-- > 0) {
        loop.Step(seconds);
        feature->Execute();
        late_.Run(&ILateSystem::Late);
        feature->Cleanup();
        // Contexts without a `Destroyed` matcher are skipped at compile time.
        EachContext(contexts, []<class TContext>(TContext& context) {
            if constexpr (requires { TContext::Matcher::Destroyed(); })
                for (auto* entity : context.GetGroup(TContext::Matcher::Destroyed())) entity->Destroy();
        });
    }
}
