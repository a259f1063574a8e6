/*
 * Runs the detection frame by frame in small scenes of boxes, and checks what comes into focus and
 * what leaves it. A test places colliders, links some of them to entities, turns or moves the
 * camera, and calls Look(), which runs a frame and turns the new commands into text such as
 * "-1+2". Uids are handed out in the order of creation, so the numbers in the expected text depend
 * on the order in which a test makes its entities. The focus lasts from one frame to the next, so
 * each expectation also depends on the calls before it. Tests about enemies read hasTarget() of
 * the player instead.
 */
#include "engine/data/text.h"
#include "engine/physics/collider.h"
#include "interaction/detect_services.h"
#include "model/action.h"
#include "model/components/interact_info.h"
#include "model/components/marker_info.h"
#include "model/components/standard.h"
#include "model/components/weapon_vo.h"
#include "model/container.h"
#include "model/container_item.h"
#include "model/input.h"
#include "model/records/constructions_map.h"
#include "model/records/enemy_type.h"
#include "model/records/game_mode.h"
#include "world/layer_masks.h"
#include "world/linkable_view.h"
#include "world/player_camera_holder.h"
#include "world/ray_cast_provider.h"
#include "world/world_harness.h"

#include <gtest/gtest.h>

namespace {

/// The player looks along z, from a height of 1.5 m.
struct DetectionTest : testing::Test {
    // The order of these members matters: scenes refers into game, and eyes is created in scenes.
    WorldHarness game{{"DetectObjectSystem"}};
    Scenes& scenes = game.engine.scenes;
    Transform* eyes = &scenes.Create("Camera").GetTransform();

    DetectionTest() {
        game.container->BindInterfacesAndSelfTo<PlayerCameraHolder>().AsSingle().OnCreated(
            [this](PlayerCameraHolder& holder) { holder.SetCamera(eyes->GetObject().Add<Camera>()); });
        game.container->BindInterfacesTo<RayCastProvider>().AsSingle();
        // Things are looked for up to 3.5 m away, and a melee weapon reaches 5 m. The distances in
        // the tests are chosen around these two numbers.
        game.container->BindInterfacesTo<DetectInteractableService>().AsSingle().WithArguments(3.5f);
        game.container->BindInterfacesTo<DetectTargetService>().AsSingle().WithArguments(5.f);
        game.container->Bind<Physics>().FromInstance(game.engine.physics);
        eyes->Position({0, 1.5f, 0});
        game.game.ReplaceGameMode(GameMode::Game);
        game.Frames();
    }

