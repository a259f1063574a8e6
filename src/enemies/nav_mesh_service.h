#pragma once

#include "engine/container/service.h"
#include "engine/navigation/navigation.h"

class GameEntity;

struct INavMeshService : Interface {
    /// Creates an entity that bakes a navigation mesh around itself, as its own area. Null when all areas are taken.
    virtual GameEntity* CreateNavMeshBaker() = 0;
    /// Finds the nearest place to walk on. An `areaMask` of −1 means all areas.
    virtual bool SamplePosition(const Vector3& point, NavMeshHit& hit, float maxDistance, int areaMask) = 0;
};

class GameContext;

class NavMeshService final : public Implements<INavMeshService> {
public:
    NavMeshService(GameContext& game, Navigation& navigation) : game_(game), navigation_(navigation) {}
    GameEntity* CreateNavMeshBaker() override;
    bool SamplePosition(const Vector3& point, NavMeshHit& hit, float maxDistance, int areaMask) override {
        return navigation_.SamplePosition(point, hit, maxDistance, areaMask);
    }

private:
    GameContext& game_;
    Navigation& navigation_;
    int currentNavigationZoneNumber_ = 0; // zones are never reused
};
