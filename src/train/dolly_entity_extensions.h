// Moves the train so that its view follows within the call, and not only when events are told.
#pragma once

#include "model/components.h"

class GameEntity;

namespace DollyEntityExtensions {

/// The event tells the listeners once more later in the frame.
void ReplaceDollyPathImmediate(GameEntity& entity, const Ref<DollyPath>& path);
void ReplaceDollyPositionImmediate(GameEntity& entity, float position, PositionUnits unit);
/// For every frame of a ride: no event follows, and no system sees a change, unless the entity had no position yet.
void SilentReplaceDollyPositionImmediate(GameEntity& entity, float position, PositionUnits unit);

} // namespace DollyEntityExtensions
