/*
 * Holds the tables that describe locations: their scenes, settings, resources, enemies, icons,
 * spawn chances, loot and noises. The rows are filled through `FIELDS`, some tables then accept
 * patches, and `Check` looks for gaps that would otherwise show up during play. The tables sit in
 * an unnamed namespace, so other code reaches them through the interfaces they are registered for
 * at the end. A lookup that finds nothing throws, logs or returns null, depending on the table,
 * and callers have to know which. `PlaceWarmth` is no table but a service that combines the
 * settings with the current environment.
 */
#include "places/location_settings.h"

#include "engine/container/named_services.h"
#include "environment/temperature_settings.h"
#include "model/environment.h"
#include "model/records/noise_vo.h"
#include "model/records/object_type.h"
#include "model/tables/patches.h"
#include "places/harvest_tools.h"
#include "places/object_spawn_settings.h"
#include "world/presentation.h"

Rect Db::LocationVo::Rect() const {
    // Each number is rounded by itself, and by default halves go to the even neighbour: 2.5
    // becomes 2 and 3.5 becomes 4. The far edge can therefore shift: x 0.4 with width 10.4 gives 0
    // and 10, though the true edge is at 10.8.
    return {std::nearbyint(rect.x), std::nearbyint(rect.y), std::nearbyint(rect.width), std::nearbyint(rect.height)};
}

namespace {

// Links a location type to the name of its scene. The type is the key, so a lookup by type expects
// one row for each.
struct LocationScene {
    ELocationType type{};
    std::string sceneName;
    FIELDS(LocationScene, (type, Key()), sceneName)
};

struct LocationSceneBase final : ILocationSceneBase {
    std::string startLocation;
    std::vector<LocationScene> locationScenes;

    const std::string& StartLocation() const override { return startLocation; }
    const std::string* GetSceneName(ELocationType locationType) const override {
        // The result points into the table, so it must not be kept longer than the table exists.
        auto* row = FindRow(locationScenes, &LocationScene::type, locationType);
        return row ? &row->sceneName : nullptr;
    }

    void Check(TableCheck& check) const {
        // `startLocation` holds the name of a scene, not of a location type, so it is looked up in
        // the scene column. Without a match, a new game would start in a scene that belongs to no
        // location.
        check.Expect(FindRow(locationScenes, &LocationScene::sceneName, startLocation), "no location has the scene {0}",
                     startLocation);
    }

    FIELDS(LocationSceneBase, startLocation, locationScenes)
};

struct LocationSettingsBase final : ILocationSettingsBase {
    std::vector<LocationSettings> values;

    const std::string& GetTitle(ELocationType locationType) const override { return GetSettings(locationType).title; }
    const LocationSettings* TryGetSettings(ELocationType locationType) const override {
        // Returns null without a log entry, for callers such as `PlaceWarmth` that can do without
        // settings. `GetSettings` builds on this and turns null into an exception.
        return FindRow(values, &LocationSettings::locationType, locationType);
    }
    const LocationSettings& GetSettings(ELocationType locationType) const override {
        return OrThrow(TryGetSettings(locationType), "[{0}] no value for {1} {2}", "LocationSettingsBase",
                       "ELocationType", locationType);
    }
    // A location may have more than one row. The search goes on until a row of that location
    // contains the resource: if the first lists only wood and the second stone, a request for
    // stone finds the second. If both list it, the first one wins.
    const LocationResourceVo& GetResourceSettings(ELocationType locationType,
                                                  EObjectType extractionType) const override {
        const LocationResourceVo* found = nullptr;
        for (const LocationSettings& location : values)
            if (location.locationType == locationType && !found)
                found = FindRow(location.locationResources, &LocationResourceVo::objectType, extractionType);
        return OrThrow(found, "[LocationSettingsBase] no value for ELocationType.{0}EObjectType.{1}", locationType,
                       extractionType);
    }

    void Check(TableCheck& check) const {
        // The tools are in another table, so this check depends on both: a new resource needs a
        // row there as well.
        auto& tools = check.Table<IToolForHarvestBase>();
        for (const LocationSettings& location : values)
            for (const LocationResourceVo& resource : location.locationResources) {
                // The lower limit must be at least 1 and not above the upper one: 2 to 2 passes,
                // while 0 to 3 and 4 to 3 fail. A resource without outcome items fails too, as
                // harvesting it would yield nothing.
                check.Expect(0 < resource.minDurability && resource.minDurability <= resource.maxDurability &&
                                 !resource.outcomeItems.empty(),
                             "{0}: {1} gives nothing", location.locationType, resource.objectType);
                check.Expect(tools.GetToolTypeByResource(resource.objectType) != EObjectType::None,
                             "no tool harvests {0}", resource.objectType);
            }
    }

