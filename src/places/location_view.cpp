/*
 * Registers the two location views and sorts the furniture of a game location into houses and the
 * rest.
 */
#include "places/location_view.h"

#include "building/furniture_view.h"
#include "crafting/station_view.h"
#include "items/loot_views.h"
#include "places/blockages.h"
#include "places/doors.h"
#include "places/location_objects.h"
#include "places/mission_trigger.h"
#include "places/notes.h"
#include "world/dolly_path.h"

REGISTER_COMPONENT(LocationView)
REGISTER_COMPONENT(WaveLocationView)

void LocationView::OnCreated() {
    for (auto& place : housePlaces) {
        auto inside = place->GetObject().GetAllInChildren<FurnitureDropContainerView>(true);
        houses_.push_back({place, {inside.begin(), inside.end()}});
    }
    // By default the list holds all furniture below the location, so pieces inside a house would
    // otherwise appear both here and in houses_.
    std::erase_if(containersOutsideHouses,
                  [](auto& container) { return container->GetObject().template GetInParent<HousePlace>(); });
}
