// Starts and ends the tutorial. Every later match repeats the end, as the stations and chests of the train wait for it.

#include "engine/ecs/reactive_system.h"
#include "engine/windows/window.h"
#include "missions/mission_graph.h"
#include "model/action.h"
#include "model/game.h"
#include "model/game_ecs_systems.h"
#include "model/mission_action.h"
#include "model/screen/progress_windows.h"
#include "model/signal.h"
#include "model/tutorial.h"
#include "player/player_settings.h"
#include "services/offers/start_offers.h"
#include "train/locomotive_service.h"
#include "world/tutorial_info.h"
#include "world/tutorial_service.h"

namespace {

using M = TutorialMatcher;

// Base of the systems that react to one kind of tutorial command. A derived class passes the
// matcher, which serves both as the trigger and as the group that Filter checks.
class ATutorialSystem : public AReactiveSystemWithPool<TutorialEntity> {
protected:
    explicit ATutorialSystem(Matcher<TutorialEntity> command) : command_(std::move(command)) {}
    Trigger GetTrigger() const override { return command_.Added(); }
    bool Filter(const TutorialEntity& entity) const override {
        // A command can lose its component or be marked destroyed between the trigger and this
        // check, for example by DisableTutorialDebugSystem.
        return commands_.Contains(entity) && !entity.isDestroyed();
    }

private:
    Matcher<TutorialEntity> command_;
    TutorialContext& context_ = Need();
    // Must stay below command_ and context_, as members are initialized in the order of their
    // declaration and this one uses both.
    Group<TutorialEntity> commands_ = context_.GetGroup(command_);
};

// With the tutorial switched off in the settings, swaps the command to start it for the command to
// complete it, so the work done at the end still takes place.
struct DisableTutorialDebugSystem final : ATutorialSystem {
    DisableTutorialDebugSystem() : ATutorialSystem(M::InitTutorial()) {}

    void Execute(std::span<TutorialEntity* const> commands) override {
        if (settings_.EnableTutorial()) return;
        // A marked command no longer passes Filter, so InitTutorialSystem ignores it if it runs
        // after this system.
        for (TutorialEntity* command : commands) command->isDestroyed(true);
        tutorial_.CreateEntity().isCompleteTutorial(true);
    }

    TutorialContext& tutorial_ = Need();
    IDebugSettingsBase& settings_ = Need();
};
REGISTER_GAME_SYSTEM(DisableTutorialDebugSystem)

struct InitTutorialSystem final : ATutorialSystem {
    InitTutorialSystem() : ATutorialSystem(M::InitTutorial()) {}

    // The commands themselves are not looked at: several that arrive together start the tutorial
    // once.
    void Execute(std::span<TutorialEntity* const>) override {
        for (ITutorialRelatedObject* object : related_) object->HandleStartTutorial();
        tutorialService_.Start();
        // The first mission is created even if Start has only logged an error, because its outcome
        // is not returned.
        missionAction_.CreateEntity().AddCreateMission(graphs_.GetTutorialFirstMission()->missionId);
    }

    std::vector<ITutorialRelatedObject*> related_ = Need();
    ITutorialService& tutorialService_ = Need();
    IMissionGraphBase& graphs_ = Need();
    MissionActionContext& missionAction_ = Need();
};
REGISTER_GAME_SYSTEM(InitTutorialSystem)

struct CompleteTutorialSystem final : ATutorialSystem, ITearDownSystem {
    CompleteTutorialSystem() : ATutorialSystem(M::CompleteTutorial()) {}
    // The callback uses this system's members, so a wait for the store must not go on after the
    // teardown.
    void TearDown() override { visiting_.End(); }

    // Has to bear being run without a tutorial before it. The related objects must do so too, as
    // LocomotiveTutorialRelatedObject does by returning when it has no handler.
    void Execute(std::span<TutorialEntity* const>) override {
        for (ITutorialRelatedObject* object : related_) object->HandleCompleteTutorial();
        if (offers_.AreDue()) OfferAfterStore();
        // Comes after the related objects have cleaned up, so callbacks registered with
        // OnCompleted run when that is done.
        tutorialService_.Complete();
        transition_.Reset();
        if (tooltip_) tooltip_->HideDescription();
        action_.CreateEntity().isInitCarriageStations(true);
        action_.CreateEntity().isInitCarriageChests(true);
    }

    /// Offers are shown neither in the middle of play nor while the player is in the store. They appear when the player
    /// leaves the store, even if that is in a later game.
    void OfferAfterStore() {
        visiting_ = bus_.Subscribe<SignalCloseWindow>(
            [this](const SignalCloseWindow& signal) {
                // Closing another window leaves the subscription in place. The first closing of
                // the store ends it, so the offers are requested once.
                if (signal.Window->Name() != "Store") return;
                signal_.CreateEntity().isSignalDisplayOffers(true);
                visiting_.End();
            },
            EWindowLayer::Local);
    }

    std::vector<ITutorialRelatedObject*> related_ = Need();
    ITutorialService& tutorialService_ = Need();
    IStartOffersService& offers_ = Need();
    SignalBus& bus_ = Need();
    Subscription visiting_;
    SignalContext& signal_ = Need();
    ILocomotiveTransitionService& transition_ = Need();
    ActionContext& action_ = Need();
    IQuestTooltipController* tooltip_ = Need();
};
REGISTER_GAME_SYSTEM(CompleteTutorialSystem)

/// Removes a command that all systems have seen.
class ADestroyTutorialCommandSystem : public ATutorialSystem {
protected:
    using ATutorialSystem::ATutorialSystem;
    // Only marks the commands. As Filter rejects marked ones, a system that reacts to the same
    // command has to run before this one, or it misses the command.
    void Execute(std::span<TutorialEntity* const> commands) final {
        for (TutorialEntity* command : commands) command->isDestroyed(true);
    }
};
// Belongs after DisableTutorialDebugSystem and InitTutorialSystem, which both react to the same
// command.
struct DestroyInitTutorialSystem final : ADestroyTutorialCommandSystem {
    DestroyInitTutorialSystem() : ADestroyTutorialCommandSystem(M::InitTutorial()) {}
};
REGISTER_GAME_SYSTEM(DestroyInitTutorialSystem)
struct DestroyCompleteTutorialSystem final : ADestroyTutorialCommandSystem {
    DestroyCompleteTutorialSystem() : ADestroyTutorialCommandSystem(M::CompleteTutorial()) {}
};
REGISTER_GAME_SYSTEM(DestroyCompleteTutorialSystem)

/// Enemies of the tutorial do not move.
struct AiSpeedTutorialSystem final : AReactiveSystemWithPool<ActionEntity> {
    // Reacts to requests to work out an enemy's speed again, and answers them with zero during the
    // tutorial.
    Trigger GetTrigger() const override { return ActionMatcher::AiRecalculateSpeed().Added(); }
    void Execute(std::span<ActionEntity* const> commands) override {
        // After the tutorial the requests stay untouched, for other systems to handle.
        if (tutorialService_.IsTutorialCompleted()) return;
        for (ActionEntity* command : commands) {
            // The request is used up even if its target is gone or is no enemy. The mark does not
            // remove its data, so Target can still be read below.
            command->isDestroyed(true);
            GameEntity* enemy = game_.GetEntityWithUid(command->aiRecalculateSpeed().Target);
            if (enemy && enemy->hasEnemyType()) enemy->ReplaceSpeed(0);
        }
    }

    GameContext& game_ = Need();
    ITutorialService& tutorialService_ = Need();
};
REGISTER_GAME_SYSTEM(AiSpeedTutorialSystem)

} // namespace
