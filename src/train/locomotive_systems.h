// What moves the train, and whom it carries.
#pragma once

#include "engine/ecs/system.h"
#include "train/locomotive_service.h"

/// Works as soon as there is a locomotive with its throttle lever.
class ALocomotiveSystem : public IExecuteSystem {
public:
    using Interfaces = TypeList<ISystem>;
    void Execute() final;

protected:
    explicit ALocomotiveSystem(GameContext& game = Need(), ILocomotiveService& locomotive = Need())
        : game_(game), locomotive_(locomotive) {}
    virtual void Update(GameEntity& locomotive, GameEntity& throttle) = 0;
    /// The player rides along while the throttle is open. Gives how far that is, 0 to 1.
    float CarryPlayer(GameEntity& locomotive, GameEntity& throttle);

    GameContext& game_;
    ILocomotiveService& locomotive_;
};
