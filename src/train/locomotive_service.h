// The player's train.
#pragma once

#include "engine/container/service.h"
#include "train/use_handler.h"
#include "world/locomotive.h"

class GameEntity;

/// What happens when the train leaves a location.
struct ILocomotiveTransitionStrategy : Interface {
    /// Called in every frame.
    virtual void Update(GameEntity& locomotive, GameEntity& throttle) = 0;
};

// Is a strategy itself, so a caller updates this one and need not know which strategy is chosen.
struct ILocomotiveTransitionService : ILocomotiveTransitionStrategy {
    // The strategy is kept by address, so it must live until `Reset` or the next call.
    virtual void SetStrategy(ILocomotiveTransitionStrategy& strategy) = 0;
    /// Goes back to the normal strategy.
    virtual void Reset() = 0;
};

// Adds nothing to its base. The separate type lets the container provide the handler of this lever
// apart from others.
class ILocomotiveThrottleUsableHandler : public IUseHandler {};

class GameContext;
class ILocationViewHolder;
class ITrainViewHolder;

class LocomotiveService final : public Implements<ILocomotiveService> {
public:
    LocomotiveService(GameContext& game, ITrainViewHolder& trainView) : game_(game), trainView_(trainView) {}

    GameEntity* LocomotiveEntity() override;
    GameEntity* LocomotiveThrottleHandle() override;
    int GetLocomotiveSize() override;
    bool IsInLocationBorder() override;
    bool IsPlayerStayOverLocomotive() override;
    void StopMove() override;
    void UpdateTrainViewFromHolder() override;

private:
    GameContext& game_;
    // The holder is kept and not its view, as the view can be null or change.
    ITrainViewHolder& trainView_;
};
