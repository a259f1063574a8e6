/*
 * Picks the scene to load for the player's location: the wave location in wave mode, the starting
 * zone while the tutorial is unfinished, and otherwise the start location. The checks run in that
 * order, so wave mode wins even over an unfinished tutorial.
 */
#include "engine/container/named_services.h"
#include "engine/data/text.h"
#include "foundation/match_mode_service.h"
#include "missions/tutorial/tutorial_service.h"
#include "world/location/location_service.h"
#include "world/location/location_settings.h"

namespace {

class LocationSceneNameProvider final : public Implements<ILocationSceneNameProvider> {
public:
    LocationSceneNameProvider(IMatchModeService& matchMode, ITutorialService* tutorial, ILocationSceneBase& scenes)
        : matchMode_(matchMode), tutorial_(tutorial), scenes_(scenes) {}

    std::string SceneName() override {
        if (matchMode_.CurrentMode() == EMatchMode::Waves) return SceneOf(ELocationType::WaveModeLocation);
        // Without a tutorial service the tutorial counts as done, and the start location is used.
        if (tutorial_ && !tutorial_->IsTutorialCompleted()) return SceneOf(ELocationType::StartingZone);
        return scenes_.StartLocation(); // there are no saved games yet
    }

private:
    std::string SceneOf(ELocationType location) const {
        const std::string* name = scenes_.GetSceneName(location);
        // The lookup reports a missing scene with a null pointer, which must not be dereferenced
        // below.
        if (!name) throw std::runtime_error(Format("[LocationSceneNameProvider] {0} has no scene", location));
        return *name;
    }

    IMatchModeService& matchMode_;
    ITutorialService* tutorial_; // none while nobody has built it
    ILocationSceneBase& scenes_;
};

} // namespace

REGISTER_SERVICE(LocationSceneNameProvider)
