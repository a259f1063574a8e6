/*
 * Calls the player's position listeners directly with the given position, without setting the
 * entity's own position component.
 */
#include "world/place_now.h"

#include "engine/ecs/events.h"
#include "model/events/game.h"
#include "model/game.h"

void PlaceNow(GameEntity& player, const Vector3& position) {
    EachListener<IGamePositionListener>(player, GameComponentsLookup::GamePositionListener,
                                        [&](auto& listener) { listener.OnPosition(player, position); });
}
