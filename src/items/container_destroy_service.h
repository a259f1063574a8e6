#pragma once

class GameEntity;

class IContainerDestroyService {
public:
    virtual ~IContainerDestroyService() = default;
    /// Destroys the container and everything in it.
    virtual void DestroyContainer(GameEntity& container) = 0;
};
