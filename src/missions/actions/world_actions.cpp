// The train, the map and trips to other locations.
#include "engine/log/log.h"
#include "missions/steps/quest_nodes.h"
#include "model/game.h"
#include "model/tutorial.h"
#include "places/location_service.h"
#include "train/world_map_view.h"

namespace {

// The flag is written as given, so the same action locks the train and, with the default of false,
// unlocks it.
struct TrainLockedPreSa final : APreStepAction {
    bool locked = false;
    DERIVED_FIELDS(TrainLockedPreSa, APreStepAction, locked)

    void Run(QuestEntity&, GameContext& game) { game.locomotiveEntity()->isLocked(locked); }
};
REGISTER_QUEST_NODE(TrainLockedPreSa)

struct LoadLocationPostSa final : APostStepAction {
    // Run returns nothing, so the action does not report whether the trip took place.
    ELocationType locationType{};
    DERIVED_FIELDS(LoadLocationPostSa, APostStepAction, locationType)

    void Run(QuestEntity&, ILocationService& locations) { locations.LoadLocation(locationType); }
};
REGISTER_QUEST_NODE(LoadLocationPostSa)

/// Fails until the player has opened the map once.
struct MoveMapCameraToMarkerPostSa final : APostStepAction {
    InValue<ELocationType> locationType;
    DERIVED_FIELDS(MoveMapCameraToMarkerPostSa, APostStepAction, locationType)

    void Fill(TreeBuilder& tree, QuestEntity&, IWorldMapHolder& holder) {
        // Read once while the tree is filled, and copied into the task; a change to the value
        // after that has no effect on this run.
        ELocationType target = locationType.Get();
        tree.Condition(Format("MoveCameraToMarker {0}", target), [target, &holder] {
            IWorldMapView* map = holder.TryGetMap();
            if (!map) return false;
            auto markers = map->Markers();
            // Takes the first marker of that location, if there are several.
            auto found = std::find_if(markers.begin(), markers.end(),
                                      [&](auto* marker) { return marker->locationType == target; });
            // A location without a marker is logged, but the task still succeeds: the camera stays
            // where it is and the quest can go on.
            if (found != markers.end()) map->MoveCameraToMarker((*found)->Position());
            else Log::Error(Format("[MoveMapCameraToMarkerPostSa] No marker found: {0}", target));
            return true;
        });
    }
};
REGISTER_QUEST_NODE(MoveMapCameraToMarkerPostSa)

struct CompleteEntireTutorialPostSa final : APostStepAction {
    std::string TaskName() const override { return "CompleteTutorial"; }
    // The flag goes on a new entity, not on an existing one, so each run adds another entity to
    // the context.
    void Run(QuestEntity&, TutorialContext& tutorial) { tutorial.CreateEntity().isCompleteTutorial(true); }
};
REGISTER_QUEST_NODE(CompleteEntireTutorialPostSa)

} // namespace
