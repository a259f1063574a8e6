#pragma once

#include "engine/navigation/navigation.h"

class GameEntity;

class INavMeshService {
public:
    virtual ~INavMeshService() = default;
    /// Bakes an area of its own around itself. Null when all areas are taken.
    virtual GameEntity* CreateNavMeshBaker() = 0;
    /// The nearest place where one can walk; −1 means all areas.
    virtual bool SamplePosition(const Vector3& point, NavMeshHit& hit, float maxDistance, int areaMask) = 0;
};
