// The scene in which a match begins: the one that was saved, or the first.
#include "engine/container/named_services.h"
#include "engine/log/log.h"
#include "model/systems/match_mode_service.h"
#include "places/location_service.h"
#include "places/location_settings.h"
#include "saves/save_records.h"
#include "saves/state_daos.h"
#include "world/state_dao.h"
#include "world/tutorial_service.h"

namespace {

/// Also reads the saved game that the match will go on with, and the place. `SaveError` if one of them cannot be read:
/// then no match begins.
class LocationSceneNameProvider final : public Implements<ILocationSceneNameProvider> {
public:
    std::string SceneName() override {
        state_.Value(nullptr);
        if (matchMode_.CurrentMode() == EMatchMode::Waves) return SceneOf(ELocationType::WaveModeLocation);
        auto state = WithoutLostTrip(saved_.Load());
        std::string scene = SceneFor(state.get());
        try {
            ReadPlace(scene);
        } catch (const SaveOutOfReach&) {
            bool isStillThere = state && Arrives(*state) && state->Environment.LocationType;
            if (!isStillThere) throw;
            state = WithoutTrip(*state); // the game ended before he left
            scene = SceneFor(state.get());
            ReadPlace(scene);
        }
        state_.Value(state);
        return scene;
    }

private:
    /// The game ended between two places.
    static bool Arrives(const GeneralState& state) { return state.Traveler.TravelTo && !state.Traveler.Timestamp; }
    std::string SceneFor(const GeneralState* state) const {
        bool isTaught = !tutorial_ || tutorial_->IsTutorialCompleted();
        if (!state) return isTaught ? scenes_.StartLocation() : SceneOf(ELocationType::StartingZone);
        auto location = Arrives(*state) ? *state->Traveler.TravelTo
                                        : state->Environment.LocationType.value_or(ELocationType::StartingZone);
        if (!isTaught) {
            bool hasBegun = !state->Missions.empty() || !state->MissionsCompleted.empty();      // those of the story
            if (location == ELocationType::StartingZone && !hasBegun) return SceneOf(location); // he learns on
            tutorial_->Complete(); // the preferences were lost
        }
        if (location != ELocationType::StartingZone) { // nobody is taught twice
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
    /// Nobody arrives where no place is.
    std::shared_ptr<const GeneralState> WithoutLostTrip(std::shared_ptr<const GeneralState> saved) const {
        if (!saved || !saved->Traveler.TravelTo || scenes_.GetSceneName(*saved->Traveler.TravelTo)) return saved;
        Log::Error("[LocationSceneNameProvider] {0} has no scene any more; the trip there ends",
                   *saved->Traveler.TravelTo);
        return WithoutTrip(*saved);
    }
    static std::shared_ptr<const GeneralState> WithoutTrip(const GeneralState& saved) {
        auto state = std::make_shared<GeneralState>(saved);
        state->Traveler = {.Uid = saved.Traveler.Uid};
        return state;
    }
    std::string SceneOf(ELocationType location) const {
        const std::string* name = scenes_.GetSceneName(location);
        if (!name) throw std::runtime_error(Format("[LocationSceneNameProvider] {0} has no scene", location));
        return *name;
    }

    IMatchModeService& matchMode_ = Need();
    ITutorialService* tutorial_ = Need(); // none while nobody has built it
    ILocationSceneBase& scenes_ = Need();
    StateStore& store_ = Need();
    IGeneralStateDao& saved_ = Need();
    IGeneralStateHolder& state_ = Need();
};
REGISTER_SERVICE(LocationSceneNameProvider)

} // namespace
