/*
 * Decides what follows when the train has left the border of a loaded location, and what happens
 * while its throttle is used. Both strategies stop the train first; the default one then shows the
 * map, and the tutorial one completes the travel to a fixed location. The throttle handlers lock
 * the owner when use begins and unlock it when use ends. For a throttle made by LocomotiveView the
 * owner is the locomotive, whose view switches its border colliders on and off with that lock.
 */
#include "world/train/locomotive_transition.h"

#include "engine/container/named_services.h"
#include "engine/scene/transform.h"
#include "model/game.h"
#include "world/location/location_service.h"
#include "world/travel/travel_service.h"
#include "world/views/tutorial_view.h"

void DefaultLocomotiveTransitionStrategy::Update(GameEntity&, GameEntity& throttle) {
    // Outside the border the map opens only while the throttle is in use; a train that is still
    // rolling after its release does not open it.
    if (!location_.IsLocationLoaded() || locomotive_.IsInLocationBorder() || !throttle.isUsed()) return;
    locomotive_.StopMove();
    travel_.ShowMap();
}

void TutorialLocomotiveTransitionStrategy::Update(GameEntity&, GameEntity&) {
    if (!location_.IsLocationLoaded() || locomotive_.IsInLocationBorder()) return;
    locomotive_.StopMove();
    travel_.CompleteTravel(ELocationType::FishermanVillage);
}

void DefaultLocomotiveThrottleUsableHandler::HandleUseBegin(GameEntity&, GameEntity* owner) {
    if (owner) owner->isLocked(true);
}

void DefaultLocomotiveThrottleUsableHandler::HandleUseComplete(GameEntity&, GameEntity* owner) {
    if (owner) owner->isLocked(false);
}

void TutorialLocomotiveThrottleUsableHandler::HandleUseBegin(GameEntity& entity, GameEntity* owner) {
    // The throttle works once in the tutorial: HandleUseComplete leaves it unusable, and Reset is
    // what makes it usable again.
    entity.isUsable(false);
    if (owner) owner->isLocked(true);
    if (auto view = tutorialView_.Value()) {
        view->SetStationBordersEnabled(false);
        view->SpawnMovingZombies();
    }
}

void TutorialLocomotiveThrottleUsableHandler::HandleUseExecute(GameEntity& entity, GameEntity* owner) {
    if (!owner || !owner->hasTransform()) return;
    // This is the train's own velocity: with a train speed of 4 and a throttle at 0.5, each moving
    // AI gets a motion of length 2 along the train's forward direction.
    Vector3 motion = owner->transform().Value->Forward() * (owner->speed().Value * entity.speed().Value);
    for (GameEntity* moving : game_.GetGroup(GameMatcher::Motion().NoneOf(GameMatcher::Destroyed())))
        if (moving->isAi()) moving->ReplaceMotion(motion);
}

void TutorialLocomotiveThrottleUsableHandler::HandleUseComplete(GameEntity&, GameEntity* owner) {
    if (owner) owner->isLocked(false);
}

void TutorialLocomotiveThrottleUsableHandler::Reset(GameEntity& entity) { entity.isUsable(true); }

REGISTER_SERVICE(DefaultLocomotiveThrottleUsableHandler)
REGISTER_SERVICE(DefaultLocomotiveTransitionStrategy)
REGISTER_SERVICE(LocomotiveCustomThrottleUsableHandlerHolder)
REGISTER_SERVICE(LocomotiveThrottleSimpleUsableHandler)
REGISTER_SERVICE(LocomotiveTransitionService)
