// When things leave the world, and what goes with them. They are flagged as destroyed; the end of the frame takes them.
#include "engine/ecs/interval_execute_system.h"
#include "engine/ecs/reactive_system.h"
#include "model/action.h"
#include "model/game.h"
#include "model/game_ecs_systems.h"
#include "model/systems/action_commands.h"

namespace {

class DestroyAfterSystem final : public IExecuteSystem {
public:
    DestroyAfterSystem(GameContext& game, ITimeProvider& time)
        : time_(time), group_(game.GetGroup(GameMatcher::DestroyAfterTime())) {}
    void Execute() override {
        for (GameEntity* entity : group_)
            if (entity->destroyAfterTime().Value <= time_.Time()) entity->isDestroyed(true);
    }

private:
    ITimeProvider& time_;
    Group<GameEntity> group_;
};

/// Characters die by other rules.
class DestroyObjectSystem final : public AReactiveSystemWithPool<GameEntity> {
public:
    DestroyObjectSystem(GameContext& game, ActionContext& action) : AReactiveSystemWithPool(game), action_(action) {}

protected:
    Trigger GetTrigger() const override { return GameMatcher::Health().Added(); }
    bool Filter(const GameEntity& entity) const override {
        return entity.hasObjectType() && entity.hasHealth() && entity.health().Value <= 0 && !entity.isDestroyed();
    }
    void Execute(std::span<GameEntity* const> entities) override {
        for (GameEntity* entity : entities) {
            ActionExtensions::LoseFocus(action_, *entity);
            entity->isDestroyed(true);
        }
    }

private:
    ActionContext& action_;
};

class DestroyChildesSystem final : public AReactiveSystemWithPool<GameEntity> {
public:
    explicit DestroyChildesSystem(GameContext& game) : AReactiveSystemWithPool(game), game_(game) {}

protected:
    Trigger GetTrigger() const override { return GameMatcher::Destroyed().Added(); }
    bool Filter(const GameEntity& entity) const override { return entity.isDestroyed() && entity.hasUid(); }
    void Execute(std::span<GameEntity* const> entities) override {
        for (GameEntity* entity : entities)
            for (GameEntity* child : game_.GetEntitiesWithParent(entity->uid().Value)) child->isDestroyed(true);
    }

private:
    GameContext& game_;
};

class DestroyGameEntityWithOwnerSystem final : public ICleanupSystem {
public:
    explicit DestroyGameEntityWithOwnerSystem(GameContext& game)
        : game_(game), destroyed_(game.GetGroup(GameMatcher::AllOf(GameMatcher::Destroyed(), GameMatcher::Uid()))) {}
    void Cleanup() override {
        for (GameEntity* entity : destroyed_.GetEntities())
            for (GameEntity* owned : game_.GetEntitiesWithOwner(entity->uid().Value)) owned->isDestroyed(true);
    }

private:
    GameContext& game_;
    Group<GameEntity> destroyed_;
};

/// The button to use it goes in the next frame.
class DestroyInteractingObjectSystem final : public ICleanupSystem {
public:
    DestroyInteractingObjectSystem(GameContext& game, ActionContext& action)
        : action_(action), group_(game.GetGroup(GameMatcher::AllOf(GameMatcher::Uid(), GameMatcher::CanBeInteracted(),
                                                                   GameMatcher::Destroyed()))) {}
    void Cleanup() override {
        for (GameEntity* entity : group_) action_.CreateEntity().AddRemoveInteractingFromItem(entity->uid().Value);
    }

private:
    ActionContext& action_;
    Group<GameEntity> group_;
};

} // namespace

REGISTER_GAME_SYSTEM(DestroyAfterSystem)
REGISTER_GAME_SYSTEM(DestroyObjectSystem)
REGISTER_GAME_SYSTEM(DestroyChildesSystem)
REGISTER_GAME_SYSTEM(DestroyGameEntityWithOwnerSystem)
REGISTER_GAME_SYSTEM(DestroyInteractingObjectSystem)
