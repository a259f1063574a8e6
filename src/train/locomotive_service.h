// The player's train.
#pragma once

#include "engine/container/service.h"
#include "train/use_handler.h"

class GameEntity;

struct ILocomotiveService : Interface {
    /// Null until there is a train.
    virtual GameEntity* LocomotiveEntity() = 0;
    /// The entity of the lever that drives the train; null until there is one.
    virtual GameEntity* LocomotiveThrottleHandle() = 0;
    /// The length of the train in metres of track.
    virtual int GetLocomotiveSize() = 0;
    /// Whether the train is still inside the location.
    virtual bool IsInLocationBorder() = 0;
    virtual bool IsPlayerStayOverLocomotive() = 0;
    virtual void StopMove() = 0;
    /// Puts the train on the track of the loaded location, at once.
    virtual void UpdateTrainViewFromHolder() = 0;
};

/// What happens when the train leaves a location.
struct ILocomotiveTransitionStrategy : Interface {
    /// Called in every frame.
    virtual void Update(GameEntity& locomotive, GameEntity& throttle) = 0;
};

struct ILocomotiveTransitionService : ILocomotiveTransitionStrategy {
    virtual void SetStrategy(ILocomotiveTransitionStrategy& strategy) = 0;
    /// Goes back to the normal strategy.
    virtual void Reset() = 0;
};

/// The use handler of the throttle lever.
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
    ITrainViewHolder& trainView_;
};
