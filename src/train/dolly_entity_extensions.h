// Moves the train and its view in the same call, without waiting for events.
#pragma once

#include "model/components.h"

class GameEntity;

namespace DollyEntityExtensions {

/// Calls the listeners at once. The event calls them a second time, later in the frame.
void ReplaceDollyPathImmediate(GameEntity& entity, const Ref<DollyPath>& path);
void ReplaceDollyPositionImmediate(GameEntity& entity, float position, PositionUnits unit);
/// For a train that moves in every frame. Raises no event and triggers no system, unless the entity had no position.
void SilentReplaceDollyPositionImmediate(GameEntity& entity, float position, PositionUnits unit);

} // namespace DollyEntityExtensions
