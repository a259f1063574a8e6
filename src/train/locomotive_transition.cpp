#include "train/locomotive_transition.h"

#include "engine/container/named_services.h"
#include "engine/scene/transform.h"
#include "model/game.h"
#include "model/signals/prompts.h"
#include "places/location_service.h"
#include "train/travel_service.h"
#include "world/place_now.h"

void DefaultLocomotiveTransitionStrategy::Update(GameEntity&, GameEntity& throttle) {
    if (!location_.IsLocationLoaded() || locomotive_.IsInLocationBorder() || !throttle.isUsed()) return;
    locomotive_.StopMove();
    travelService_.ShowMap();
}

bool DefaultLocomotiveThrottleUsableHandler::IsAtCab(const GameEntity& lever) const {
    constexpr Bounds Around{{0, -0.4f, -1.6f}, {2.9f, 0.7f, 2}};
    const GameEntity* player = game_.playerEntity();
    return player && player->hasPosition() && lever.hasTransform() && lever.transform() &&
           Around.Contains(lever.transform()->InverseTransformPoint(player->position()));
}

bool DefaultLocomotiveThrottleUsableHandler::CanBeUsed(GameEntity& entity, GameEntity*) {
    return locomotive_->IsPlayerStayOverLocomotive() || (!entity.isUsed() && IsAtCab(entity));
}

void LocomotiveThrottleSimpleUsableHandler::StepIn(const GameEntity& train) {
    GameEntity* player = game_.playerEntity();
    if (!player || !train.hasPlayerRespawnPoints() || train.playerRespawnPoints().empty()) return;
    const Vector3& cab = train.playerRespawnPoints().front();
    player->ReplacePosition(cab);
    PlaceNow(*player, cab);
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
