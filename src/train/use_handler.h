// What the player can switch on and off, such as the throttle of the train.
#pragma once

#include "engine/interface.h"
#include "engine/scene/ref.h"

class GameContext;
class GameEntity;

/// What happens when the thing is used. `owner` is what it belongs to; null if that is gone.
struct IUseHandler : Interface {
    virtual bool CanBeUsed(GameEntity& entity, GameEntity* owner) = 0;
    virtual void PreHandleUseBegin(GameEntity& entity, GameEntity* owner) = 0;
    virtual void HandleUseBegin(GameEntity& entity, GameEntity* owner) = 0;
    /// Called in every frame while the thing is in use.
    virtual void HandleUseExecute(GameEntity& entity, GameEntity* owner) = 0;
    virtual void HandleUseComplete(GameEntity& entity, GameEntity* owner) = 0;
    virtual void Reset(GameEntity& entity) = 0;
};

/// A view that creates entities for its parts.
struct IStaticEntityOwner : Interface {
    /// Appends the new entities to `entities`.
    virtual void CreateStaticEntities(GameEntity& owner, GameContext& game, std::vector<GameEntity*>& entities) = 0;
    /// Gives the entities what comes from the scene: their views and handlers.
    virtual void ConfigureStatic(const std::vector<GameEntity*>& entities, GameContext& game) = 0;
};
