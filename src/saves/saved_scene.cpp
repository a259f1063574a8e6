// Chooses the scene in which a match begins: the saved location or the first one.
#include "engine/container/named_services.h"
#include "engine/data/resources.h"
#include "engine/files/player_prefs.h"
#include "engine/log/log.h"
#include "model/systems/match_mode_service.h"
#include "places/location_service.h"
#include "places/location_settings.h"
#include "saves/save_records.h"
#include "saves/state_daos.h"
#include "train/map_graph.h"
#include "train/travel_service.h"
#include "world/state_dao.h"
#include "world/tutorial_service.h"

namespace {

/// Also loads the saved game and the location for the match. Throws `SaveError` if one of them cannot be read: then no
/// match begins.
class LocationSceneNameProvider final : public Implements<ILocationSceneNameProvider> {
public:
    std::string SceneName() override {
        state_.Value(nullptr);
        arrives_ = false;
        if (matchMode_.CurrentMode() == EMatchMode::Waves) return SceneOf(ELocationType::WaveModeLocation);
        auto saved = saved_.Load(), state = WithoutLostTrip(saved);
        std::string scene = SceneFor(state.get());
        try {
            ReadPlace(scene);
        } catch (const SaveError&) { // also if a newer version has saved there
            bool hasSetOut =
                state && Arrives(*state) && (state->Environment.LocationType || state->Traveler.TravelFrom);
            if (!hasSetOut) throw;
            state = WithoutTrip(*state); // the game ended on the way
            scene = SceneFor(state.get());
            ReadPlace(scene);
        }
        state_.Value(state);
        arrives_ = state && Arrives(*state);
        if (state != saved) news_.Add("You did not arrive. You are back where you set out.");
        return scene;
    }
    bool TurnBack() override {
        turnsBack_ = std::exchange(arrives_, false);
        if (turnsBack_) { // kept across restarts of the game
            prefs_.SetValue(TurnsBack, true);
            prefs_.Save();
        }
        return turnsBack_;
    }

private:
    static constexpr const char* TurnsBack = "TurnsBack";

    /// Whether the game ended between two locations.
    static bool Arrives(const GeneralState& state) { return state.Traveler.TravelTo && !state.Traveler.Timestamp; }
    std::string SceneFor(const GeneralState* state) const {
        bool isTaught = !tutorial_ || tutorial_->IsTutorialCompleted();
        if (!state) return isTaught ? scenes_.StartLocation() : SceneOf(ELocationType::StartingZone);
        auto location = Arrives(*state) ? *state->Traveler.TravelTo
                                        : state->Environment.LocationType.value_or(ELocationType::StartingZone);
        if (!isTaught) {
            bool hasBegun = !state->Missions.empty() || !state->MissionsCompleted.empty();      // the story
            if (location == ELocationType::StartingZone && !hasBegun) return SceneOf(location); // still learning
            tutorial_->Complete(); // the preferences were lost
        }
        if (location != ELocationType::StartingZone) { // the tutorial is never repeated
            if (auto* scene = scenes_.GetSceneName(location)) return *scene;
            Log::Error("[LocationSceneNameProvider] {0} has no scene any more", location);
        }
        return SceneOf(ELocationType::FishermanVillage);
    }
    void ReadPlace(const std::string& scene) {
        for (ELocationType location : AllOf<ELocationType>())
            if (const std::string* name = scenes_.GetSceneName(location); name && *name == scene)
                return LocationStateDao(store_, matchMode_, location).LoadAhead(store_.IsLastTry());
    }
    /// Cancels a trip to a location that does not exist or does not start.
    std::shared_ptr<const GeneralState> WithoutLostTrip(std::shared_ptr<const GeneralState> saved) {
        if (prefs_.HasKey(TurnsBack)) {
            turnsBack_ = true;
            prefs_.DeleteKey(TurnsBack);
            prefs_.Save();
        }
        turnsBack_ &= saved && Arrives(*saved);
        if (!saved || !saved->Traveler.TravelTo || (!turnsBack_ && HasScene(*saved->Traveler.TravelTo))) return saved;
        Log::Error("[LocationSceneNameProvider] {0} does not load, so the trip there is cancelled",
                   *saved->Traveler.TravelTo);
        return WithoutTrip(*saved);
    }
    bool HasScene(ELocationType location) const {
        const std::string* name = scenes_.GetSceneName(location);
        return name && resources_.Has("scenes/" + *name);
    }
    /// Puts the player and the fuel back to the start of the trip.
    std::shared_ptr<const GeneralState> WithoutTrip(const GeneralState& saved) {
        auto state = std::make_shared<GeneralState>(saved);
        state->Traveler = {.Uid = saved.Traveler.Uid};
        auto &from = saved.Traveler.TravelFrom, &to = saved.Traveler.TravelTo;
        if (!from) return state;
        auto& here = state->Environment.LocationType;
        if (!here || here == to) here = from; // the save may already name the next location
        if (auto trip = TravelNodeService(*map_).GetTravelInfo(*from, *to))
            state->PlayerAttributes.TrainFuel = state->PlayerAttributes.TrainFuel.value_or(0) + trip->TotalFuelCost;
        return state;
    }
    std::string SceneOf(ELocationType location) const {
        const std::string* name = scenes_.GetSceneName(location);
        if (!name) throw std::runtime_error(Format("[LocationSceneNameProvider] {0} has no scene", location));
        return *name;
    }

    IMatchModeService& matchMode_ = Need();
    ITutorialService* tutorial_ = Need(); // null in compositions without a tutorial
    ILocationSceneBase& scenes_ = Need();
    StateStore& store_ = Need();
    IGeneralStateDao& saved_ = Need();
    IGeneralStateHolder& state_ = Need();
    Resources& resources_ = Need();
    Lazy<IMapGraph> map_ = Need();
    SaveNews& news_ = Need();
    IPlayerPrefsManager& prefs_ = Need();
    bool arrives_ = false;   // whether the last call let a trip arrive
    bool turnsBack_ = false; // whether the next call cancels that trip
};
REGISTER_SERVICE(LocationSceneNameProvider)

} // namespace
