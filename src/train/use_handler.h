// What the player can switch on and off, such as the throttle of the train.
#pragma once

#include "engine/interface.h"
#include "engine/scene/ref.h"

class GameContext;
class GameEntity;

/// What happens when the player uses an object, such as a lever. `owner` is the entity that the object belongs to, or
/// null if that entity is gone.
struct IUseHandler : Interface {
    virtual bool CanBeUsed(GameEntity& entity, GameEntity* owner) = 0;
    virtual void PreHandleUseBegin(GameEntity& entity, GameEntity* owner) = 0;
    virtual void HandleUseBegin(GameEntity& entity, GameEntity* owner) = 0;
    /// Called in every frame while the object is in use.
    virtual void HandleUseExecute(GameEntity& entity, GameEntity* owner) = 0;
    virtual void HandleUseComplete(GameEntity& entity, GameEntity* owner) = 0;
    virtual void Reset(GameEntity& entity) = 0;
};

/// A view that creates entities for its parts.
struct IStaticEntityOwner : Interface {
    /// Appends the new entities to `entities`.
    virtual void CreateStaticEntities(GameEntity& owner, GameContext& game, std::vector<GameEntity*>& entities) = 0;
    /// Sets the views and handlers of the entities. These come from the scene.
    virtual void ConfigureStatic(const std::vector<GameEntity*>& entities, GameContext& game) = 0;
};
