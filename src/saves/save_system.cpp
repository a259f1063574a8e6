#include "engine/ecs/system.h"
#include "engine/signals/signal_bus.h"
#include "model/action.h"
#include "model/game_ecs_systems.h"
#include "model/signals/progress.h"
#include "model/systems/match_mode_service.h"
#include "saves/saver.h"
#include "world/tutorial_service.h"

namespace {

/// To save the game, create an Action entity with `SaveGame`. One save answers all requests that are waiting.
struct SaveSystem final : IExecuteSystem, ITearDownSystem {
    void Execute() override {
        for (ActionEntity* request : requests_) {
            request->isDestroyed(true);
            isWanted_ = true;
        }
        hasBegun_ = true;
        if (!isWhole_() || !isWanted_ || saver_.InProgress() || IsLearning()) return;
        isWanted_ = false;
        saver_.Save(true, [&bus = bus_](bool saved) {
            if (saved) bus.FireIfDeclared<SignalGameStored>(); // if declared, as the match may have ended meanwhile
        });
    }

    /// Saves at the end of each match. The save is completed even after the match is gone.
    void TearDown() override {
        if (hasBegun_ && isWhole_() && matchMode_.CurrentMode() == EMatchMode::Regular && !IsLearning())
            saver_.Save(true, {});
    }

    /// The tutorial always starts as a new game, so an unfinished one is not saved.
    bool IsLearning() const { return tutorial_ && !tutorial_->IsTutorialCompleted(); }

    ActionContext& action_ = Need();
    Group<ActionEntity> requests_ =
        action_.GetGroup(ActionMatcher::AllOf(ActionMatcher::SaveGame()).NoneOf(ActionMatcher::Destroyed()));
    RewardDebts& debts_ = Need();
    AllArrived isWhole_{debts_}; // waits, as a quest must not be saved as completed without its reward
    IMatchModeService& matchMode_ = Need();
    ITutorialService* tutorial_ = Need(); // null in compositions without a tutorial
    StateSaver& saver_ = Need();
    SignalBus& bus_ = Need();
    bool hasBegun_ = false, isWanted_ = false;
};
REGISTER_GAME_SYSTEM(SaveSystem)

} // namespace
