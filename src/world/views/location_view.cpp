/*
 * Sorts the containers of a location when its view is created. Those found below a house place are
 * stored together with that house, and the list of containers outside houses loses each one that
 * has a house above it.
 */
#include "world/views/location_view.h"

#include "missions/triggers/mission_trigger.h"
#include "world/train/dolly_path.h"
#include "world/views/door_view.h"
#include "world/views/drop_container_views.h"
#include "world/views/location_objects.h"
#include "world/views/note_views.h"
#include "world/views/station_view.h"

REGISTER_COMPONENT(LocationView)
REGISTER_COMPONENT(WaveLocationView)

void LocationView::OnCreated() {
    for (auto& place : housePlaces) {
        auto inside = place->GetObject().GetAllInChildren<FurnitureDropContainerView>(true);
        houses_.push_back({place, {inside.begin(), inside.end()}});
    }
    std::erase_if(containersOutsideHouses, [](auto& container) { return container->GetObject().template GetInParent<HousePlace>(); });
}
