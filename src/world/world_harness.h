// For tests: systems of the game in their real order, in the frames of a whole engine, so that views, physics and
// tweens take part. Bind everything that the systems need before the first frame; they notice later changes.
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
#include "model/contexts.h"
#include "model/game.h"
#include "model/systems/engine_time_provider.h"
#include "model/systems/linked_entity_repository.h"
#include "model/systems/uid_generator.h"

class WorldHarness {
public:
    explicit WorldHarness(std::vector<std::string_view> systems = {});
    ~WorldHarness();

    void Frames(int count = 1, float seconds = 0.02f);
    /// Runs until the condition holds. Returns false if that takes longer than that many seconds.
    bool Until(const std::function<bool()>& holds, float seconds = 10);

    Contexts contexts;
    GameContext& game = contexts.game();
    UidGenerator uids;
    Engine engine;
    std::shared_ptr<Container> container = std::make_shared<Container>("test");

private:
    void Start();

    std::vector<std::string_view> systems_;
    bool started_ = false;
};
