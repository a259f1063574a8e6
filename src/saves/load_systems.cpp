// Loads the save before anything else is set up.

#include "engine/files/player_prefs.h"
#include "engine/time/gradual.h"
#include "model/environment.h"
#include "model/game.h"
#include "model/game_ecs_systems.h"
#include "model/signal.h"
#include "model/systems/location_initialize_system.h"
#include "saves/save_news.h"
#include "saves/state_access.h"
#include "services/purchases/purchase_ledger.h"
#include "world/state_dao.h"

namespace {

// Hands the general state from the holder to the purchases and then to the state access. A missing
// state means a new game.
struct GeneralLoadSystem final : IInitializeSystem {
    void Initialize() override {
        auto state = holder_.Value();
        // Begins even without a state, then with an empty list, and before `ReadState` runs.
        purchases_.Begin(state ? state->Purchases : std::vector<std::string>());
        if (state) access_.ReadState(*state);
        else TellOfNewGame();
        // The state is needed only once, so the holder lets go of it. The local `state` keeps it
        // until the end of this method.
        holder_.Value(nullptr);
    }

    /// Sends the signal only once for an installation. The tutorial is not saved, so it starts as a new game each time.
    void TellOfNewGame() {
        constexpr const char* Told = "NewGameTold";
        if (prefs_.HasKey(Told)) return;
        // The mark is stored before the signal is created, so a later start finds the key and
        // returns early.
        prefs_.SetValue(Told, true);
        prefs_.Save();
        signal_.CreateEntity().isSignalNewGame(true);
    }

    IGeneralStateHolder& holder_ = Need();
    IGeneralStateAccess& access_ = Need();
    PurchaseLedger& purchases_ = Need();
    SignalContext& signal_ = Need();
    IPlayerPrefsManager& prefs_ = Need();
};
REGISTER_GAME_SYSTEM(GeneralLoadSystem)

struct LocationLoadSystem final : ILocationInitializeSystem, IGradual {
    // Runs the same steps as `Gradually`, but to the end in one call.
    void Initialize() override { Gradually().Finish(); }
    Gradual Gradually() override {
        EnvironmentEntity* environment = environment_.environmentEntity();
        if (!environment || !environment->hasLocationType()) co_return;
        // Stays in the coroutine across its rests, so the reference given to `ReadGradually`
        // remains valid until the last step.
        std::shared_ptr<const LocationState> state;
        try {
            if (auto dao = holder_.Value()) state = dao->Load();
        } catch (const SaveError&) { // already logged; the location starts as new
            news_.Add("The save of this place cannot be read right now, so the place will not be saved.");
        }
        co_await Gradual::Rest();
        // Is set before the entities are read, and set to false if there is no save or it could
        // not be read.
        game_.isGameLoaded(state != nullptr);
        if (!state) co_return;
        // Passes each pause of the inner reading on to the caller, so a large save is spread over
        // several steps.
        for (Gradual read = access_.ReadGradually(*state); read.Step();) co_await Gradual::Rest();
    }

    EnvironmentContext& environment_ = Need();
    GameContext& game_ = Need();
    ILocationStateDaoHolder& holder_ = Need();
    ILocationStateAccess& access_ = Need();
    SaveNews& news_ = Need();
};
REGISTER_GAME_SYSTEM(LocationLoadSystem)

} // namespace
