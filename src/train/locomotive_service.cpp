/*
 * Answers questions about the train from the entities of the game and the train view of the
 * present location. The lever is found as an entity owned by the locomotive, and stopping the
 * train means resetting that lever. Locomotive, lever and view can each be absent, so they are
 * looked up anew in every call and never kept.
 */
#include "train/locomotive_service.h"

#include "engine/container/named_services.h"
#include "engine/scene/transform.h"
#include "model/game.h"
#include "train/dolly_entity_extensions.h"
#include "world/dolly_path.h"
#include "world/location_parts.h"

GameEntity* LocomotiveService::LocomotiveEntity() { return game_.locomotiveEntity(); }

GameEntity* LocomotiveService::LocomotiveThrottleHandle() {
    GameEntity* locomotive = LocomotiveEntity();
    if (!locomotive) return nullptr;
    for (GameEntity* owned : game_.GetEntitiesWithOwner(locomotive->uid()))
        if (owned->hasUseHandle()) return owned; // even if the lever cannot be used now
    return nullptr;
}

int LocomotiveService::GetLocomotiveSize() {
    GameEntity* locomotive = LocomotiveEntity();
    int carriages = 0;
    if (locomotive)
        for (GameEntity* owned : game_.GetEntitiesWithOwner(locomotive->uid())) carriages += owned->isCarriage();
    // Two carriages give 50. Without a locomotive the result is still 10.
    return 20 * carriages + 10;
}

bool LocomotiveService::IsInLocationBorder() {
    GameEntity* locomotive = LocomotiveEntity();
    auto view = trainView_.Value();
    if (!locomotive || !locomotive->hasTransform() || !view || !view->OutTransitionPoint()) return false;
    const Transform& out = *view->OutTransitionPoint();
    // The forward axis of the point leads out of the location: 3 m before it the product is -3 and
    // the train is inside, 3 m past it the train has left. A missing point counts as outside, too.
    return out.Forward().Dot(locomotive->transform()->Position() - out.Position()) <= 0;
}

bool LocomotiveService::IsPlayerStayOverLocomotive() {
    GameEntity* locomotive = LocomotiveEntity();
    GameEntity* player = game_.playerEntity();
    if (!locomotive || !player || !player->hasPosition() || !locomotive->hasTransform() || !locomotive->hasBounds())
        return false;
    constexpr Bounds LowerSteps{{0, 0.95f, -4.75f}, {2.3f, 0.15f, 2}}; // on both sides, below the height of a platform
    // Both boxes are in the space of the locomotive, so the test holds wherever the train stands
    // and however it is turned.
    Vector3 place = locomotive->transform()->InverseTransformPoint(player->position());
    return locomotive->bounds().Contains(place) || LowerSteps.Contains(place);
}

void LocomotiveService::StopMove() {
    GameEntity* throttle = LocomotiveThrottleHandle();
    if (!throttle) return;
    throttle->isUsed(false);
    // The speed of the lever is the throttle setting. Left above 0, it would keep the train moving
    // although nobody uses the lever.
    throttle->ReplaceSpeed(0);
}

void LocomotiveService::UpdateTrainViewFromHolder() {
    GameEntity* locomotive = LocomotiveEntity();
    auto view = trainView_.Value();
    if (!locomotive) return;
    bool hasTrack = view && view->LocomotivePath() && view->LocomotivePoint();
    // The path is set before the position, because the position is measured along it. Without a
    // track the old position stays.
    DollyEntityExtensions::ReplaceDollyPathImmediate(
        *locomotive, hasTrack ? view->LocomotivePath() : nullptr); // null hides the train, as there is no railway
    if (!hasTrack) return;
    const DollyCartPoint& point = *view->LocomotivePoint();
    DollyEntityExtensions::ReplaceDollyPositionImmediate(*locomotive, point.Position(), point.PositionUnit());
}

REGISTER_SERVICE(LocomotiveService)
