// The player's train.
#pragma once

#include "engine/container/service.h"
#include "train/use_handler.h"

class GameEntity;

class ILocomotiveService {
public:
    virtual ~ILocomotiveService() = default;
    /// Null until there is one.
    virtual GameEntity* LocomotiveEntity() = 0;
    /// The entity of the lever that drives it; null until there is one.
    virtual GameEntity* LocomotiveThrottleHandle() = 0;
    /// Length of the train in metres of track.
    virtual int GetLocomotiveSize() = 0;
    /// The train has not left the location yet.
    virtual bool IsInLocationBorder() = 0;
    virtual bool IsPlayerStayOverLocomotive() = 0;
    virtual void StopMove() = 0;
    /// Puts it on the track of the location that is up, at once.
    virtual void UpdateTrainViewFromHolder() = 0;
};

/// What happens when the train runs out of a location.
class ILocomotiveTransitionStrategy {
public:
    virtual ~ILocomotiveTransitionStrategy() = default;
    /// In every frame.
    virtual void Update(GameEntity& locomotive, GameEntity& throttle) = 0;
};

class ILocomotiveTransitionService : public ILocomotiveTransitionStrategy {
public:
    virtual void SetStrategy(ILocomotiveTransitionStrategy& strategy) = 0;
    /// Back to the usual one.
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
