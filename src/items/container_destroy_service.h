#pragma once

class GameEntity;

class IContainerDestroyService {
public:
    virtual ~IContainerDestroyService() = default;
    /// With all that is in it.
    virtual void DestroyContainer(GameEntity& container) = 0;
};
