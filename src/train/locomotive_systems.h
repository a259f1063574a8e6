// Systems that move the train, and the player with it.
#pragma once

#include "engine/ecs/system.h"
#include "train/locomotive_service.h"

/// A system that runs only if there is a locomotive with a throttle lever.
class ALocomotiveSystem : public IExecuteSystem {
public:
    using Interfaces = TypeList<ISystem>;
    void Execute() final;

protected:
    explicit ALocomotiveSystem(GameContext& game = Need(), ILocomotiveService& locomotive = Need())
        : game_(game), locomotive_(locomotive) {}
    virtual void Update(GameEntity& locomotive, GameEntity& throttle) = 0;
    /// Returns how far the throttle is open, from 0 to 1.
    static float SettingOf(const GameEntity& throttle);
    /// Lets the player ride along while the train is moving.
    void CarryPlayer(const GameEntity& locomotive, bool isMoving);

    GameContext& game_;
    ILocomotiveService& locomotive_;
};
