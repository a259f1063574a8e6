#include "train/locomotive_transition.h"

#include "engine/container/named_services.h"
#include "engine/scene/transform.h"
#include "model/game.h"
#include "model/signals/prompts.h"
#include "places/location_service.h"
#include "train/travel_service.h"

void DefaultLocomotiveTransitionStrategy::Update(GameEntity&, GameEntity& throttle) {
    if (!location_.IsLocationLoaded() || locomotive_.IsInLocationBorder() || !throttle.isUsed()) return;
    locomotive_.StopMove();
    travel_.ShowMap();
}

void DefaultLocomotiveThrottleUsableHandler::PreHandleUseBegin(GameEntity& entity, GameEntity* owner) {
    if (!CanBeUsed(entity, owner)) bus_.Fire(SignalInfoMessage{"Go back to train in order to travel"});
}

void DefaultLocomotiveThrottleUsableHandler::HandleUseBegin(GameEntity&, GameEntity* owner) {
    if (owner) owner->isLocked(true);
}

void DefaultLocomotiveThrottleUsableHandler::HandleUseComplete(GameEntity&, GameEntity* owner) {
    if (owner) owner->isLocked(false);
}

REGISTER_SERVICE(DefaultLocomotiveThrottleUsableHandler)
REGISTER_SERVICE(DefaultLocomotiveTransitionStrategy)
REGISTER_SERVICE(LocomotiveCustomThrottleUsableHandlerHolder)
REGISTER_SERVICE(LocomotiveThrottleSimpleUsableHandler)
REGISTER_SERVICE(LocomotiveTransitionService)
