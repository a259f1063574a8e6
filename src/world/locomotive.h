#pragma once

#include "engine/interface.h"

class GameEntity;

/// The player's train.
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
