#include "places/location_view_holders.h"

#include "engine/container/named_services.h"

REGISTER_SERVICE(GameLocationViewHolder)
REGISTER_SERVICE(WaveLocationViewHolder)
