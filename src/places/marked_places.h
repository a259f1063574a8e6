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
/// Where a character appears for a mission. Nobody else appears there.
class ComerPlace final : public Component {
public:
    EEnemyType EnemyType{};
    Uid Comer; // the last character that appeared here
    DERIVED_FIELDS(ComerPlace, Component, (EnemyType, Named("enemyType")))
};
class AnyEnemySpawnPointPlace final : public Component {};

/// A point of a path. Enemies walk from one point to the next, in their order.
class WayPointView final : public Component {};

class SpawnPointView final : public Component {
public:
    std::vector<LootChanceVo> LootChances;
    DERIVED_FIELDS(SpawnPointView, Component, (LootChances, Named("lootChances")))
};

/// A place for something that can be harvested.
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

/// A house, and the main type of loot in it.
class HousePlace final : public Component {
public:
    EContainerID mainContainerID = EContainerID::None;
    EDropContainerType mainContainerType{};
    float houseRadius = 0; // not used by any rule
    DERIVED_FIELDS(HousePlace, Component, mainContainerID, mainContainerType, houseRadius)
};

struct HouseWithContainers {
    Ref<HousePlace> housePlace;
    std::vector<Ref<FurnitureDropContainerView>> dropContainerViews;
    FIELDS(HouseWithContainers, housePlace, dropContainerViews)
};
