#pragma once

#include "engine/ecs/reactive_system.h"
#include "model/attribute.h"

/// Acts once in a game, in the first frame in which the player's attributes exist.
class APlayerAppearsSystem : public AReactiveSystemWithPool<AttributeEntity> {
protected:
    using AReactiveSystemWithPool::AReactiveSystemWithPool;
    virtual void SetUp(AttributeEntity& player) = 0;

    Trigger GetTrigger() const final { return AttributeMatcher::Player().Added(); }
    void Execute(std::span<AttributeEntity* const> entities) final { SetUp(*entities.front()); }
};
