#include "engine/ecs/system.h"
#include "engine/signals/signal_bus.h"
#include "model/action.h"
#include "model/game_ecs_systems.h"
#include "model/signals/progress.h"
#include "model/systems/match_mode_service.h"
#include "saves/saver.h"
#include "world/tutorial_service.h"

namespace {

/// Whoever wants the game to be saved makes an Action entity with `SaveGame`. All requests up to the moment of saving
/// are served by one save.
class SaveSystem final : public IExecuteSystem, public ITearDownSystem {
public:
    void Execute() override {
        for (ActionEntity* request : requests_) {
            request->isDestroyed(true);
            isWanted_ = true;
        }
        hasBegun_ = true;
        if (!isWhole_() || !isWanted_ || saver_.InProgress() || IsLearning()) return;
        isWanted_ = false;
        saver_.Save(true, [&bus = bus_](bool saved) {
            if (saved) bus.FireIfDeclared<SignalGameStored>(); // the match may have ended since
        });
    }

    /// However a match ends, nothing of it is lost. The save goes on without it.
    void TearDown() override {
        if (hasBegun_ && isWhole_() && matchMode_.CurrentMode() == EMatchMode::Regular && !IsLearning())
            saver_.Save(true, {});
    }

private:
    /// Lessons always begin as a new game: of those that were not finished nothing is kept.
    bool IsLearning() const { return tutorial_ && !tutorial_->IsTutorialCompleted(); }

    ActionContext& action_ = Need();
    Group<ActionEntity> requests_ =
        action_.GetGroup(ActionMatcher::AllOf(ActionMatcher::SaveGame()).NoneOf(ActionMatcher::Destroyed()));
    RewardDebts& debts_ = Need();
    AllArrived isWhole_{debts_}; // what is owed as a reward may stand in no save as given
    IMatchModeService& matchMode_ = Need();
    ITutorialService* tutorial_ = Need(); // none while nobody has built it
    StateSaver& saver_ = Need();
    SignalBus& bus_ = Need();
    bool hasBegun_ = false, isWanted_ = false;
};
REGISTER_GAME_SYSTEM(SaveSystem)

} // namespace
