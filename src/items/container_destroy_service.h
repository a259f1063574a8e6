#pragma once

#include "engine/container/service.h"

class ContainerContext;
class ContainerItemContext;
class GameEntity;

class IContainerDestroyService {
public:
    virtual ~IContainerDestroyService() = default;
    /// With all that is in it.
    virtual void DestroyContainer(GameEntity& container) = 0;
};

class ContainerDestroyService final : public Implements<IContainerDestroyService> {
public:
    void DestroyContainer(GameEntity& container) override;

private:
    ContainerContext& container_ = Need();
    ContainerItemContext& containerItem_ = Need();
};