    FIELDS(LocationSettingsBase, values)
};

struct PlaceWarmth final : Implements<IPlaceWarmth> {
    // Looks up the current location at each call, so the answer follows the player's trips.
    // Between two locations, when no type is set, the answer is true, and so it is for a location
    // without settings.
    bool IsWarm() const override {
        constexpr int Warm = 18; // degrees
        const EnvironmentEntity* world = environment_.environmentEntity();
        const LocationSettings* place =
            world && world->hasLocationType() ? locations_.TryGetSettings(world->locationType()) : nullptr;
        // The limit itself counts as warm: 18 gives true, 17 gives false.
        return !place || place->temperature >= Warm;
    }

    EnvironmentContext& environment_ = Need();
    ILocationSettingsBase& locations_ = Need();
};
REGISTER_MATCH_SERVICE(PlaceWarmth)

struct LocationSpawnEnemyBase final : ILocationSpawnEnemyBase {
    std::vector<LocationSpawnEnemyVo> spawnEnemies;

    // A missing row is logged but does not throw, so callers must test for null before they use
    // the counts and delays.
    const LocationSpawnEnemyVo* Get(ELocationType locationType) const override {
        return OrLog(FindRow(spawnEnemies, &LocationSpawnEnemyVo::locationType, locationType),
                     "[{0}] No spawn settings for location: {1}", "LocationSpawnEnemyBase", locationType);
    }

    FIELDS(LocationSpawnEnemyBase, spawnEnemies)
};

// The sprite is shared, so a caller can hold on to it independently of this row.
struct LocationIcon {
    ELocationType locationType{};
    std::shared_ptr<const Sprite> sprite;
    FIELDS(LocationIcon, (locationType, Key()), sprite)
};

struct LocationIconsBase final : ILocationIconsBase {
    std::vector<LocationIcon> icons;

    std::shared_ptr<const Sprite> GetSprite(ELocationType locationType) const override {
        auto* row = OrLog(FindRow(icons, &LocationIcon::locationType, locationType), "[{0}] No icon for {1}",
                          "LocationIconsBase", locationType);
        // Null can mean two things: there is no row, which has been logged, or the row has no
        // sprite, which has not.
        return row ? row->sprite : nullptr;
    }

    FIELDS(LocationIconsBase, icons)
};

/// A separate interface, as patches are not part of `ILocationBase`.
class IPatchableLocationBase : public ILocationBase, public IPatcher {};

// Land beside the track, found by name. `Patchable` ties the table to its remote parameter, and
// `Patch` defines what such a patch may change.
struct LocationBaseScriptable final
    : Patchable<LocationBaseScriptable, IPatchableLocationBase, RemoteConfigParameter::Oasises> {
    Db::LocationVo tutorialLocation;
    std::vector<Db::LocationVo> locations;
    std::vector<std::string> locationsSpawnQueue;

    const std::vector<std::string>& LocationsSpawnQueue() const override { return locationsSpawnQueue; }
    const std::vector<Db::LocationVo>& Locations() const override { return locations; }
    const Db::LocationVo& GetTutorialLocation() const override { return tutorialLocation; }
    const Db::LocationVo& GetLocationByName(std::string_view name) const override {
        // The list is searched before the tutorial location, so a listed row hides a tutorial
        // location of the same name. The text is copied because the key column holds
        // `std::string`.
        if (auto* location = FindRow(locations, &Db::LocationVo::Name, std::string(name))) return *location;
        if (tutorialLocation.Name == name) return tutorialLocation;
        throw std::invalid_argument(Format("[OasisSpawnBaseScriptable] No oasis with index {0}", name));
    }
    // Merges the rows by name. The tutorial location and the queue are left as they are, even if
    // the patch contains them.
    void Patch(const LocationBaseScriptable& patch) { PatchRows(locations, patch.locations, &Db::LocationVo::Name); }

    void Check(TableCheck&) const {
        // The result is not needed: an unknown name in the queue makes the call throw. The name of
        // the tutorial location is accepted as well.
        for (const std::string& name : locationsSpawnQueue) GetLocationByName(name);
    }

    FIELDS(LocationBaseScriptable, tutorialLocation, locations, locationsSpawnQueue)
};

struct ObjectSpawnSettingsBase final
    : Patchable<ObjectSpawnSettingsBase, IObjectSpawnSettingsBase, RemoteConfigParameter::ObjectSpawn> {
    // Optional, so a table or a patch can come without this record. `SpawnSettings` throws
    // `std::bad_optional_access` if it is still empty when asked for.
    std::optional<ObjectSpawnSettingsVo> spawnSettings;
    std::vector<LootChanceVo> lootChances;
    std::vector<EnvironmentObjectChanceVo> environmentObjectChance, interestPointObjectChance, oasisChance;

    const ObjectSpawnSettingsVo& SpawnSettings() const override { return spawnSettings.value(); }
    const std::vector<LootChanceVo>& GetLootChances() const override { return lootChances; }
    const std::vector<EnvironmentObjectChanceVo>& GetEnvironmentChances() const override {
        return environmentObjectChance;
    }
    const std::vector<EnvironmentObjectChanceVo>& GetInterestPointChances() const override {
        return interestPointObjectChance;
    }
    const std::vector<EnvironmentObjectChanceVo>& GetOasisesChances() const override { return oasisChance; }

    // Each list is merged with its own counterpart. A prefab that appears in two lists has two
    // separate rows, and a patch to one does not touch the other. A new list needs its own line
    // here, or patches to it would have no effect.
    void Patch(const ObjectSpawnSettingsBase& patch) {
        PatchRecord(spawnSettings, patch.spawnSettings);
        PatchRows(lootChances, patch.lootChances, &LootChanceVo::type);
        PatchRows(environmentObjectChance, patch.environmentObjectChance, &EnvironmentObjectChanceVo::PrefabName);
        PatchRows(interestPointObjectChance, patch.interestPointObjectChance, &EnvironmentObjectChanceVo::PrefabName);
        PatchRows(oasisChance, patch.oasisChance, &EnvironmentObjectChanceVo::PrefabName);
    }

    void Check(TableCheck& check) const {
        auto& prefabs = check.Table<IPrefabsBase>();
        // Goes through pointers, so the lists are not copied. The prefab that is found is not
        // used; the lookup by name is the whole test.
        for (auto* chances : {&environmentObjectChance, &interestPointObjectChance, &oasisChance})
            for (const EnvironmentObjectChanceVo& chance : *chances) prefabs.Get(chance.PrefabName);
    }

    FIELDS(ObjectSpawnSettingsBase, spawnSettings, lootChances, environmentObjectChance, interestPointObjectChance,
           oasisChance)
};

struct LootBase final : ILootBase {
    std::vector<LootVo> lootVos;

