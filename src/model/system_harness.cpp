#include "model/system_harness.h"

#include "engine/data/text.h"
#include "model/all_contexts.h"
#include "model/event_systems.h"
#include "model/game_ecs_systems.h"

SystemHarness::SystemHarness(std::vector<GameSystemRow> systems) : rows_(std::move(systems)) { BindContexts(*container, contexts); }

SystemHarness::~SystemHarness() {
    if (game_) game_->TearDown();
    container->Dispose();
}

void SystemHarness::Start() {
    GameEcsSystems::Install(*container, true, [&](const GameSystem& system) {
        return std::find(rows_.begin(), rows_.end(), system.row) != rows_.end();
    });
    container->Start(clock, loop);
    for (auto& gap : container->Gaps()) throw std::logic_error(Format("{0}: {1}", gap.name, gap.reason));

    game_ = std::make_unique<Feature>();
    for (ISystem* system : container->ResolveAll<ISystem>()) game_->Add(*system);
    EachEventSystems([&]<class TEvents>() { game_->Add(*events_.emplace_back(std::make_unique<TEvents>(contexts))); });
    game_->Initialize();
}

void SystemHarness::Frames(int count, float seconds) {
    if (!game_) Start();
    while (count-- > 0) {
        loop.Step(seconds);
        game_->Execute();
        game_->Cleanup();
        EachContext(contexts, []<class TContext>(TContext& context) {
            if constexpr (requires { TContext::Matcher::Destroyed(); })
                for (auto* entity : context.GetGroup(TContext::Matcher::Destroyed())) entity->Destroy();
        });
    }
}
