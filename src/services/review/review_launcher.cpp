/*
 * Waits for a turn in the news queue, then 3 seconds, then prepares and launches the review. The
 * turn is held until the request is answered, so it also ends when no review can be shown. Timers
 * and streams live in asking_, and TearDown stops them together with the turn.
 */
#include "engine/time/timers.h"
#include "model/game_ecs_systems.h"
#include "model/screen/news.h"
#include "model/systems/location_initialize_system.h"
#include "model/systems/match_mode_service.h"
#include "services/review/app_review.h"
#include "world/location_parts.h"
#include "world/tutorial_service.h"

namespace {

/// Asks for a review a few seconds after the player has arrived at a location, except at home.
struct ReviewLauncherSystem final : ILocationInitializeSystem, ITearDownSystem {
    void Initialize() override {
        // Drops what is still pending from an earlier call, so that two requests cannot run side
        // by side.
        TearDown();
        auto location = location_.Value();
        // A missing location counts as not home, so the review can still be queued.
        bool isHome = location && location->LocationType() == ELocationType::Home;
        if (matchMode_.CurrentMode() != EMatchMode::Regular || !tutorialService_.IsTutorialCompleted() || isHome ||
            !review_.NeedAppReview())
            return;
        turn_ = news_.Queue(ENews::Review, [this] {
            asking_ += timers_.After(3, [this] {
                asking_ += review_.RequestReview().Subscribe([this](ERequestReviewStatus status) {
                    if (status == ERequestReviewStatus::Success)
                        asking_ += review_.LaunchReview().Subscribe([](ELaunchReviewStatus) {});
                    turn_.End();
                });
            });
        });
    }
    void TearDown() override {
        // Cleared before the turn ends, so no pending step runs after the turn is given up.
        asking_.Clear();
        turn_.End();
    }

    IAppReviewService& review_ = Need();
    IMatchModeService& matchMode_ = Need();
    ITutorialService& tutorialService_ = Need();
    ILocationViewHolder& location_ = Need();
    INews& news_ = Need();
    Timers& timers_ = Need();
    Subscription turn_;
    Subscriptions asking_;
};
REGISTER_GAME_SYSTEM(ReviewLauncherSystem)

} // namespace
