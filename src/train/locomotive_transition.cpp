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
    travelService_.ShowMap();
}

void DefaultLocomotiveThrottleUsableHandler::PreHandleUseBegin(GameEntity& entity, GameEntity* owner) {
    if (!CanBeUsed(entity, owner)) bus_.Fire(SignalInfoMessage{"Go back to train in order to travel"});
}

void DefaultLocomotiveThrottleUsableHandler::HandleUseBegin(GameEntity&, GameEntity* owner) {
    if (owner) owner->isLocked(true);
    bus_.Fire(SignalInfoMessage{"Once we are out of here, the map opens"});
}

void DefaultLocomotiveThrottleUsableHandler::HandleUseComplete(GameEntity&, GameEntity* owner) {
    if (owner) owner->isLocked(false);
    if (locomotive_->IsInLocationBorder()) bus_.Fire(SignalInfoMessage{"The train stands. The lever starts it again"});
}

REGISTER_SERVICE(DefaultLocomotiveThrottleUsableHandler)
REGISTER_SERVICE(DefaultLocomotiveTransitionStrategy)
REGISTER_SERVICE(LocomotiveCustomThrottleUsableHandlerHolder)
REGISTER_SERVICE(LocomotiveThrottleSimpleUsableHandler)
REGISTER_SERVICE(LocomotiveTransitionService)
