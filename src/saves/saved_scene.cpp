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
struct LocationSceneNameProvider final : Implements<ILocationSceneNameProvider> {
    std::string SceneName() override {
        state_.Value(nullptr);
        next_.reset();
        if (matchMode_.CurrentMode() == EMatchMode::Waves) return SceneOf(ELocationType::WaveModeLocation);
        State saved = saved_.Load(), state = WithoutLostTrip(saved);
        if (state != saved) news_.Add("You did not arrive. You are back where you set out.");
        if (state && HasWayBack(*state)) next_ = state->Traveler.TravelTo;
        // The preferences may be lost. Then the save shows that the tutorial is over.
        if (!IsTaught() && !IsLearning(state.get())) tutorial_->Complete();
        state_.Value(state);
        return SceneFor(state.get());
    }
    bool TurnBack() override {
        if (!next_) return false;
        prefs_.SetValue(Unreachable, NameOf(*next_));
        prefs_.Save(); // the game may be closed before the next match
        return true;
    }

    using State = std::shared_ptr<const GeneralState>;

    /// The preference that holds the next location if it did not load. It stays until the saved game contains no trip.
    static constexpr const char* Unreachable = "UnreachableLocation";

    /// Whether the trip is over, so that the match begins in the next location.
    static bool Arrives(const GeneralState& state) { return state.Traveler.TravelTo && !state.Traveler.Timestamp; }
    /// The location where the trip began, if that is known. The save may already name the next one.
    static std::optional<ELocationType> StartOf(const GeneralState& state) {
        auto& here = state.Environment.LocationType;
        return here && here != state.Traveler.TravelTo ? here : state.Traveler.TravelFrom;
    }
    /// Whether the player can return if the trip cannot end.
    static bool HasWayBack(const GeneralState& state) { return Arrives(state) && StartOf(state); }

    /// Returns the saved game, or a copy without its trip if the next location does not exist, does not load or cannot
    /// be read. Also reads the save of the location where the match begins.
    State WithoutLostTrip(State saved) {
        if (!saved || !Arrives(*saved)) prefs_.DeleteKey(Unreachable);
        if (!saved || !IsLost(*saved)) {
            bool hasWayBack = saved && HasWayBack(*saved); // if so, an unreadable save is not moved away
            try {
                ReadPlace(saved.get(), store_.IsLastTry() && !hasWayBack);
                return saved;
            } catch (const SaveError& error) { // cannot be read, or is from a newer version
                bool mayPass = dynamic_cast<const SaveOutOfReach*>(&error) && !store_.IsLastTry();
                if (!hasWayBack || mayPass) throw;
            }
        }
        State state = WithoutTrip(*saved);
        ReadPlace(state.get(), store_.IsLastTry());
        return state;
    }
    bool IsLost(const GeneralState& state) const {
        if (!state.Traveler.TravelTo) return false;
        ELocationType to = *state.Traveler.TravelTo;
        bool hasFailed = Arrives(state) && prefs_.GetValue<std::string>(Unreachable, "") == NameOf(to);
        if (HasScene(to) && !hasFailed) return false;
        Log::Error("[LocationSceneNameProvider] {0} does not load, so the trip there is cancelled", to);
        return true;
    }
    void ReadPlace(const GeneralState* state, bool isLastTry) {
        std::string scene = SceneFor(state);
        for (ELocationType location : AllOf<ELocationType>())
            if (const std::string* name = scenes_.GetSceneName(location); name && *name == scene)
                return LocationStateDao(store_, matchMode_, location).LoadAhead(isLastTry);
    }
    bool HasScene(ELocationType location) const {
        const std::string* name = scenes_.GetSceneName(location);
        return name && resources_.Has("scenes/" + *name);
    }
    /// Puts the player and the fuel back to the start of the trip.
    State WithoutTrip(const GeneralState& saved) {
        auto state = std::make_shared<GeneralState>(saved);
        state->Traveler = {.Uid = saved.Traveler.Uid};
        state->Environment.LocationType = StartOf(saved);
        auto &from = saved.Traveler.TravelFrom, &to = saved.Traveler.TravelTo;
        if (auto trip = from ? TravelNodeService(*map_).GetTravelInfo(*from, *to) : std::nullopt)
            state->PlayerAttributes.TrainFuel = state->PlayerAttributes.TrainFuel.value_or(0) + trip->TotalFuelCost;
        return state;
    }

    bool IsTaught() const { return !tutorial_ || tutorial_->IsTutorialCompleted(); }
    /// Whether the match is the tutorial.
    bool IsLearning(const GeneralState* state) const {
        if (IsTaught() || !state) return !IsTaught();
        bool hasBegun = !state->Missions.empty() || !state->MissionsCompleted.empty(); // saves omit tutorial missions
        return LocationOf(*state) == ELocationType::StartingZone && !hasBegun;
    }
    static ELocationType LocationOf(const GeneralState& state) {
        return Arrives(state) ? *state.Traveler.TravelTo
                              : state.Environment.LocationType.value_or(ELocationType::StartingZone);
    }
    std::string SceneFor(const GeneralState* state) const {
        if (IsLearning(state)) return SceneOf(ELocationType::StartingZone);
        if (!state) return scenes_.StartLocation();
        ELocationType location = LocationOf(*state);
        if (location != ELocationType::StartingZone) { // the tutorial is never repeated
            if (auto* scene = scenes_.GetSceneName(location)) return *scene;
            Log::Error("[LocationSceneNameProvider] {0} has no scene any more", location);
        }
        return SceneOf(ELocationType::FishermanVillage);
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
    std::optional<ELocationType> next_; // the destination, if the train can still go back
};
REGISTER_SERVICE(LocationSceneNameProvider)

} // namespace
