/*
 * Gives each baker entity a navigation area of its own: the counter rises before the name is
 * formed, so the areas run from Zone1 to Zone25, and later calls log an error and return null.
 */
#include "enemies/nav_mesh_service.h"

#include "engine/container/named_services.h"
#include "engine/log/log.h"
#include "world/game_extensions.h"

GameEntity* NavMeshService::CreateNavMeshBaker() {
    constexpr int MaxZones = 25;
    if (currentNavigationZoneNumber_ == MaxZones) {
        Log::Error("[NavMeshService] Navigation bakers limit reached. Current limit value {0}.", MaxZones);
        return nullptr;
    }
    currentNavigationZoneNumber_++;
    return &GameExtensions::CreateNavMeshBaker(game_,
                                               Navigation::AreaByName(Format("Zone{0}", currentNavigationZoneNumber_)));
}

REGISTER_MATCH_SERVICE(NavMeshService)
