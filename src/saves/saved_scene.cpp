// The scene in which a match begins: the one that was saved, or the first.
#include "engine/container/named_services.h"
#include "engine/data/text.h"
#include "model/systems/match_mode_service.h"
#include "places/location_service.h"
#include "places/location_settings.h"
#include "saves/save_records.h"
#include "world/state_dao.h"
#include "world/tutorial_service.h"

namespace {

/// Also reads the saved game that the match will go on with.
class LocationSceneNameProvider final : public Implements<ILocationSceneNameProvider> {
public:
    std::string SceneName() override {
        state_.Value(nullptr);
        if (matchMode_.CurrentMode() == EMatchMode::Waves) return SceneOf(ELocationType::WaveModeLocation);
        if (tutorial_ && !tutorial_->IsTutorialCompleted()) return SceneOf(ELocationType::StartingZone);
        auto state = saved_.Exists() ? saved_.Load() : nullptr;
        if (!state) return scenes_.StartLocation();
        state_.Value(state);
        const TravelerState& trip = state->Traveler;
        bool arrives = trip.TravelTo && !trip.Timestamp; // the game ended between two places
        auto location =
            arrives ? *trip.TravelTo : state->Environment.LocationType.value_or(ELocationType::StartingZone);
        return SceneOf(location == ELocationType::StartingZone ? ELocationType::FishermanVillage
                                                               : location); // nobody is taught twice
    }

private:
    std::string SceneOf(ELocationType location) const {
        const std::string* name = scenes_.GetSceneName(location);
        if (!name) throw std::runtime_error(Format("[LocationSceneNameProvider] {0} has no scene", location));
        return *name;
    }

    IMatchModeService& matchMode_ = Need();
    ITutorialService* tutorial_ = Need(); // none while nobody has built it
    ILocationSceneBase& scenes_ = Need();
    IGeneralStateDao& saved_ = Need();
    IGeneralStateHolder& state_ = Need();
};

} // namespace

REGISTER_SERVICE(LocationSceneNameProvider)
