/*
 * Turns the place of an ad into JSON for events, using at most two keys.
 */
#include "services/ads/ad_request.h"

#include "engine/data/text.h"

Json AdPlace::GetEvent() const {
    auto keys = Split(Place, '.');
    // Empty parts do not count: "Hint." has one key, so the whole text "Hint." is returned.
    std::erase(keys, "");
    if (keys.size() > 2) throw std::invalid_argument(Format("[AdPlace] Event keys more 2! Event: {0}", Place));
    if (keys.size() < 2) return Place;
    return Json::Object({{std::string(keys[0]), keys[1]}});
}