    // A new box is 1 m wide in each direction around its position, so one at z = 3 has its front
    // at 2.5. Tests that need another shape set the size afterwards.
    SceneObject& Box(const char* layer, Vector3 at, SceneObject* parent = nullptr) {
        SceneObject& box = scenes.Create("Box", parent);
        box.Layer(Layers::ByName(layer));
        box.GetTransform().Position(at);
        box.Add<BoxCollider>();
        return box;
    }
    // Links the entity to the transform's InstanceId, which is how a collider that was hit leads
    // to its entity. A box without this call, and without a linked parent, is a mere obstacle to
    // the services.
    GameEntity& Entity(const SceneObject& object) {
        GameEntity& entity = game.game.CreateEntity();
        entity.AddUid(UidGenerator::Next());
        game.container->Resolve<ILinkedEntityRepository>().Add(object.GetTransform().InstanceId(), entity);
        return entity;
    }
    /// Creates a player who looks past their own shoulder, and returns the head.
    Transform& PlayerWithHead(Vector3 at) {
        // This entity gets no uid, so it does not shift the numbers in the expected text. The head
        // may be away from the camera: the line of sight starts at the camera, while reach and
        // hidden things are judged from the head.
        GameEntity& player = game.game.CreateEntity();
        player.isPlayer(true);
        Transform& head = scenes.Create("Head").GetTransform();
        head.Position(at);
        player.AddLookPoint(head);
        return head;
    }
    /// Returns the commands of the next frame: "+1" if thing 1 is in focus, "-1" if it has left the focus.
    std::string Look() {
        game.Frames();
        std::string seen;
        for (ActionEntity* command : game.contexts.action()
                                         .GetGroup(ActionMatcher::AnyOf(ActionMatcher::InteractingWithItem(),
                                                                        ActionMatcher::RemoveInteractingFromItem()))
                                         .GetEntities()) {
            if (command->hasInteractingWithItem())
                seen += "+" + std::to_string(command->interactingWithItem().ItemUid.value);
            else seen += "-" + std::to_string(command->removeInteractingFromItem().ItemUid.value);
            // Commands that have been read must go, or the next call would report them again.
            command->Destroy();
        }
        return seen;
    }
    // The weapon takes a uid too, so objects created after it have higher numbers. The distance of
    // 20 is set for melee weapons as well, but their reach comes from the service's own setting.
    Uid Weapon(EWeaponAttackType attack) {
        ContainerItemEntity& weapon = game.contexts.containerItem().CreateEntity();
        weapon.AddUid(UidGenerator::Next());
        weapon.AddWeapon({.attackType = attack, .maxAttackDistance = 20});
        return weapon.uid();
    }
};

// The object in focus is reported again in each frame, but its loss is reported once: after "-2"
// comes an empty text. The stale InteractInfo must be gone as soon as the chest is in focus.
TEST_F(DetectionTest, ReportsTheObjectLookedAtInEachFrame) {
    SceneObject& chest = Box("Interactable", {0, 1.5f, 3});
    Entity(chest);
    SceneObject& door = Box("Interactable", {3, 1.5f, 0});
    Entity(door);
    game.game.ReplaceInteractInfo(InteractInfo{InteractType::Chest});
    EXPECT_EQ(Look(), "+1");
    EXPECT_FALSE(game.game.interactInfo());
    EXPECT_EQ(Look(), "+1");
    eyes->EulerAngles({0, 90, 0});
    EXPECT_EQ(Look(), "-1+2");
    eyes->EulerAngles({0, 180, 0});
    EXPECT_EQ(Look(), "-2");
    EXPECT_EQ(Look(), "");
    eyes->EulerAngles({0, 0, 0});
    chest.GetTransform().Position({0, 1.5f, 4.5f}); // its front is 4 m away
    EXPECT_EQ(Look(), "");
}

// The first obstacle fills z = 1 to 2, before the object's front at 2.5. Moving it to the player's
// layer is enough to make it transparent. The wall at 2.3 is 9 m wide and high, so that no part of
// the object can be seen past its edges.
TEST_F(DetectionTest, WallsHideObjectsButThePlayerDoesNot) {
    Entity(Box("Interactable", {0, 1.5f, 3}));
    SceneObject& between = Box("Default", {0, 1.5f, 1.5f});
    EXPECT_EQ(Look(), "");
    between.Layer(Layers::PlayerLayer);
    EXPECT_EQ(Look(), "+1");
    SceneObject& wall = Box("Default", {0, 1.5f, 2.3f});
    wall.Get<BoxCollider>()->Size({9, 9, 0.1f});
    EXPECT_EQ(Look(), "-1") << "the object is offered through a wall";
}

// The wire is 2 m long, and the wall fills z = 1.4 to 1.6. At first the wire spans 1 to 3, so its
// end sticks out towards the player, but its middle is behind the wall. Then it spans 0.2 to 2.2,
// and its middle, at 1.2, is on the player's side.
TEST_F(DetectionTest, AnObjectThatSticksOutOfAWallCannotBeTaken) {
    SceneObject &wire = Box("Interactable", {0, 1, 2}), &wall = Box("Default", {0, 1.5f, 1.5f});
    wire.Get<BoxCollider>()->Size({0.4f, 0.4f, 2});
    wall.Get<BoxCollider>()->Size({9, 3, 0.2f});
    Entity(wire);
    EXPECT_EQ(Look(), "");
    wire.GetTransform().Position({0, 1, 1.2f}); // now the other end blocks the view
    EXPECT_EQ(Look(), "+1");
}

TEST_F(DetectionTest, ObjectsAtThePlayersFeetAreOfferedWithoutLookingDown) {
    SceneObject& chest = Box("Interactable", {0, 0.2f, 1.8f});
    Entity(chest);
    EXPECT_EQ(Look(), "+1");
    // The enemy has no entity yet, and still counts as one by its layer. Once it has an entity,
    // isFakeDead ends the fight, and clearing the flag starts it again.
    SceneObject& enemy = Box("Ai", {0, 1.5f, 6});
    EXPECT_EQ(Look(), "-1") << "a box is offered during a fight";
    GameEntity& dead = Entity(enemy);
    dead.isFakeDead(true);
    EXPECT_EQ(Look(), "+1");
    dead.isFakeDead(false);
    EXPECT_EQ(Look(), "-1");
    enemy.SetActive(false);
    // The chest has left the focus already, so the empty text means that it does not come back at
    // this distance, even without an enemy.
    chest.GetTransform().Position({0, 0.2f, 3.5f});
    EXPECT_EQ(Look(), "");
    chest.Get<BoxCollider>()->Size({0.1f, 0.3f, 0.1f});
    chest.GetTransform().Position({0.25f, 0.1f, -0.1f});
    EXPECT_EQ(Look(), "+1") << "the object is not offered beside the player's foot";
    // Along the ground, the chest's middle is about 1.64 m away here, within the 2.2 m of the
    // player's hands. In the next place even its nearest corner, at x = 2.45 and z = 0.95, is
    // about 2.63 m away.
    chest.GetTransform().Position({1, 0.2f, 1.3f});
    EXPECT_EQ(Look(), "+1") << "the object is not offered within reach of the player's hands";
    chest.GetTransform().Position({2.5f, 0.2f, 1});
    EXPECT_EQ(Look(), "-1");
}

TEST_F(DetectionTest, ObjectsInFrontOfThePlayerAreOfferedEvenIfNotLookedAt) {
    Transform& head = PlayerWithHead({-1.2f, 1.5f, 0});
    Entity(Box("Interactable", {-1.2f, 1.2f, 1.6f}));
    EXPECT_EQ(Look(), "+1");
    SceneObject& wall = Box("Default", {-1.2f, 1.5f, 0.8f});
    wall.Get<BoxCollider>()->Size({3, 3, 0.1f});
    // Two frames pass before the commands are read. A single "-1" shows that the loss of focus is
    // not repeated in the second.
    game.Frames();
    EXPECT_EQ(Look(), "-1");
    // The camera is now beyond the wall at z = 0.8, but the head is still before it. A clear view
    // from the camera must not be enough to reach through the wall.
    head.Position({-1.2f, 1.5f, 0.55f}); // close to the wall, which the line of sight has passed
    eyes->Position({0, 1.5f, 1});
    EXPECT_EQ(Look(), "");
}

/// The line of sight passes beside a shelf in front of the player's eyes.
TEST_F(DetectionTest, ObjectsOnAShelfAreOfferedButNotThoseBehindIt) {
    PlayerWithHead({-0.5f, 1.5f, 0});
    eyes->Position({0.7f, 1.5f, 0});
    SceneObject& bed = Box("Interactable", {0.3f, 1.5f, 2.5f});
    Entity(bed);
    EXPECT_EQ(Look(), "+1");
    // The line of sight at x = 0.7 passes the shelf, which ends at x = 0.3, and still meets the
    // bed. The view from the head is blocked: on the way to the bed's corner at x = 0.8, z = 2, it
    // crosses the back board at about x = 0.15.
    SceneObject &shelf = Box("Default", {-0.9f, 1, 1.2f}), &back = Box("Default", {-0.9f, 1.2f, 1}, &shelf);
    shelf.Get<BoxCollider>()->Size({2.4f, 0.1f, 0.4f});
    back.Get<BoxCollider>()->Size({2.4f, 1.7f, 0.1f});
    EXPECT_EQ(Look(), "-1");
    // The tin is behind the back board as well, but both are children of the shelf. Parts of the
    // furniture on which a thing stands do not hide it, while the board keeps hiding the bed.
    SceneObject& tin = Box("Interactable", {-0.5f, 1.2f, 1.2f}, &shelf);
    tin.Get<BoxCollider>()->Size({0.2f, 0.2f, 0.2f});
    Entity(tin);
    EXPECT_EQ(Look(), "+2");
}

TEST_F(DetectionTest, OnlyTheLadderIsOfferedToAClimbingPlayer) {
    Entity(Box("Interactable", {0, 1.5f, 3}));
    SceneObject& object = Box("Interactable", {0, 1.5f, 0}); // the player's eyes are inside it
    GameEntity &ladder = Entity(object), &player = game.game.CreateEntity();
    // The player's OnLadder component holds a uid, and the object to offer is found through the
    // transform of that entity. The chest straight ahead must not win while the component is
    // there. Afterwards the ladder around the player's eyes neither stays in focus nor hides the
    // chest.
    ladder.AddTransform(object.GetTransform());
    player.isPlayer(true);
    player.AddOnLadder(ladder.uid());
    EXPECT_EQ(Look(), "+2");
    player.RemoveOnLadder();
    EXPECT_EQ(Look(), "-2+1");
}

// The door's edge is at x = 0.2, so the line of sight passes within the tolerance of 0.3 m and the
// door counts as looked at. The bottle behind it is hit exactly, and that matters more than being
// nearer.
TEST_F(DetectionTest, AnObjectUnderTheCrosshairIsPreferred) {
    Entity(Box("Interactable", {0.7f, 1.5f, 1.5f})); // the edge of a door
    SceneObject& bottle = Box("Interactable", {0, 1.5f, 3});
    Entity(bottle);
    EXPECT_EQ(Look(), "+2");
    bottle.SetActive(false);
    EXPECT_EQ(Look(), "-2+1");
}

/// There is a bench at the player's elbow, and a low chest ahead.
TEST_F(DetectionTest, VisibleObjectsNearTheCrosshairComeBeforeNearerOnes) {
    GameEntity &beside = Entity(Box("Interactable", {1.6f, 1, -0.1f})),
               &chest = Entity(Box("Interactable", {-0.3f, 0.3f, 2}));
    EXPECT_EQ(Look(), "+2");
    beside.AddMarked(MarkerInfo(EMarkerType::Quest));
    EXPECT_EQ(Look(), "+2") << "the marked bench is preferred, although it is not in the picture";
    chest.isInspected(true);
    EXPECT_EQ(Look(), "-2") << "the bench is offered, although it is not in the picture";
    chest.isInspected(false);
    // The bench's nearest corner, at x = 1.1 and z = 0.4, is about 70 degrees to the right of
    // straight ahead. After this turn it is about 10 degrees from the crosshair. There is no "-2",
    // because the chest left the focus while it was marked as searched.
    eyes->EulerAngles({0, 60, 0});
    EXPECT_EQ(Look(), "+1");
}

/// The player looks at neither of the two objects.
TEST_F(DetectionTest, UsefulObjectsComeBeforeNearerOnes) {
    GameEntity &nearer = Entity(Box("Interactable", {0.95f, 0.9f, 1.2f})),
               &farther = Entity(Box("Interactable", {-1, 0.2f, 2.4f}));
    EXPECT_EQ(Look(), "+1");
    nearer.isInspected(true); // the player has searched it
    EXPECT_EQ(Look(), "-1+2");
    nearer.isInspected(false);
    EXPECT_EQ(Look(), "-2+1");
    // An open door has a later rank than other things nearby, so the farther object wins although
    // nothing else about it has changed.
    nearer.AddDoor(EDoorType::Default);
    nearer.isOpened(true);
    EXPECT_EQ(Look(), "-1+2");
    farther.isIgnoreInteracting(true);
    EXPECT_EQ(Look(), "-2") << "an open door is offered, although the player does not look at it";
    eyes->LookAt({1, 0.8f, 1.2f});
    EXPECT_EQ(Look(), "+1");
    eyes->EulerAngles({0, 0, 0});
    farther.isIgnoreInteracting(false);
    nearer.isOpened(false);
    EXPECT_EQ(Look(), "+1");
    // A mark makes an object count as nearer to the crosshair, which is enough to win among things
    // nearby. It does not change the rank, so the object hit by the line of sight still comes
    // first below.
    farther.AddMarked(MarkerInfo(EMarkerType::Quest)); // the player's task is about it
    EXPECT_EQ(Look(), "-1+2");
    eyes->LookAt({1, 0.8f, 1.2f});
    EXPECT_EQ(Look(), "-2+1") << "the object that the player looks at is not preferred";
}

/// The player looks through the doorway, past a chest.
TEST_F(DetectionTest, AnOpenDoorAcrossTheRoomComesBeforeAChest) {
    PlayerWithHead({-0.5f, 1.5f, 0});
    // The post's edge is at x = 0.25, close enough to the line of sight to count as looked at.
    // With the post at z = 2.5 the player is across the room. At z = 1 the post fills 0.5 to 1.5,
    // and the player is practically in the doorway, so the chest wins.
    SceneObject& post = Box("Interactable", {0.75f, 1.5f, 2.5f});
    GameEntity& door = Entity(post);
    door.AddDoor(EDoorType::Default);
    door.isOpened(true);
    Entity(Box("Interactable", {-0.9f, 0.5f, 1}));
    EXPECT_EQ(Look(), "+1");
    post.GetTransform().Position({0.75f, 1.5f, 1});
    EXPECT_EQ(Look(), "-1+2") << "the door is offered to a player who stands in it";
}

TEST_F(DetectionTest, AMarkedObjectIsOfferedWhileItIsVisibleNearby) {
    // The nearest corner, at x = 1.4 and z = 1.8, is about 2.28 m away along the ground, just
    // beyond the normal reach of 2.2 m. The mark makes up for that, but not for being out of the
    // picture after the turn.
    GameEntity& letter = Entity(Box("Interactable", {1.9f, 1.5f, 2.3f}));
    EXPECT_EQ(Look(), "");
    letter.AddMarked(MarkerInfo(EMarkerType::Quest));
    EXPECT_EQ(Look(), "+1");
    eyes->EulerAngles({0, -50, 0});
    EXPECT_EQ(Look(), "-1");
}

/// Even if a box is nearer.
TEST_F(DetectionTest, ATreeBeingCutIsOfferedUntilThePlayerAimsElsewhere) {
    GameEntity& tree = Entity(Box("Interactable", {1, 1.5f, 1.5f}));
    tree.isResource(true);
    EXPECT_EQ(Look(), "+1");
    game.container->Resolve<IDetectInteractableService>().KeepTo(tree.uid());
    SceneObject& box = Box("Interactable", {-0.6f, 0.5f, 1});
    Entity(box).isLoot(true);
    EXPECT_EQ(Look(), "+1");
    eyes->LookAt(box.GetTransform().Position());
    EXPECT_EQ(Look(), "-1+2");
    // The camera is back where the tree was kept in focus. As the box took the focus in between,
    // the earlier KeepTo no longer holds, and nobody has called it again.
    eyes->EulerAngles({0, 0, 0});
    EXPECT_EQ(Look(), "+2") << "the tree is preferred, although the player has aimed elsewhere";
}

/// The button does not say "Empty" about one box while the player looks at the next.
TEST_F(DetectionTest, AnEmptyContainerIsOfferedOnlyWhenLookedAt) {
    SceneObject& box = Box("Interactable", {0.8f, 1.2f, 1.2f});
    GameEntity& empty = Entity(box);
    EXPECT_EQ(Look(), "+1");
    empty.isInspected(true);
    EXPECT_EQ(Look(), "-1");
    eyes->LookAt(box.GetTransform().Position());
    EXPECT_EQ(Look(), "+1");
    eyes->EulerAngles({0, 0, 0});
    EXPECT_EQ(Look(), "-1");
    // The item belongs to the compartment, and the compartment names the box as its owner. The
    // search for contents has to follow both links, as the box itself holds nothing directly.
    ContainerEntity& compartment = game.contexts.container().CreateEntity();
    compartment.AddUid(UidGenerator::Next());
    compartment.AddOwner(empty.uid());
    game.contexts.containerItem().CreateEntity().AddInContainer(compartment.uid());
    EXPECT_EQ(Look(), "+1") << "the box is not offered, although its locked compartment has items";
}

/// The player looks past the edge of a chest, at the wall behind it. Another chest is nearer.
TEST_F(DetectionTest, AnObjectComesBeforeTheWallBehindIt) {
    PlayerWithHead({-1.2f, 1.5f, 0});
    Entity(Box("Interactable", {-1.6f, 0.9f, 1.7f}));
    Entity(Box("Interactable", {0, 0.9f, 2.8f}));
    EXPECT_EQ(Look(), "+2");
    // The second chest's top is at y = 1.4, so the line of sight passes 0.1 m above it and goes on
    // to the wall at z = 3.35. The wall is hit exactly, but its ConstructionPlace makes it part of
    // the house, which ranks after things nearby.
    SceneObject& wall = Box("Interactable", {0, 1.5f, 3.4f});
    wall.Get<BoxCollider>()->Size({3, 3, 0.1f});
    Entity(wall).AddPlace(ConstructionPlace{3, 0, 0});
    EXPECT_EQ(Look(), "+2");
}

/// The camera is behind the player, so it sees things beside the player, or even behind.
TEST_F(DetectionTest, ANearbyObjectIsOfferedUntilThePlayerTurnsAway) {
    game.container->Resolve<PlayerCameraHolder>().Follow(&PlayerWithHead({0, 1.5f, 0}));
    SceneObject& box = Box("Interactable", {1.4f, 1, -0.7f});
    GameEntity& thing = Entity(box);
    EXPECT_EQ(Look(), "") << "the object is offered although it is not in the picture";
    eyes->Position({0.3f, 1.5f, -2.7f});
    EXPECT_EQ(Look(), "+1");
    box.GetTransform().Position({2.3f, 1, -0.5f});
    EXPECT_EQ(Look(), "-1");
    // Only the camera moves. The box's nearest visible part was about 29 degrees from the
    // crosshair, and is now about 16 degrees from it, so the same box at the same distance from
    // the player is offered.
    eyes->Position({0.8f, 1.5f, -3.5f});
    EXPECT_EQ(Look(), "+1") << "the object is not offered, although it is near the crosshair and within reach";
    eyes->Position({0.3f, 1.5f, -2.7f});
    box.GetTransform().Position({0.2f, 1, -0.8f}); // the player leans on it
    EXPECT_EQ(Look(), "-1");
    // The box now spans z = -0.9 to 0.1, so the player's feet are within its outline. Before, it
    // ended at -0.3, wholly behind the player.
    box.GetTransform().Position({0.1f, 1, -0.4f});
    EXPECT_EQ(Look(), "+1") << "the object is not offered at the player's feet";
    thing.AddDoor(EDoorType::Default);
    EXPECT_EQ(Look(), "-1");
    // Turned like this, the box extends about 0.71 m from its middle instead of 0.5 m, so more of
    // it lies ahead of the player. As a door, it must still not be offered.
    box.GetTransform().EulerAngles({0, 45, 0});
    EXPECT_EQ(Look(), "");
}

/// Trees swap the weapon for an axe, so not every tree on the way counts.
TEST_F(DetectionTest, ATreeBesideTheCrosshairIsOfferedOnceThePlayerIsClose) {
    // The weapon is worn, not held: its container is marked as equipment. The container and the
    // weapon take the first uids, so the expected text is built from the tree's own uid.
    ContainerEntity& worn = game.contexts.container().CreateEntity();
    worn.AddUid(UidGenerator::Next());
    worn.isEquipment(true);
    game.contexts.containerItem().GetEntityWithUid(Weapon(EWeaponAttackType::Melee))->AddInContainer(worn.uid());
    SceneObject& trunk = Box("Interactable", {-0.9f, 1.5f, 1.4f});
    trunk.Get<BoxCollider>()->Size({0.3f, 3, 0.3f});
    GameEntity& tree = Entity(trunk);
    tree.isResource(true);
    std::string its = std::to_string(tree.uid().value);
    EXPECT_EQ(Look(), "+" + its);
    // The same tree at the same place is offered to a player who stands still, and not to one who
    // walks.
    game.contexts.input().ReplaceMoveVelocity({0, 0, 1});
    EXPECT_EQ(Look(), "-" + its);
    game.contexts.input().ReplaceMoveVelocity({});
    EXPECT_EQ(Look(), "+" + its);
    trunk.GetTransform().Position({-1.3f, 1.5f, 0.8f});
    EXPECT_EQ(Look(), "-" + its) << "the tree is offered, although it is too far to the side";

    Transform& head = PlayerWithHead({-0.6f, 1.5f, 0});
    // The trunk's edge is at x = 0.2, within the 0.3 m by which the line of sight may miss a
    // thing.
    trunk.GetTransform().Position({0.35f, 1.5f, 3}); // three steps ahead, the crosshair need not be on it
    EXPECT_EQ(Look(), "+" + its);

    game.container->Resolve<PlayerCameraHolder>().Follow(&head);
    eyes->Position({0, 1.5f, -3.5f}); // the camera sees the tree ahead, although it is beside the player
    trunk.GetTransform().Position({1.2f, 1.5f, 0.3f});
    EXPECT_EQ(Look(), "+" + its);
    game.contexts.input().ReplaceMoveVelocity({0, 0, 1});
    EXPECT_EQ(Look(), "-" + its) << "a tree is offered to a player who walks past it";
    // With the player standing again, the tree would be offered by itself. The box must win by
    // rank, as a resource beside the player comes last.
    game.contexts.input().ReplaceMoveVelocity({});
    GameEntity& box = Entity(Box("Interactable", {-2, 0.5f, 1.5f}));
    EXPECT_EQ(Look(), "+" + std::to_string(box.uid().value)) << "a tree beside the player hides a box";
}

TEST_F(DetectionTest, TheReachIsMeasuredFromThePlayerNotTheCamera) {
    Transform& head = scenes.Create("Head").GetTransform();
    head.Position({-0.6f, 1.5f, 0});
    game.container->Resolve<PlayerCameraHolder>().Follow(&head);
    eyes->Position({0, 1.5f, -2.7f});
    // This box is on the line of sight, between the camera and the player, and must not block it.
    // The chest's front is 5.7 m from the camera but 3 m from the head, so it is within the 3.5 m
    // only if measured from the head.
    Box("Interactable", {0, 1.5f, -1.4f}); // behind the player
    SceneObject& chest = Box("Interactable", {0, 1.5f, 3.5f});
    Entity(chest);
    EXPECT_EQ(Look(), "+1");
    chest.GetTransform().Position({0, 1.5f, 4.5f});
    EXPECT_EQ(Look(), "-1");
}

TEST_F(DetectionTest, LookingAtAPartOffersTheWholeObject) {
    SceneObject& root = scenes.Create("Chest");
    Entity(root);
    SceneObject& lid = Box("Interactable", {0, 1.5f, 3}, &root);
    EXPECT_EQ(Look(), "+1");
    SceneObject& lock = Box("Interactable", {0, 1.5f, 2.5f}, &lid); // two levels below
    // The uid stays the same, but the focus passes to another object, so both commands are
    // expected.
    EXPECT_EQ(Look(), "-1+1");
    struct NamesRoot final : Component, IObjectHash {
        int64_t hash = 0;
        int64_t Hash() const override { return hash; }
    };
    // The hash is the root's InstanceId, the key under which Entity() has linked the chest. The
    // focus does not change by this, so there is no "-1".
    lock.Add<NamesRoot>().hash = root.GetTransform().InstanceId();
    EXPECT_EQ(Look(), "+1");
}

TEST_F(DetectionTest, TheGameModeDecidesWhatIsOffered) {
    Entity(Box("Interactable", {0, 1.5f, 3}));
    Entity(Box("Floor", {3, 1.5f, 0}));
    struct {
        GameMode mode;
        const char *ahead, *right;
    } cases[] = {
        {GameMode::Placement, "", ""},       {GameMode::PreEditPlacement, "+1", "-1+2"},
        {GameMode::EditPlacement, "-2", ""}, {GameMode::PreviewPlacement, "", ""},
        {GameMode::Swimming, "+1", "-1"},
    };
    // The rows build on each other, since the focus carries over: the "-2" of EditPlacement ends
    // what PreEditPlacement had in focus. Reordering the rows changes the expected text.
    for (auto& c : cases) {
        game.game.ReplaceGameMode(c.mode);
        eyes->EulerAngles({0, 0, 0});
        EXPECT_EQ(Look(), c.ahead) << Format("{0}", c.mode);
        eyes->EulerAngles({0, 90, 0});
        EXPECT_EQ(Look(), c.right) << Format("{0}", c.mode);
    }
}

TEST_F(DetectionTest, IgnoredObjectsAreNeverOffered) {
    Entity(Box("Interactable", {0, 1.5f, 3})).isIgnoreInteracting(true);
    EXPECT_EQ(Look(), "");
}

TEST_F(DetectionTest, TargetsAreFoundWithinTheRangeOfTheWeapon) {
    SceneObject& body = Box("Ai", {0, 1.5f, 8});
    Entity(body).isAi(true);
    GameEntity& player = Entity(scenes.Create("Player"));
    player.isPlayer(true);
    player.AddLookPoint(*eyes);
    // The text of Look() is dropped here, but the call is needed to run the frame and clear the
    // commands.
    auto aim = [&] {
        Look();
        return player.hasTarget();
    };
    EXPECT_FALSE(aim());
    player.AddItemInHands(Weapon(EWeaponAttackType::Range));
    EXPECT_TRUE(aim());
    player.ReplaceItemInHands(Weapon(EWeaponAttackType::Melee));
    EXPECT_FALSE(aim());
    // The body's front is now at 4.5 m, within the melee reach of 5 m. Before, it was at 7.5 m,
    // which only the ranged weapon could cover.
    body.GetTransform().Position({0, 1.5f, 5});
    EXPECT_TRUE(aim());
    Entity(Box("Interactable", {0, 1.5f, 2})); // things to use come first
    EXPECT_FALSE(aim());
}

/// A note may begin the next task.
TEST_F(DetectionTest, NotesAreOfferedEvenInAFight) {
    GameEntity &player = Entity(scenes.Create("Player")), &enemy = Entity(Box("Ai", {0, 1.5f, 5})),
               &note = Entity(Box("Interactable", {0.9f, 1.2f, 1.2f}));
    player.isPlayer(true);
    player.AddLookPoint(*eyes);
    player.AddItemInHands(Weapon(EWeaponAttackType::Range));
    enemy.isAi(true);
    EXPECT_EQ(Look(), "") << "a box is offered during a fight";
    // Both expectations hold in the same frame: the note is in focus, and the enemy stays the
    // target, because the detection of things reports false for such a note.
    note.isNote(true);
    EXPECT_EQ(Look(), "+3");
    EXPECT_TRUE(player.hasTarget());

    SceneObject& fallen = Box("Interactable", {0, 1.5f, 2}); // under the crosshair
    // The trigger fills z = 1.5 to 2.5, between the player and the enemy. As an ignored object, it
    // must neither take the focus from the note nor cover the enemy.
    fallen.Get<BoxCollider>()->IsTrigger(true);
    Entity(fallen).isIgnoreInteracting(true); // cannot be searched yet
    EXPECT_EQ(Look(), "+3");
    EXPECT_TRUE(player.hasTarget());
    note.isInspected(true);
    EXPECT_EQ(Look(), "-3");
}

TEST_F(DetectionTest, BoxesBesideTheCrosshairAreOfferedEvenInAFight) {
    GameEntity &owner = Entity(scenes.Create("Owner")), &box = Entity(Box("Interactable", {0.7f, 1.5f, 2}));
    box.isDropContainer(true);
    box.AddOwner(owner.uid());
    Entity(Box("Ai", {0, 1.5f, 5})).isAi(true);
    EXPECT_EQ(Look(), "+2");
    // The enemy type on the owner, found through the box's Owner uid, turns an ordinary dropped
    // box into a dead enemy's remains. Those wait until the fight is over.
    owner.AddEnemyType(EEnemyType::T1_Zombie_simple);
    EXPECT_EQ(Look(), "-2") << "a dead enemy is offered while the player aims at a living one";
}

TEST_F(DetectionTest, ThePlayersConstructionsAreNoTargets) {
    GameEntity &wall = Entity(Box("Interactable", {0, 1.5f, 8})), &player = Entity(scenes.Create("Player"));
    // The wall has health and is within the weapon's range of 20 m, but is too far away to be
    // used. So the missing target is not explained by distance or by a thing in focus.
    wall.AddHealth(100);
    player.isPlayer(true);
    player.AddLookPoint(*eyes);
    player.AddItemInHands(Weapon(EWeaponAttackType::Range));
    Look();
    EXPECT_FALSE(player.hasTarget());
}

} // namespace
