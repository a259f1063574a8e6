#include "player/perks/perk_service.h"

#include "engine/container/named_services.h"
#include "engine/log/log.h"
#include "foundation/localization/localizer.h"
#include "model/attribute.h"
#include "model/game_ecs_systems.h"
#include "model/perk.h"
#include "player/perks/perk_handlers.h"
#include "world/economy/transaction_service.h"

