// Where the game's pages and the public services that it asks are: data/web_addresses.json.
#pragma once

#include "engine/data/fields.h"

struct WebAddresses {
    std::string ipEcho; // answers anybody who gets through
    std::string geoIp;  // answers GET /json.gp with the place that a request comes from
    std::string EULA, PRIVACY_POLICY;
    std::string GOOGLE_PLAY; // the game's own page in the store
    FIELDS(WebAddresses, (ipEcho, Required()), (geoIp, Required()), (EULA, Required()), (PRIVACY_POLICY, Required()),
           (GOOGLE_PLAY, Required()))
};
