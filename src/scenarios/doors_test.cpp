/*
 * Plays a character through doors that are not locked: opening and closing one, getting past one
 * that stands open, and being offered an item that lies before one. Each test loads a scene, takes
 * its first unlocked door and puts the player at a fixed place near it. Simulated controls then do
 * the rest, with pauses in which the game can respond. Places are mostly given in the space of the
 * house or of the closed door, so they do not depend on where the scene puts it.
 */
#include "model/components/interact_info.h"
#include "model/game.h"
#include "model/records/object_type.h"
#include "model/tables/tables.h"
#include "places/doors.h"
#include "places/locked_doors.h"
#include "places/world_objects.h"
#include "scenarios/harness/doubles.h"
#include "scenarios/harness/match_play.h"

namespace {

class DoorPlayableTest : public PlayTest {
protected:
    void SubstituteResources() override {
        StartAfresh();
        ResourceSubstitute::AddSubstitute<IDefaultItemsBase>(
            std::make_shared<Mock::DefaultItemBase>(std::vector<ItemVo>()));
        ResourceSubstitute::ReplaceSubstitute(
            Tables::Load<ILockedDoorBase>(Game().engine.resources, "BaseGameLoop/Door/LockedDoorBaseTest"));
    }

    Transform& UnlockedDoor() {
        for (auto* door : InScenes().FindAll<DoorView>())
            if (door->doorType == EDoorType::Default) return door->GetTransform();
        Fail("There is no unlocked door");
    }
};

TEST_F(DoorPlayableTest, Door_Open_And_Close) {
    Load("TestLocation");
    Pause(1);
    SetPlayerPosition(UnlockedDoor().Position() + Vector3{0, 0, -3});
    Pause(1);
    FakeMoveForward();
    Pause(1);
    FakeMoveStop();
    Pause(1);

    Quaternion closed = UnlockedDoor().Rotation();
    Interact();
    Pause(1);
    EXPECT_NE(UnlockedDoor().Rotation(), closed);

    FakeMoveForward();
    Pause(0.5f);
    FakeMoveStop();
    Pause(1);
    // The point is in the space of the door itself, so it has swung away with the leaf and the
    // player looks at the leaf, not the empty doorway.
    LookAt(UnlockedDoor().TransformPoint({0.55f, 1, 0}));
    Pause(1);
    Picture("door_to_close");
    Interact();
    Pause(2);
    EXPECT_EQ(Angle(closed, UnlockedDoor().Rotation()), 0);
}

/// The player is in the house and walks out along the wall.
TEST_F(DoorPlayableTest, AnOpenDoorDoesNotTrapAPlayerBehindIt) {
    Load("StartingZone");
    DestroyZombies();
    Transform& door = UnlockedDoor();
    auto place = [&, house = door.Parent()](const Vector3& inHouse) { return house->TransformPoint(inHouse); };
    SetPlayerPosition(place({0, 0, -3.7f}));
    LookAt(place({0.1f, 1.2f, -2.4f}));
    Pause(0.5f);
    Interact();
    Pause(1);
    Picture("door_from_outside");
    // At unit scale 0.9 is the sine of about 64 degrees, so the door must have swung at least that
    // far, and towards larger z.
    EXPECT_GT(door.TransformPoint({1, 0, 0}).z, door.Position().z + 0.9f) << "the door does not open into the house";
    SetPlayerPosition(place({-1.2f, 0, -1.7f}));
    LookAt(place({0.3f, 1.4f, -4}));
    Picture("door_behind");
    FakeMoveForward();
    Pause(0.6f);
    Picture("door_gives_way");
    Pause(2);
    FakeMoveStop();
    Picture("door_passed");
    EXPECT_LT(GameWorld().playerEntity()->position().z, place({0, 0, -2.8f}).z);
}

/// The player looks at the way out, but stands beside it.
TEST_F(DoorPlayableTest, WalkingAtADoorPostStillLeadsThroughTheDoor) {
    Load("FishermanVillage");
    DestroyZombies();
    Transform& door = UnlockedDoor();
    const Vector3 hinge = door.Position();
    const Quaternion turn = door.Rotation();
    // hinge and turn were copied while the door was closed, so this keeps describing the doorway
    // after the door has swung.
    auto at = [&](const Vector3& place) { return hinge + turn * place; };
    SetPlayerPosition(at({0.55f, 0.1f, 1}));
    LookAt(at({0.55f, 1, 0}));
    Pause(0.5f);
    Interact();
    Pause(1);
    for (float beside : {-0.3f, 0.f, 1.2f}) {
        SetPlayerPosition(at({beside, 0.1f, -0.9f}));
        LookAt(at({0.55f, 1.4f, 0.8f}));
        Picture("door_post");
        FakeMoveForward();
        Pause(1);
        FakeMoveStop();
        // Turns the position back into the space of the closed door: the player starts at z -0.9
        // and must get beyond the doorway at 0.
        EXPECT_GT((turn.Inverse() * (Player().position() - hinge)).z, 0.3f) << beside;
    }
}

TEST_F(DoorPlayableTest, AnItemInFrontOfADoorIsOfferedWhenLookedAt) {
    Load("FishermanVillage");
    DestroyZombies();
    const Transform& house = *UnlockedDoor().Parent();
    auto offered = [] {
        auto& info = GameWorld().interactInfo();
        return info ? info->Type : InteractType::None;
    };
    for (float side : {-1.f, 1.f}) // outside and inside
        for (float stands : {0.9f, 1.3f, 1.8f}) {
            // With side -1 and away 0.9 the z is -2.4 - 0.9 = -3.3, with side 1 it is -1.5. The
            // bottle at 0.4 lies between the player and the door in both cases.
            auto at = [&](float x, float y, float away) { return house.TransformPoint({x, y, -2.4f + side * away}); };
            GameEntity& bottle =
                *SceneServices().Resolve<IObjectService>().SpawnLoot(EObjectType::BottleOfWater, at(0.2f, 0, 0.4f));
            SetPlayerPosition(at(0, 0.1f, stands));
            LookAt(at(0.2f, 0.1f, 0.4f));
            Pause(0.3f);
            Picture("bottle_before_a_door");
            EXPECT_EQ(offered(), InteractType::Loot) << side * stands;
            LookAt(at(0, 1.4f, 0));
            Pause(0.3f);
            EXPECT_EQ(offered(), InteractType::Door) << side * stands;
            // Otherwise the bottle of this round would still lie there in the next.
            bottle.isDestroyed(true);
        }
}

} // namespace
