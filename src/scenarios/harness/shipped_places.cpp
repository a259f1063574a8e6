/*
 * Lists the scene names of the game's locations from its tables, in the order of the location
 * enum, with both public functions as filters over one search.
 */
#include "scenarios/harness/shipped_places.h"

#include "model/tables/tables.h"
#include "places/location_settings.h"

static std::vector<std::string> ScenesOf(const std::function<bool(ELocationType)>& counts) {
    Resources resources;
    auto scenes = Tables::Load<ILocationSceneBase>(resources);
    std::vector<std::string> found;
    // Types without a scene are dropped before the filter is asked, so DangerousPlaces looks up
    // enemies just for locations that have a scene.
    for (ELocationType type : AllOf<ELocationType>())
        if (const std::string* scene = scenes->GetSceneName(type); scene && counts(type)) found.push_back(*scene);
    return found;
}

std::vector<std::string> ShippedPlaces(const std::set<ELocationType>& leftOut) {
    return ScenesOf([&](ELocationType type) { return !leftOut.contains(type); });
}

std::vector<std::string> DangerousPlaces() {
    Resources resources;
    auto enemies = Tables::Load<ILocationSpawnEnemyBase>(resources);
    return ScenesOf([&](ELocationType type) { return enemies->Get(type)->enemyCount > 0; });
}
