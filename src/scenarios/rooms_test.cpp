// Everything in the shipped houses must be within reach: furniture that can be searched, and loose items.

#include "camera/camera_rig.h"
#include "engine/navigation/navigation.h"
#include "engine/scene/camera.h"
#include "items/loot_views.h"
#include "model/action.h"
#include "model/contexts.h"
#include "model/game.h"
#include "model/records/object_type.h"
#include "model/systems/action_commands.h"
#include "places/marked_places.h"
#include "places/object_spawn_settings.h"
#include "places/world_objects.h"
#include "scenarios/harness/match_play.h"
#include "scenarios/harness/shipped_places.h"
#include "world/camera_holders.h"
#include "world/linkable_view.h"
#include "world/scene_link.h"

namespace {

// One run of each test per shipped location: the parameter is the location's name, which the tests
// pass to Load. The helpers here use expectations that don't stop the test, so a single run
// reports every unreachable object in all houses of a location.
class RoomScenario : public PlayTest, public testing::WithParamInterface<std::string> {
protected:
    /// Whether a way leads from the door to the floor at that point.
    bool CanWalk(const Transform& house, const Vector3& place) {
        // The door point lies 1.6 along the house's own negative z axis, so it follows a house
        // that is turned. The target takes the height of the house, not that of the object, so a
        // thing lying on a table is judged by the floor beneath it. A partial path does not count
        // as a way.
        Navigation& ways = Game().engine.navigation;
        NavMeshHit door, there;
        NavMeshPath path;
        return ways.SamplePosition(house.TransformPoint({0, 0, -1.6f}), door, 0.4f) &&
               ways.SamplePosition({place.x, house.Position().y, place.z}, there, 0.3f) &&
               ways.CalculatePath(door.position, there.position, path) && path.status == NavMeshPathStatus::Complete &&
               path.Length() < 8; // longer ways lead round the house
    }
    // A house must hold exactly two searchable pieces of furniture and two places for loose items.
    // A house with other numbers fails here, even if everything in it can be reached.
    void Search(const HousePlace& house) {
        const Transform& room = house.GetTransform();
        auto furniture = house.GetObject().GetAllInChildren<FurnitureDropContainerView>();
        EXPECT_EQ(furniture.size(), 2u) << house.GetObject().Path();
        for (auto* piece : furniture) {
            // The spot where a player would stand: half the depth of the box plus 0.75, on the
            // negative z side. A box 0.5 deep gives z = -0.25 - 0.75 = -1. The vector is in the
            // furniture's own space until TransformPoint turns it with the piece.
            Vector3 front{0, 0, -piece->GetObject().Get<BoxCollider>()->Size().z / 2 - 0.75f};
            EXPECT_TRUE(CanWalk(room, piece->GetTransform().TransformPoint(front))) << piece->GetObject().Path();
        }
        auto things = house.GetObject().GetAllInChildren<LootPlace>();
        EXPECT_EQ(things.size(), 2u) << house.GetObject().Path();
        for (auto* thing : things) {
            // One free side is enough: eight points one unit away are tried, at 0, 45 and so on up
            // to 315 degrees, and the results are combined with "or".
            bool isInReach = false;
            for (float turn = 0; turn < 360; turn += 45)
                isInReach |= CanWalk(room, thing->GetTransform().Position() +
                                               Quaternion::Euler(0, turn, 0) * Vector3::Forward());
            // An item inside a bench could be seen, but not taken.
            RaycastHit bench;
            // The ray starts 1 above the item and is 0.9 long, so it ends 0.1 above the item's
            // position. The surface the item lies on is therefore not hit, while a body that
            // covers the item is.
            bool isWithin = Game().engine.physics.Raycast(thing->GetTransform().Position() + Vector3::Up(),
                                                          -Vector3::Up(), bench, 0.9f, Layers::Mask({"Default"}));
            EXPECT_FALSE(isWithin) << thing->GetObject().Path();
            EXPECT_TRUE(isInReach) << thing->GetObject().Path();
        }
    }
};
// The last argument makes the location's name the ending of the test's name. Google Test accepts
// only letters, digits and underscores there, so a location named otherwise needs a conversion.
INSTANTIATE_TEST_SUITE_P(Places, RoomScenario,
                         testing::ValuesIn(ShippedPlaces({ELocationType::WaveModeLocation})), // has no houses
                         [](auto& scene) { return scene.param; });

TEST_P(RoomScenario, EachHouseCanBeSearched) {
    Load(GetParam());
    DestroyZombies();
    // Has to come before Search, whose results all rest on path queries.
    Game().engine.navigation.Finish();
    auto houses = InScenes().FindAll<HousePlace>();
    EXPECT_FALSE(houses.empty());
    for (const HousePlace* house : houses) Search(*house);
}

/// No wall may come between the camera and the player, in any part of the room and in any direction.
TEST_P(RoomScenario, WallsDoNotHideThePlayer) {
    Load(GetParam());
    DestroyZombies();
    // A reference, not a copy: the loop below reads the camera's current position through it after
    // each frame.
    const Transform& eye = SceneServices().Resolve<IPlayerCameraHolder>().GetCamera()->GetTransform();
    for (const HousePlace* house : InScenes().FindAll<HousePlace>())
        for (Vector3 place : {Vector3{0, 0.65f, -1.2f}, Vector3{0, 0.65f, 0.6f}, Vector3{1.6f, 0.65f, 0}}) {
            // The three places are in the house's own space: near the door, further in, and to one
            // side. The pause comes before the turning starts, as the player has just been moved
            // there at once.
            SetPlayerPosition(house->GetTransform().TransformPoint(place));
            Pause(0.3f);
            // Steps of 6 degrees give 60 directions for each place, so 180 for each house.
            for (float turn = 0; turn < 360; turn += 6) {
                ActionExtensions::CreatePlayerLook(Contexts::sharedInstance().action(), Quaternion::Euler(0, turn, 0));
                // The look is handed over as an action, so a frame has to run before the camera's
                // position is read.
                Frame();
                Vector3 head = Player().lookPoint()->Position(), way = eye.Position() - head;
                RaycastHit wall;
                // The ray is exactly as long as the distance from head to camera, so a wall behind
                // the camera does not count. The order of the conditions matters: the collider is
                // read only after the ray has hit something.
                bool isOutside = Game().engine.physics.Raycast(head, way.Normalized(), wall, way.Magnitude(),
                                                               Layers::Mask({"Default"}), Triggers::Ignore) &&
                                 StopsCameras(*wall.collider);
                EXPECT_FALSE(isOutside) << house->GetObject().Path() << " " << turn;
            }
        }
}

class LyingThingsScenario : public PlayTest {};

/// Larger items would stick out of the house and could be taken from outside.
TEST_F(LyingThingsScenario, ItemsAreSmallEnoughForARoom) {
    Load("FishermanVillage");
    DestroyZombies();
    const auto& kinds = SceneServices().Resolve<ILootBase>();
    for (EResourceType place : AllOf<EResourceType>())
        for (const LootVo& kind : kinds.GetAllByType(place)) {
            // Each item is spawned at the same spot, so the one before it is marked as destroyed
            // at the end of its round. The frames in between come before its view is looked up.
            GameEntity& thing = *SceneServices().Resolve<IObjectService>().SpawnLoot(kind.objectType, {8, 0, 8});
            Frames(2);
            Vector3 size = ViewOf<LinkableView>(&thing)->GetObject().GetInChildren<Collider>()->Bounds().Size();
            // Only the two horizontal sides count, and the longer one decides: 0.3 by 1.1 passes
            // whatever the height, 0.3 by 1.2 fails.
            EXPECT_LT(std::max(size.x, size.z), 1.2f) << NameOf(kind.objectType);
            thing.isDestroyed(true);
        }
}

} // namespace
