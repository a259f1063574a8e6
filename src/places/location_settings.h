#pragma once

#include "engine/canvas/graphics.h"
#include "engine/interface.h"
#include "model/records/items.h"
#include "model/records/spawn_point_vo.h"
#include "model/tables/rows.h"

struct ILocationSceneBase : Interface {
    /// The scene of a game without a save.
    virtual const std::string& StartLocation() const = 0;
    /// Null if the location has no scene.
    virtual const std::string* GetSceneName(ELocationType locationType) const = 0;
};

/// Something in a location that can be harvested.
struct LocationResourceVo {
    EObjectType objectType{};
    int minDurability = 0, maxDurability = 0; // harvests until it is used up
    float respawnTime = 0;                    // seconds
    std::vector<ItemVo> outcomeItems;         // for each harvest
    FIELDS(LocationResourceVo, (objectType, Key()), minDurability, maxDurability, respawnTime, outcomeItems)
};

struct LocationSettings {
    std::string title;
    ELocationType locationType{};
    int freeLootCount = 0;
    int temperature = 0;
    int difficulty = 0;
    std::vector<LocationResourceVo> locationResources;
    FIELDS(LocationSettings, title, (locationType, Defines()), freeLootCount, temperature, difficulty,
           locationResources)
};

struct ILocationSettingsBase : Interface {
    /// Throws if the location has no row, like all functions below except `TryGetSettings`.
    virtual const std::string& GetTitle(ELocationType locationType) const = 0;
    virtual const LocationSettings* TryGetSettings(ELocationType locationType) const = 0;
    virtual const LocationSettings& GetSettings(ELocationType locationType) const = 0;
    virtual const LocationResourceVo& GetResourceSettings(ELocationType locationType,
                                                          EObjectType extractionType) const = 0;
};

struct LocationSpawnEnemyVo {
    ELocationType locationType{};
    int startEnemyCount = 0, maxSpawnedEnemy = 0, enemyCount = 0;
    float minSpawnDelay = 0, maxSpawnDelay = 0; // seconds
    FIELDS(LocationSpawnEnemyVo, (locationType, Key()), startEnemyCount, maxSpawnedEnemy, enemyCount, minSpawnDelay,
           maxSpawnDelay)
};

struct ILocationSpawnEnemyBase : Interface {
    /// Logs an error and returns null if there is none.
    virtual const LocationSpawnEnemyVo* Get(ELocationType locationType) const = 0;
};

struct ILocationIconsBase : Interface {
    /// Logs an error and returns null if there is none.
    virtual std::shared_ptr<const Sprite> GetSprite(ELocationType locationType) const = 0;
};

namespace Db {

/// A stretch of land beside the track. Not used by any rule yet.
struct LocationVo {
    std::string Name, Description;
    ::Rect rect;
    std::vector<SpawnPointVo> SpawnPoints;
    float NoiseCoeff = 0;

    /// Returns `rect`, rounded to whole metres.
    ::Rect Rect() const;
    FIELDS(LocationVo, (Name, Key()), Description, rect, SpawnPoints, NoiseCoeff)
};

} // namespace Db

struct ILocationBase : Interface {
    /// The names of the locations.
    virtual const std::vector<std::string>& LocationsSpawnQueue() const = 0;
    virtual const std::vector<Db::LocationVo>& Locations() const = 0;
    /// Throws if the name is unknown.
    virtual const Db::LocationVo& GetLocationByName(std::string_view name) const = 0;
    virtual const Db::LocationVo& GetTutorialLocation() const = 0;
};
