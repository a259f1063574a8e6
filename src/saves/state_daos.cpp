#include "saves/state_daos.h"

#include "engine/container/named_services.h"

REGISTER_SERVICE(SaveNews)
REGISTER_SERVICE(StateStore)
REGISTER_SERVICE(GeneralStateDao)
REGISTER_SERVICE(GeneralStateHolder)
REGISTER_SERVICE(LocationStateDaoFactory)
REGISTER_SERVICE(LocationStateDaoHolder)
