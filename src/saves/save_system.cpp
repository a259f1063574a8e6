#include "engine/ecs/reactive_system.h"
#include "engine/signals/signal_bus.h"
#include "model/action.h"
#include "model/game_ecs_systems.h"
#include "model/signals/progress.h"
#include "model/systems/match_mode_service.h"
#include "saves/saver.h"

namespace {

/// Whoever wants the game to be saved makes an Action entity with `SaveGame`. All requests up to the moment of saving
/// are served by one save.
class SaveSystem final : public AReactiveSystemWithPool<ActionEntity>, public ITearDownSystem {
public:
    void KeepFlag(const DueFlag&) override {}
    void Execute() override {
        AReactiveSystem::Execute();
        hasBegun_ = true;
        framesDue_ = debts_.IsAnyDue() ? framesDue_ + 1 : 0;
        if (!isWanted_ || saver_.InProgress() || !IsWhole()) return;
        isWanted_ = false;
        saver_.Save(true, [&bus = bus_](bool saved) {
            if (saved) bus.FireIfDeclared<SignalGameStored>(); // the match may have ended since
        });
    }

    /// However a match ends, nothing of it is lost. The save goes on without it.
    void TearDown() override {
        if (hasBegun_ && IsWhole() && matchMode_.CurrentMode() == EMatchMode::Regular) saver_.Save(true, {});
    }

protected:
    Trigger GetTrigger() const override { return ActionMatcher::SaveGame().Added(); }
    void Execute(std::span<ActionEntity* const> entities) override {
        for (ActionEntity* entity : entities) entity->isDestroyed(true);
        isWanted_ = true;
    }

private:
    /// What is owed as a reward may stand in no save as given; but nothing waits for it for ever.
    bool IsWhole() const {
        constexpr int LongestWait = 10;
        return framesDue_ > LongestWait || !debts_.IsAnyDue();
    }

    RewardDebts& debts_ = Need();
    IMatchModeService& matchMode_ = Need();
    StateSaver& saver_ = Need();
    SignalBus& bus_ = Need();
    bool hasBegun_ = false, isWanted_ = false;
    int framesDue_ = 0;
};
REGISTER_GAME_SYSTEM(SaveSystem)

} // namespace
