/*
 * Registers the components that mark places in a location, such as spawn points, loot places and
 * houses.
 */
#include "world/views/places.h"

#include "world/views/drop_container_views.h"

REGISTER_COMPONENT(PlayerRespawnPlace)
REGISTER_COMPONENT(EnemySpawnPointPlace)
REGISTER_COMPONENT(AnyEnemySpawnPointPlace)
REGISTER_COMPONENT(WayPointView)
REGISTER_COMPONENT(SpawnPointView)
REGISTER_COMPONENT(LocationResourcePlace)
REGISTER_COMPONENT(LootPlace)
REGISTER_COMPONENT(HousePlace)
