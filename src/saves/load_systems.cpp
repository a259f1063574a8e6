// What was saved comes back before anything else is set up.

#include "model/environment.h"
#include "model/game.h"
#include "model/game_ecs_systems.h"
#include "model/signal.h"
#include "model/systems/location_initialize_system.h"
#include "saves/state_access.h"
#include "world/state_dao.h"

namespace {

class GeneralLoadSystem final : public IInitializeSystem {
public:
    void Initialize() override {
        if (auto state = holder_.Value()) access_.ReadState(*state);
        else signal_.CreateEntity().isSignalNewGame(true);
        holder_.Value(nullptr);
    }

private:
    IGeneralStateHolder& holder_ = Need();
    IGeneralStateAccess& access_ = Need();
    SignalContext& signal_ = Need();
};

class LocationLoadSystem final : public ALocationInitializeSystem {
protected:
    void InitializeLocation() override {
        auto dao = holder_.Value();
        auto state = dao && dao->Exists() ? dao->Load() : nullptr;
        game_.isGameLoaded(state != nullptr);
        if (state) access_.ReadState(*state);
    }

private:
    GameContext& game_ = Need();
    ILocationStateDaoHolder& holder_ = Need();
    ILocationStateAccess& access_ = Need();
};

} // namespace

REGISTER_GAME_SYSTEM(GeneralLoadSystem)
REGISTER_GAME_SYSTEM(LocationLoadSystem)
