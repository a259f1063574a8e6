/*
 * Changes how the train behaves during the tutorial. At the start, the related object installs a
 * special lever handler and a transition strategy, both of which it owns; at the end it takes the
 * handler away again. The handler reacts to the lever, while the strategy watches the throttle,
 * the player and the border of the location to decide when the trip is over.
 */
#include "missions/tutorial/tutorial_train.h"

#include "engine/audio/sound_player.h"
#include "engine/container/named_services.h"
#include "engine/scene/transform.h"
#include "missions/tutorial/tutorial_view.h"
#include "model/action.h"
#include "model/game.h"
#include "model/screen/progress_windows.h"
#include "places/location_service.h"
#include "train/locomotive_transition.h"
#include "train/travel_service.h"
#include "world/game_extensions.h"
#include "world/tutorial_info.h"

namespace {

/// The first trip. The lever and the border of the location work differently until the tutorial is over.
struct LocomotiveTutorialRelatedObject final : Implements<ITutorialRelatedObject> {
    void HandleStartTutorial() override {
        handler_ = makeHandler_();
        custom_.Value(handler_.get());
        auto strategy = makeStrategy_();
        transition_.SetStrategy(*strategy);
        // The former strategy is destroyed only here, when the transition already refers to the
        // new one.
        strategy_ = std::move(strategy);
    }
    void HandleCompleteTutorial() override {
        // Nothing to undo if the tutorial was not started here, or if another handler has been
        // installed since.
        if (!handler_ || custom_.Value() != handler_.get()) return;
        // HandleUseBegin made the lever unusable, so it is released before the handler is
        // withdrawn.
        if (GameEntity* lever = locomotive_.LocomotiveThrottleHandle()) handler_->Reset(*lever);
        custom_.Value(nullptr);
    }

    ILocomotiveService& locomotive_ = Need();
    ILocomotiveCustomThrottleUsableHandlerHolder& custom_ = Need();
    ILocomotiveTransitionService& transition_ = Need();
    Make<TutorialLocomotiveThrottleUsableHandler> makeHandler_ = Need();
    Make<TutorialLocomotiveTransitionStrategy> makeStrategy_ = Need();
    std::unique_ptr<TutorialLocomotiveThrottleUsableHandler> handler_;
    std::unique_ptr<TutorialLocomotiveTransitionStrategy> strategy_;
};
REGISTER_SERVICE(LocomotiveTutorialRelatedObject)

} // namespace

void TutorialLocomotiveTransitionStrategy::Update(GameEntity&, GameEntity& throttle) {
    // Stays true once the lever has been used, so that a later stop can be told from a train that
    // has not left yet.
    hasLeft_ |= throttle.isUsed();
    const GameEntity* player = game_.playerEntity();
    // Death stops the train, so a player who has left and stands in a resting train was revived.
    bool hasDied = hasLeft_ && !throttle.isUsed() && player && !Lies(*player);
    // Inside the border the trip goes on, unless the player was revived there; outside it ends at
    // once. Nothing happens until the location is loaded.
    if (!location_.IsLocationLoaded() || (locomotive_.IsInLocationBorder() && !hasDied)) return;
    travelService_.CompleteTravel(ELocationType::FishermanVillage);
}

void TutorialLocomotiveThrottleUsableHandler::HandleUseBegin(GameEntity& entity, GameEntity* owner) {
    entity.isUsable(false);
    if (owner) owner->isLocked(true);
    if (lesson_) lesson_->HideDescription();
    audio_.PlayFx("Whistle");
    // The view may be absent; the lever then works without opening the borders or spawning
    // enemies.
    if (auto view = tutorialView_.Value()) {
        view->SetStationBordersEnabled(false);
        view->SpawnMovingZombies();
    }
    constexpr Vector3 runners{-3, 2, -18}; // from the locomotive to the enemies that run beside the carriage
    // The offset turns and moves with the owner. For an unrotated, unscaled owner at (10, 0, 5),
    // the view turns to (7, 2, -13).
    if (owner && owner->hasTransform())
        action_.ReplaceLookTo(Uid::Empty(), owner->transform()->TransformPoint(runners), {});
}

void TutorialLocomotiveThrottleUsableHandler::HandleUseExecute(GameEntity& entity, GameEntity* owner) {
    if (!owner || !owner->hasTransform()) return;
    // Both speeds are multiplied: 4 for the owner and 0.5 for the lever give a motion of length 2
    // along the owner's forward direction.
    Vector3 motion = owner->transform()->Forward() * (owner->speed() * entity.speed());
    // All moving AI entities get the same motion, so they keep pace with the train. Those without
    // a Motion component are left out.
    for (GameEntity* moving : game_.GetGroup(GameMatcher::Motion().NoneOf(GameMatcher::Destroyed())))
        if (moving->isAi()) moving->ReplaceMotion(motion);
}

void TutorialLocomotiveThrottleUsableHandler::HandleUseComplete(GameEntity&, GameEntity* owner) {
    // Undoes the lock from HandleUseBegin. The lever itself stays unusable until Reset.
    if (owner) owner->isLocked(false);
}

void TutorialLocomotiveThrottleUsableHandler::Reset(GameEntity& entity) { entity.isUsable(true); }
