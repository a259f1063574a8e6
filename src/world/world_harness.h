// For tests: systems of the game in their real order, in the frames of a whole engine, so that views, physics and
// tweens take part. What the systems need is bound before the first frame; from then on they notice what changes.
//
//     WorldHarness game({"InstantiateSystem"});
//     game.container->Bind<ISpawnService<GameEntity, ILinkable>>().FromInstance(views);
//     game.Frames();
//     game.game.CreateEntity().isInstantiate(true);
//     game.Frames();
#pragma once

#include "engine/container/container.h"
#include "engine/engine.h"
#include "engine/time/date_time.h"
#include "model/all_contexts.h"
#include "model/event_systems.h"
#include "model/game_ecs_systems.h"
#include "model/systems/bootstrap.h"
#include "model/systems/common_systems.h"
#include "model/systems/engine_time_provider.h"
#include "model/systems/linked_entity_repository.h"
#include "model/systems/uid_generator.h"

class WorldHarness {
public:
    explicit WorldHarness(std::vector<std::string_view> systems = {}) : systems_(std::move(systems)) {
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
    ~WorldHarness() { container->Dispose(); }

    void Frames(int count = 1, float seconds = 0.02f) {
        if (!std::exchange(started_, true)) Start();
        while (count-- > 0) engine.Step(seconds);
    }
    /// Runs until it holds; false if that takes longer than so many seconds.
    bool Until(const std::function<bool()>& holds, float seconds = 10) {
        for (int frame = 0; frame * 0.02f < seconds; frame++, Frames())
            if (holds()) return true;
        return holds();
    }

    Contexts contexts;
    GameContext& game = contexts.game();
    UidGenerator uids;
    Engine engine;
    std::shared_ptr<Container> container = std::make_shared<Container>("test");

private:
    void Start() {
        BindCountdownSystemsIfTheyCan();
        container->BindInterfacesTo<EngineTimeProvider>().AsSingle();
        GameEcsSystems::Install(*container, true, [&](const GameSystem& system) {
            return std::find(systems_.begin(), systems_.end(), system.name) != systems_.end();
        });
        EachEventSystems([&]<class TEvents>() { container->Bind<ISystem, TEvents>().AsSingle(); });
        BindDestroyedCleaners(*container, contexts);
        container->Bind<CustomFeature, GameFeature>().AsSingle();
        container->BindInterfacesTo<Bootstrap>().AsSingle();
        container->Start(engine.clock, engine.loop);
    }
    void BindCountdownSystemsIfTheyCan() {
        if (container->HasBinding<IDateTimeService>()) BindCountdownSystems(*container);
    }

    std::vector<std::string_view> systems_;
    bool started_ = false;
};
