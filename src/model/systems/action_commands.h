// Commands that are needed in more than one place.
#pragma once

#include "model/action.h"
#include "model/game.h"

namespace ActionExtensions {

// Requests work by creating a new entity in the action context, with a single component or flag as
// the command. Nothing is carried out here, and repeated calls are not merged: two calls leave two
// entities.
inline void CreateRemoveInteracting(ActionContext& context, Uid item) {
    context.CreateEntity().AddRemoveInteractingFromItem(item);
}
inline void CreatePlayerLook(ActionContext& context, const Quaternion& rotation) {
    context.CreateEntity().AddPlayerLook(rotation);
}
inline void RecalculateStealth(ActionContext& context) { context.CreateEntity().isRecalculateStealth(true); }
inline void ResetCameraParameters(ActionContext& context) { context.CreateEntity().isResetCameraParameters(true); }
inline void RebakeAllSurfaces(ActionContext& context, const Vector3& position) {
    context.CreateEntity().AddRebakeAllSurfaces(position);
}
inline void RecalculateAiSpeed(ActionContext& context, Uid enemy) {
    context.CreateEntity().AddAiRecalculateSpeed(enemy);
}
inline void RecalculateAiRadiuses(ActionContext& context, Uid enemy) {
    context.CreateEntity().AddAiRecalculateRadiuses(enemy);
}

// Callers need not check first: without an interaction in progress, no command is created. The
// entity may belong to the game context, but the command goes to `action`.
inline void LoseFocus(ActionContext& action, const GameEntity& entity) {
    if (entity.isInteracting()) action.CreateEntity().AddRemoveInteractingFromItem(entity.uid());
}

} // namespace ActionExtensions
