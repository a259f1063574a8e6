/*
 * Registers the components that mark places in a location, such as spawn points, way points, loot
 * and houses.
 */
#include "places/marked_places.h"

#include "items/loot_views.h"

REGISTER_COMPONENT(PlayerRespawnPlace)
REGISTER_COMPONENT(EnemySpawnPointPlace)
REGISTER_COMPONENT(ComerPlace)
REGISTER_COMPONENT(AnyEnemySpawnPointPlace)
REGISTER_COMPONENT(WayPointView)
REGISTER_COMPONENT(SpawnPointView)
REGISTER_COMPONENT(LocationResourcePlace)
REGISTER_COMPONENT(LootPlace)
REGISTER_COMPONENT(HousePlace)
