/*
 * Builds a sentence about what the player lacks for an action and where to get it. Describe works
 * out the shortfall of an item, WaysTo covers it from the chests and the inbox, and WayTo names
 * one source for the rest. The whole item list is passed down because CanBeMadeNow must not spend
 * items that the action itself needs. Nothing is kept between calls.
 */
#include "ui/items/missing_things.h"

#include "engine/container/named_services.h"
#include "engine/data/text.h"
#include "items/container_service.h"
#include "items/object_localizer.h"
#include "items/object_settings.h"
#include "model/container.h"
#include "model/records/blueprint_receipts.h"
#include "model/records/object_type.h"
#include "model/travel.h"
#include "places/location_settings.h"
#include "ui/items/item_info.h"
#include "world/location_parts.h"

REGISTER_SERVICE(MissingThings)

std::string MissingThings::Describe(const std::vector<ItemVo>& items, int times) const {
    std::vector<std::string> missing;
    for (const ItemVo& item : items) {
        // For 2 planks, 3 times, with 1 in hand, this gives 5. Zero or less means there is enough.
        int more = item.Count * times - containers_.GetCurrentPlayerCountByType(item.Type);
        if (more <= 0) continue;
        std::string way = WaysTo({item.Type, more}, items, times);
        missing.push_back(Format("{0}\u00a0×\u00a0{1}{2}", texts_.GetLocalization(item.Type).title, more,
                                 way.empty() ? "" : " (" + way + ")"));
    }
    return missing.empty() ? "" : "Missing: " + Join(missing, ", ");
}

std::string MissingThings::WaysToFuel() const {
    auto station = makers_.GetStationToProduce(EObjectType::Gasoline);
    std::string ways = "Old cars have some";
    if (station) ways += Format(", and the {0} makes it from wood", ToLower(texts_.GetLocalization(*station).title));
    return ways + ".";
}

// Lacking 5, with 2 in chests and 1 in the inbox, the result starts with "2 in your chest, 1 in
// your inbox" and WayTo is asked for the last 2. A place that covers the rest is named without a
// number.
std::string MissingThings::WaysTo(const ItemVo& missing, const std::vector<ItemVo>& items, int times) const {
    std::vector<std::string> ways;
    int left = missing.Count;
    for (auto [kind, place] :
         {std::pair(&ContainerMatcher::Chest, "in your chest"), {&ContainerMatcher::Inbox, "in your inbox"}}) {
        int kept = 0;
        for (const ContainerEntity* own : container_.GetGroup(kind().NoneOf(ContainerMatcher::Destroyed())))
            kept += containers_.GetCurrentItemCountInContainerByType(missing.Type, own->uid());
        if (kept == 0 || left <= 0) continue;
        ways.push_back(kept < left ? Format("{0} {1}", kept, place) : place);
        left -= kept;
    }
    if (left > 0)
        if (std::string way = WayTo({missing.Type, left}, items, times); !way.empty()) ways.push_back(way);
    return Join(ways, ", ");
}

std::string MissingThings::WayTo(const ItemVo& missing, const std::vector<ItemVo>& items, int times) const {
    EObjectType type = missing.Type;
    // The first match wins. Crafting is tested twice: here with the parts at hand, and again after
    // "found here" as a general possibility.
    if (CanBeMadeNow(missing, items, times)) return "made by hand";
    if (IsFoundHere(type)) return "found here";
    if (makers_.IsMadeByHand(type)) return "made by hand";
    auto& places = objects_.GetObject(type).locations;
    if (!places.empty()) return "found at " + locations_.GetTitle(places.front());
    auto station = makers_.GetStationToProduce(type);
    return station ? "made at " + texts_.GetLocalization(*station).title : "";
}

bool MissingThings::CanBeMadeNow(const ItemVo& missing, const std::vector<ItemVo>& items, int times) const {
    auto isSpare = [&](const ItemVo& part, int rounds) {
        int kept = 0;
        for (const ItemVo& item : items) kept += item.Type == part.Type ? item.Count * times : 0;
        // With 10 planks and 4 needed 2 times over, 2 are spare.
        return containers_.GetCurrentPlayerCountByType(part.Type) - kept >= part.Count * rounds;
    };
    return std::ranges::any_of(recipes_.Receipts(), [&](const BlueprintReceipt& recipe) {
        if (recipe.outcome.Type != missing.Type || recipe.outcome.Count <= 0) return false;
        // Rounds up: 5 missing items at 2 a round take (5 + 2 - 1) / 2 = 3 rounds. The check above
        // keeps the divisor from being 0.
        int rounds = (missing.Count + recipe.outcome.Count - 1) / recipe.outcome.Count;
        return std::ranges::all_of(recipe.income, [&](const ItemVo& part) { return isSpare(part, rounds); });
    });
}

/// Whether the item can be found or harvested in the current location.
bool MissingThings::IsFoundHere(EObjectType type) const {
    auto here = location_.Value();
    const TravelEntity* traveler = travel_.travelerEntity();
    if (!here || (traveler && traveler->isTraveling())) return false;
    if (std::ranges::count(objects_.GetObject(type).locations, here->LocationType())) return true;
    const LocationSettings* place = locations_.TryGetSettings(here->LocationType());
    // Besides the item's own list of places, the resources of the location count if one of them
    // yields the item. A location without settings yields nothing.
    return place && std::ranges::any_of(place->locationResources, [type](const LocationResourceVo& resource) {
               return std::ranges::count(resource.outcomeItems, type, &ItemVo::Type) > 0;
           });
}
