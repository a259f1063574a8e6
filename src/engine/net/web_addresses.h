// The addresses of the game's pages and of the public services that it uses, from data/web_addresses.json.
#pragma once

#include "engine/data/fields.h"

struct WebAddresses {
    std::string ipEcho; // answers every request that reaches it
    std::string geoIp;  // answers GET /json.gp with the location that the request comes from
    std::string EULA, PRIVACY_POLICY;
    std::string GOOGLE_PLAY; // the game's own page in the store
    FIELDS(WebAddresses, (ipEcho, Required()), (geoIp, Required()), (EULA, Required()), (PRIVACY_POLICY, Required()),
           (GOOGLE_PLAY, Required()))
};
