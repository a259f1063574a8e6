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
    GeneralLoadSystem(IGeneralStateHolder& holder, IGeneralStateAccess& access, SignalContext& signal)
        : holder_(holder), access_(access), signal_(signal) {}

    void Initialize() override {
        if (auto state = holder_.Value()) access_.ReadState(*state);
        else signal_.CreateEntity().isSignalNewGame(true);
        holder_.Value(nullptr);
    }

private:
    IGeneralStateHolder& holder_;
    IGeneralStateAccess& access_;
    SignalContext& signal_;
};

class LocationLoadSystem final : public ALocationInitializeSystem {
public:
    LocationLoadSystem(EnvironmentContext& environment, GameContext& game, ILocationStateDaoHolder& holder,
                       ILocationStateAccess& access)
        : ALocationInitializeSystem(environment), game_(game), holder_(holder), access_(access) {}

protected:
    void InitializeLocation() override {
        auto dao = holder_.Value();
        auto state = dao && dao->Exists() ? dao->Load() : nullptr;
        game_.isGameLoaded(state != nullptr);
        if (state) access_.ReadState(*state);
    }

private:
    GameContext& game_;
    ILocationStateDaoHolder& holder_;
    ILocationStateAccess& access_;
};

} // namespace

REGISTER_GAME_SYSTEM(GeneralLoadSystem)
REGISTER_GAME_SYSTEM(LocationLoadSystem)
