// Random objects in a location.
#pragma once

#include "engine/data/math_fields.h"
#include "engine/interface.h"
#include "model/records/items.h"
#include "model/tables/patcher.h"
#include "model/tables/rows.h"

/// Not used by any rule yet.
struct ObjectSpawnSettingsVo {
    int LootObjects = 30, EnvironmentObjects = 15, InterestPointObjects = 2, OasisObjects = 2;
    Rect SpawnZone;
    float MinLootDelay = 0, MaxLootDelay = 0; // seconds, like all delays
    float MinEnvironmentDelay = 0, MaxEnvironmentDelay = 0;
    float MinInterestPointDelay = 0, MaxInterestPointDelay = 0;
    float MinOasisPointDelay = 0, MaxOasisPointDelay = 0;

    FIELDS(ObjectSpawnSettingsVo, LootObjects, EnvironmentObjects, InterestPointObjects, OasisObjects, SpawnZone,
           MinLootDelay, MaxLootDelay, MinEnvironmentDelay, MaxEnvironmentDelay, MinInterestPointDelay,
           MaxInterestPointDelay, MinOasisPointDelay, MaxOasisPointDelay)
};

struct EnvironmentObjectChanceVo {
    std::string PrefabName;
    float weight = 0;

    float Weight() const { return weight; }
    FIELDS(EnvironmentObjectChanceVo, (PrefabName, Key()), weight)
};

struct IObjectSpawnSettingsBase : IPatcher {
    virtual const ObjectSpawnSettingsVo& SpawnSettings() const = 0;
    /// Loot beside things that can be harvested.
    virtual const std::vector<LootChanceVo>& GetLootChances() const = 0;
    // Objects from these lists do not appear yet, and neither do places with their own objects.
    virtual const std::vector<EnvironmentObjectChanceVo>& GetEnvironmentChances() const = 0;
    virtual const std::vector<EnvironmentObjectChanceVo>& GetInterestPointChances() const = 0;
    virtual const std::vector<EnvironmentObjectChanceVo>& GetOasisesChances() const = 0;
};

/// Something that can appear at a place for loot of that type.
struct LootVo {
    EResourceType resourceType{};
    EObjectType objectType{};
    float chanceToFind = 0; // weight among the others of its type

    float Weight() const { return chanceToFind; }
    FIELDS(LootVo, (resourceType, Key()), (objectType, Key()), chanceToFind)
};

struct ILootBase : Interface {
    virtual std::vector<LootVo> GetAllByType(EResourceType resourceType) const = 0;
};
