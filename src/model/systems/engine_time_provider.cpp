/*
 * Registers the shared time source as one of the game's systems.
 */
#include "model/systems/engine_time_provider.h"

#include "model/game_ecs_systems.h"

REGISTER_GAME_SYSTEM(EngineTimeProvider)
