// Places that were marked in a location.
#pragma once

#include "model/records/container_id.h"
#include "model/records/items.h"
#include "world/linkable_view.h"

class FurnitureDropContainerView;

class PlayerRespawnPlace final : public Component {};

class EnemySpawnPointPlace final : public Component {
public:
    EEnemyType EnemyType{};
    DERIVED_FIELDS(EnemySpawnPointPlace, Component, (EnemyType, Named("enemyType")))
};
/// Where somebody comes from when his mission wants him, and nobody else ever does.
class ComerPlace final : public Component {
public:
    EEnemyType EnemyType{};
    Uid Comer; // who came last
    DERIVED_FIELDS(ComerPlace, Component, (EnemyType, Named("enemyType")))
};
class AnyEnemySpawnPointPlace final : public Component {};

/// Between these, in their order, enemies wander.
class WayPointView final : public Component {};

class SpawnPointView final : public Component {
public:
    std::vector<LootChanceVo> LootChances;
    DERIVED_FIELDS(SpawnPointView, Component, (LootChances, Named("lootChances")))
};

/// Where something grows or lies that can be harvested.
class LocationResourcePlace final : public Component {
public:
    EObjectType ObjectType{};
    DERIVED_FIELDS(LocationResourcePlace, Component, (ObjectType, Named("objectType"), Required()))
};

class LootPlace final : public Component {
public:
    EResourceType resourceType{};
    DERIVED_FIELDS(LootPlace, Component, resourceType)
};

/// What is found in a house above all.
class HousePlace final : public Component {
public:
    EContainerID mainContainerID = EContainerID::None;
    EDropContainerType mainContainerType{};
    float houseRadius = 0; // no rule reads it
    DERIVED_FIELDS(HousePlace, Component, mainContainerID, mainContainerType, houseRadius)
};

struct HouseWithContainers {
    Ref<HousePlace> housePlace;
    std::vector<Ref<FurnitureDropContainerView>> dropContainerViews;
    FIELDS(HouseWithContainers, housePlace, dropContainerViews)
};
