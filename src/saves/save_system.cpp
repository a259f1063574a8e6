#include "engine/ecs/reactive_system.h"
#include "engine/signals/signal_bus.h"
#include "model/action.h"
#include "model/game_ecs_systems.h"
#include "model/signals/progress.h"
#include "saves/saver.h"

namespace {

/// Whoever wants the game to be saved makes an Action entity with `SaveGame`. All requests up to the moment of saving
/// are served by one save.
class SaveSystem final : public AReactiveSystemWithPool<ActionEntity>, public ITearDownSystem {
public:
    void Execute() override {
        AReactiveSystem::Execute();
        if (!isWanted_ || saver_.InProgress() || (debts_.IsAnyDue() && ++framesWaited_ <= LongestWait)) return;
        isWanted_ = false;
        framesWaited_ = 0;
        saver_.Save(true, [&bus = bus_](bool saved) {
            if (saved) bus.Fire(SignalGameStored());
        });
    }

    /// A save under way goes on without the match.
    void TearDown() override {
        if (std::exchange(isWanted_, false)) saver_.Save(true, {});
    }

protected:
    Trigger GetTrigger() const override { return ActionMatcher::SaveGame().Added(); }
    void Execute(std::span<ActionEntity* const> entities) override {
        for (ActionEntity* entity : entities) entity->isDestroyed(true);
        isWanted_ = true;
    }

private:
    static constexpr int LongestWait = 10;

    RewardDebts& debts_ = Need();
    StateSaver& saver_ = Need();
    SignalBus& bus_ = Need();
    bool isWanted_ = false;
    int framesWaited_ = 0;
};

} // namespace

REGISTER_GAME_SYSTEM(SaveSystem)
