/*
 * Checks when the marker of an open trigger is visible, running only the system that decides it.
 * The player is moved along one axis away from a trigger at the origin, first without a mission
 * and then with one running. Each check depends on the one before, because a marker that is shown
 * stays visible for longer.
 */
#include "missions/mission_entities.h"
#include "model/components/standard.h"
#include "model/marker.h"
#include "model/mission.h"
#include "model/mission_trigger.h"
#include "model/records/mission_id.h"
#include "places/mission_trigger.h"
#include "world/world_harness.h"

#include <gtest/gtest.h>

namespace {

// Leaves MarkerDistance to the base class. The type it returns is not looked up, as the provider
// is put on the trigger by hand.
struct Near final : IMissionTriggerProvider {
    const std::type_info& TriggerType() const override { return typeid(Near); }
};

TEST(MissionTriggerMarkers, AppearDuringAnotherMissionOnlyWhenNear) {
    WorldHarness world{{"MissionTriggerMarkerVisibleSystem"}};
    Near provider;
    GameEntity& player = world.game.CreateEntity();
    player.isPlayer(true);
    player.AddPosition({});
    MissionTriggerEntity& trigger = world.contexts.missionTrigger().CreateEntity();
    trigger.AddUid(UidGenerator::Next());
    trigger.AddMissionId(EMissionId::Pitfall);
    trigger.AddPosition({});
    trigger.AddMissionTriggerProvider(&provider);
    trigger.AddMissionTriggerRelatedMarker(UidGenerator::Next());
    MarkerEntity& marker = world.contexts.marker().CreateEntity();
    marker.AddOwner(trigger.missionTriggerRelatedMarker().MarkerUid);
    auto isShownAt = [&](float metres) {
        player.ReplacePosition({metres, 0, 0});
        // Runs enough frames for the system, which works at intervals, to see the new position.
        world.Frames(60);
        return marker.isVisible();
    };
    EXPECT_TRUE(isShownAt(100)) << "a player without a mission does not see it";
    MissionExtensions::CreateMission(world.contexts.mission(), EMissionId::FirstSteps)
        .ReplaceMissionStatus(EMissionStatus::Running);
    EXPECT_FALSE(isShownAt(31));
    EXPECT_FALSE(isShownAt(21));
    EXPECT_TRUE(isShownAt(19));
    EXPECT_TRUE(isShownAt(21)) << "the marker flickers at the edge of its range";
    EXPECT_FALSE(isShownAt(31)) << "the marker stays when the player has left";
}

} // namespace
