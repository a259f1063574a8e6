/*
 * Stores a new path or position in the entity and then calls the listeners for it directly, so
 * that the view follows before the function returns.
 */
#include "train/dolly_entity_extensions.h"

#include "engine/ecs/events.h"
#include "model/events/game.h"
#include "model/game.h"

namespace DollyEntityExtensions {

static void TellPosition(GameEntity& entity, float position, PositionUnits unit) {
    EachListener<IDollyPositionListener>(entity, GameComponentsLookup::DollyPositionListener,
                                         [&](auto& listener) { listener.OnDollyPosition(entity, position, unit); });
}

void ReplaceDollyPathImmediate(GameEntity& entity, const Ref<DollyPath>& path) {
    entity.ReplaceDollyPath(path);
    // The component is replaced first, so a listener that reads the entity finds the path it is
    // told.
    EachListener<IDollyPathListener>(entity, GameComponentsLookup::DollyPathListener,
                                     [&](auto& listener) { listener.OnDollyPath(entity, path); });
}

void ReplaceDollyPositionImmediate(GameEntity& entity, float position, PositionUnits unit) {
    entity.ReplaceDollyPosition(position, unit);
    TellPosition(entity, position, unit);
}

void SilentReplaceDollyPositionImmediate(GameEntity& entity, float position, PositionUnits unit) {
    // Writing in place needs an existing component. The first position therefore takes the
    // ordinary way, which creates it.
    if (entity.hasDollyPosition()) Silently(entity.dollyPosition()) = {position, unit};
    else entity.ReplaceDollyPosition(position, unit);
    TellPosition(entity, position, unit);
}

} // namespace DollyEntityExtensions
