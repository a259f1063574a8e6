// Gives entities their views, and takes them away.
#include "engine/ecs/reactive_system.h"
#include "engine/log/log.h"
#include "model/game.h"
#include "model/game_ecs_systems.h"
#include "model/systems/linked_entity_repository.h"
#include "world/linkable.h"
#include "world/spawn_service.h"

namespace {

struct InstantiateSystem final : AEachReactiveSystem<GameEntity>, IGradual {
    /// A loaded save creates all its entities at once, so the work is spread over several frames.
    Gradual Gradually() override { return ReactGradually(); }

    Trigger GetTrigger() const override { return GameMatcher::Instantiate().Added().Unless(GameMatcher::Link()); }
    void ExecuteOne(GameEntity& entity) override {
        try {
            Show(entity);
        } catch (const std::exception& e) { // logged only, so that the other entities get their views
            Log::Error("[InstantiateSystem] {0}", e.what());
        }
    }

    void Show(GameEntity& entity) {
        ILinkable* view = spawnService_.Spawn(entity);
        if (!view) return;
        view->Link(entity, game_);
        linkedEntities_.Add(view->Hash(), entity);
        entity.ReplaceLink(view);
    }

    GameContext& game_ = Need();
    ISpawnService<GameEntity, ILinkable>& spawnService_ = Need();
    ILinkedEntityRepository& linkedEntities_ = Need();
};
REGISTER_GAME_SYSTEM(InstantiateSystem)

struct RemoveLinkSystem final : AEachReactiveSystem<GameEntity> {
    Trigger GetTrigger() const override { return GameMatcher::Instantiate().Removed().If(GameMatcher::Link()); }
    void ExecuteOne(GameEntity& entity) override { entity.RemoveLink(); }
};
REGISTER_GAME_SYSTEM(RemoveLinkSystem)

} // namespace