    // Builds a new vector at each call, in table order, so the caller may change or keep it. It is
    // empty if nothing matches.
    std::vector<LootVo> GetAllByType(EResourceType resourceType) const override {
        std::vector<LootVo> all;
        std::ranges::copy_if(lootVos, std::back_inserter(all),
                             [&](auto& loot) { return loot.resourceType == resourceType; });
        return all;
    }

    void Check(TableCheck& check) const {
        // Goes through the whole enum, so a new resource type needs at least one loot row before
        // this check passes.
        for (EResourceType type : AllOf<EResourceType>())
            check.Expect(!GetAllByType(type).empty(), "there is no loot for places of type {0}", type);
    }

    FIELDS(LootBase, lootVos)
};

struct NoiseSettingsBase final : Patchable<NoiseSettingsBase, INoiseSettingsBase, RemoteConfigParameter::Noise> {
    std::vector<NoiseVo> noises;

    // Throws instead of returning null, so callers need no test. The reference points into the
    // table.
    const NoiseVo& GetNoise(ENoiseType type) const override {
        return OrThrow(FindRow(noises, &NoiseVo::Type, type), "[NoiseSettingsBase] Can't find noise by action: {0}",
                       type);
    }
    void Patch(const NoiseSettingsBase& patch) { PatchRows(noises, patch.noises, &NoiseVo::Type); }

    void Check(TableCheck&) const {
        // Asks for each noise type once, so a missing row throws here and not when the noise is
        // first made in play.
        for (ENoiseType type : AllOf<ENoiseType>()) GetNoise(type);
    }

    FIELDS(NoiseSettingsBase, noises)
};

} // namespace

// Binds each interface to its table. Since the classes are hidden in this file, a table without a
// line here could not be reached from elsewhere.
REGISTER_TABLE(ILocationSceneBase, LocationSceneBase)
REGISTER_TABLE(ILocationSettingsBase, LocationSettingsBase)
REGISTER_TABLE(ILocationSpawnEnemyBase, LocationSpawnEnemyBase)
REGISTER_TABLE(ILocationIconsBase, LocationIconsBase, BoundBy::Installer)
REGISTER_TABLE(ILocationBase, LocationBaseScriptable)
REGISTER_TABLE(IObjectSpawnSettingsBase, ObjectSpawnSettingsBase)
REGISTER_TABLE(ILootBase, LootBase)
REGISTER_TABLE(INoiseSettingsBase, NoiseSettingsBase)
