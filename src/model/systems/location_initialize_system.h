#pragma once

#include "engine/container/service.h"
#include "engine/ecs/system.h"

class EnvironmentContext;

/// Sets up a location: runs when the game starts, and again after each later location has loaded.
struct ILocationInitializeSystem : IInitializeSystem {
    using Interfaces = TypeList<ISystem, ILocationInitializeSystem>;
};

class ALocationInitializeSystem : public ILocationInitializeSystem {
public:
    /// Does nothing as long as there is no location.
    void Initialize() final;

protected:
    explicit ALocationInitializeSystem(EnvironmentContext& environment = Need()) : environment_(environment) {}
    virtual void InitializeLocation() = 0;

private:
    EnvironmentContext& environment_;
};
