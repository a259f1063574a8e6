#include "ui/items/missing_things.h"

#include "engine/container/named_services.h"
#include "engine/data/text.h"
#include "items/container_service.h"
#include "items/object_localizer.h"
#include "items/object_settings.h"
#include "model/records/object_type.h"
#include "places/location_settings.h"
#include "ui/items/item_info.h"
#include "world/location_parts.h"

REGISTER_SERVICE(MissingThings)

std::string MissingThings::Tell(const std::vector<ItemVo>& items, int times) const {
    std::vector<std::string> missing;
    for (const ItemVo& item : items) {
        int more = item.Count * times - containers_.GetCurrentPlayerCountByType(item.Type);
        if (more <= 0) continue;
        std::string way = WayTo(item.Type);
        missing.push_back(Format("{0}\u00a0×\u00a0{1}{2}", texts_.GetLocalization(item.Type).title, more,
                                 way.empty() ? "" : " (" + way + ")"));
    }
    return missing.empty() ? "" : "Missing: " + Join(missing, ", ");
}

std::string MissingThings::WayTo(EObjectType type) const {
    auto here = location_.Value();
    auto& places = objects_.GetObject(type).locations;
    if (here && std::ranges::count(places, here->LocationType())) return "found here";
    if (makers_.IsMadeByHand(type)) return "made by hand";
    if (!places.empty()) return "found at " + locations_.GetTitle(places.front());
    auto station = makers_.GetStationToProduce(type);
    return station ? "made at " + texts_.GetLocalization(*station).title : "";
}
