// Moves the train and its view in the same call, without waiting for events.
#pragma once

#include "model/components.h"

class GameEntity;

namespace DollyEntityExtensions {

/// The event also calls the listeners once more, later in the frame.
void ReplaceDollyPathImmediate(GameEntity& entity, const Ref<DollyPath>& path);
void ReplaceDollyPositionImmediate(GameEntity& entity, float position, PositionUnits unit);
/// For use in every frame of a ride. It raises no event and no system sees a change, unless the entity had no position.
void SilentReplaceDollyPositionImmediate(GameEntity& entity, float position, PositionUnits unit);

} // namespace DollyEntityExtensions
