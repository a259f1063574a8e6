// What the player can switch on and off: the throttle of the train.
#pragma once

#include "engine/scene/ref.h"

class GameContext;
class GameEntity;

/// What using it does. `owner` is the thing that it belongs to; null if that is gone.
class IUseHandler {
public:
    virtual ~IUseHandler() = default;
    virtual bool CanBeUsed(GameEntity& entity, GameEntity* owner) = 0;
    virtual void PreHandleUseBegin(GameEntity& entity, GameEntity* owner) = 0;
    virtual void HandleUseBegin(GameEntity& entity, GameEntity* owner) = 0;
    /// In every frame while it is used.
    virtual void HandleUseExecute(GameEntity& entity, GameEntity* owner) = 0;
    virtual void HandleUseComplete(GameEntity& entity, GameEntity* owner) = 0;
    virtual void Reset(GameEntity& entity) = 0;
};

/// A view that brings entities of its own.
class IStaticEntityOwner {
public:
    virtual ~IStaticEntityOwner() = default;
    /// Appends the new ones to `entities`.
    virtual void CreateStaticEntities(GameEntity& owner, GameContext& game, std::vector<GameEntity*>& entities) = 0;
    /// Gives them what comes from the scene: their views and handlers.
    virtual void ConfigureStatic(const std::vector<GameEntity*>& entities, GameContext& game) = 0;
};
