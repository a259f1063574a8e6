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
    std::string begin;
    for (const ItemVo& item : items) {
        int more = item.Count * times - containers_.GetCurrentPlayerCountByType(item.Type);
        if (more <= 0) continue;
        const std::string& name = texts_.GetLocalization(item.Type).title;
        std::string ways = missing.empty() ? WaysTo(item.Type) : "";
        if (!ways.empty()) begin = "\n" + name + ": " + ways;
        missing.push_back(Format("{0} × {1}", name, more));
    }
    return missing.empty() ? "" : "Missing: " + Join(missing, ", ") + begin;
}

std::string MissingThings::WaysTo(EObjectType type) const {
    std::vector<std::string> ways;
    auto here = here_.Value();
    auto& places = objects_.GetObject(type).locations;
    if (here && std::ranges::count(places, here->LocationType())) ways.push_back("found here");
    else if (!places.empty()) ways.push_back("found at " + locations_.GetTitle(places.front()));
    if (makers_.IsMadeByHand(type)) ways.push_back("made by hand");
    else if (auto station = makers_.GetStationToProduce(type))
        ways.push_back("made at " + texts_.GetLocalization(*station).title);
    return Join(ways, ", ");
}
