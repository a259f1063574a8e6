// What the player holds, and what the use button does when several objects are near.
#include "scenarios/harness/doubles.h"
#include "scenarios/harness/match_play.h"

#include "items/container_service.h"
#include "model/action.h"
#include "model/attribute.h"
#include "model/components/interact_info.h"
#include "model/container_item.h"
#include "model/contexts.h"
#include "model/game.h"
#include "model/input.h"
#include "model/records/enemy_type.h"
#include "model/records/object_type.h"
#include "model/systems/action_commands.h"
#include "places/notes.h"
#include "places/world_objects.h"
#include "world/game_extensions.h"

namespace {

// The player owns a gun and an axe, and the game chooses between them. Held and Offered read that
// choice from the entities, so a test sets up a place, looks somewhere, waits a moment and asks.
class HandsScenario : public PlayTest {
protected:
    void SubstituteResources() override {
        StartAfresh();
        ResourceSubstitute::AddSubstitute<IDefaultItemsBase>(std::make_shared<Mock::DefaultItemBase>(
            std::vector<ItemVo>{{EObjectType::Ak47, 1}, {EObjectType::Axe, 1}}));
    }
    // Spawns a tree as loot and gives it a start position, a respawn time and the location as
    // owner. The respawn is then requested by an action entity, and the pause lets the game handle
    // that request.
    GameEntity& Grow(const Vector3& place) {
        GameEntity& tree = *SceneServices().Resolve<IObjectService>().SpawnLoot(EObjectType::Tree, place);
        tree.AddInitialPosition(place);
        tree.AddRespawnTime(600);
        tree.AddOwner(GameWorld().locationEntity()->uid());
        Contexts::sharedInstance().action().CreateEntity().AddRespawnResource(tree.uid());
        Pause(0.5f);
        return tree;
    }
    static InteractType Offered() {
        auto& info = GameWorld().interactInfo();
        return info ? info->Type : InteractType::None;
    }
    int WoodOf() {
        return static_cast<int>(
            SceneServices().Resolve<IContainerService>().GetCurrentPlayerCountByType(EObjectType::Wood));
    }
    // Gives None both for empty hands and for an id that no longer leads to an item.
    EObjectType Held() {
        ContainerItemEntity* item =
            Player().hasItemInHands()
                ? Contexts::sharedInstance().containerItem().GetEntityWithUid(Player().itemInHands().ItemUid)
                : nullptr;
        return item ? item->objectType() : EObjectType::None;
    }
};

TEST_F(HandsScenario, AFightKeepsTheGunInHandBesideATree) {
    Load("Station");
    DestroyZombies();
    SetPlayerPosition({-8, 0.1f, 0});
    // About 1.4 away from the player, near enough for the axe to come to hand.
    Vector3 trunk{-7.6f, 0, 1.3f};
    Grow(trunk);
    LookAt(trunk + Vector3::Up());
    Pause(0.5f);
    EXPECT_EQ(Held(), EObjectType::Axe);
    LookAt({-20, 1, 8});
    Pause(0.5f);
    EXPECT_EQ(Held(), EObjectType::Ak47) << "the axe stays in hand after the player looks away";
    LookAt(trunk + Vector3::Up());
    Pause(0.5f);
    // The axe must be in hand before the enemy appears. Otherwise the gun seen later would not
    // prove that the fight brought it back.
    ASSERT_EQ(Held(), EObjectType::Axe);

    FakeMoveForward(); // enemies do nothing until the player has moved
    FakeMoveStop();
    // Stands about 1.7 from the player, on the same side as the tree, and is turned towards the
    // player.
    GameEntity& enemy = GameExtensions::CreateAi(GameWorld(), EEnemyType::T1_Zombie_simple, {-8.6f, 0, 1.6f});
    enemy.ReplaceRotation(Quaternion::Euler(0, 180, 0));
    WaitUntil([&] { return enemy.hasTarget(); }, 5, "the enemy noticing the player");
    Pause(0.2f);
    EXPECT_EQ(Held(), EObjectType::Ak47) << "the axe stays in hand in a fight";
    // In a fight, the tree must not even be offered.
    EXPECT_FALSE(GameWorld().interactInfo());

    int felled = WoodOf();
    // From here on the enemy has no target, so the fight is kept up by an enemy that is down and
    // not by one that attacks.
    enemy.isFakeDead(true); // down, but it will get up again
    enemy.ReplaceFakeDeathTimer(3);
    if (enemy.hasTarget()) enemy.RemoveTarget();
    // The health is kept in a separate context, under the same id as the enemy.
    AttributeEntity& its = *Contexts::sharedInstance().attribute().GetEntityWithUid(enemy.uid());
    for (int i = 0; i < 12; i++) {
        its.ReplaceHealth(1000); // some shots hit the enemy, and the fight must not end
        LookAt(trunk + Vector3::Up());
        Attack(0.3f);
        // Checked after every attack, because a single change to the axe in between would be
        // enough to fell the tree.
        EXPECT_EQ(Held(), EObjectType::Ak47) << i;
    }
    // No wood was gained, so the twelve attacks did not cut the tree.
    EXPECT_EQ(WoodOf(), felled);
    Picture("gun_beside_a_tree");
    DestroyZombies();
    LookAt(trunk + Vector3::Up());
    Pause(1);
    // With the enemy gone, the same look at the same tree brings the axe back.
    EXPECT_EQ(Held(), EObjectType::Axe);
}

TEST_F(HandsScenario, AimingAtADistantEnemyKeepsTheGunInHand) {
    Load("Station");
    DestroyZombies();
    SetPlayerPosition({-8, 0.1f, 0});
    // The tree is 1.9 away and the enemy 18, with about 19 degrees between them as the player sees
    // it. The near tree must not win over the target.
    Grow({-6.2f, 0, 0.5f});
    GameEntity& enemy = GameExtensions::CreateAi(GameWorld(), EEnemyType::T1_Zombie_simple, {10, 0, -1});
    Pause(0.3f);
    LookAt(enemy);
    Pause(0.5f);
    EXPECT_EQ(Held(), EObjectType::Ak47);
    // Shows that the gun is in hand because of the aim, not just because the tree was missed.
    EXPECT_TRUE(Player().hasTarget());
}

TEST_F(HandsScenario, AnEnemyBehindAWallDoesNotPreventFelling) {
    Load("Station");
    DestroyZombies();
    SetPlayerPosition({-8, 0.1f, 0});
    Vector3 trunk{-8, 0, 2};
    Grow(trunk);
    // Player, tree and enemy are in one line, at 0, 2 and 7, so the player looks straight at the
    // enemy through the wall.
    GameExtensions::CreateAi(GameWorld(), EEnemyType::T1_Zombie_simple, {-8, 0, 7}); // inside the house
    LookAt(trunk + Vector3::Up());
    Pause(0.3f);
    EXPECT_EQ(Held(), EObjectType::Axe);
}

TEST_F(HandsScenario, AnItemAtThePlayersFeetIsOfferedBeforeATree) {
    Load("Station");
    DestroyZombies();
    Vector3 place{-8, 0.1f, 0}, trunk{-8, 0, 2.1f};
    SetPlayerPosition(place);
    Grow(trunk);
    LookAt(trunk + Vector3::Up());
    Pause(0.5f);
    // The tree has to be on offer first, so that the change below can only come from the berries.
    ASSERT_EQ(Offered(), InteractType::Resource);
    SceneServices().Resolve<IObjectService>().SpawnLoot(EObjectType::Berries, place + Vector3{0.2f, 0, 0.5f});
    Pause(0.5f);
    EXPECT_EQ(Offered(), InteractType::Loot);
    Picture("berries_at_his_feet");
    Interact();
    Pause(0.5f);
    // Once the berries are taken, the tree is offered again without a new look at it.
    EXPECT_EQ(Offered(), InteractType::Resource);
}

/// The second time, the player has begun to fell a tree beside the body.
TEST_F(HandsScenario, ADeadHulkCanBeSearchedAtEveryPartOfItsBody) {
    Load("Station");
    // Both rounds use the same loaded location, so each one removes the enemies at its start and
    // its own tree at its end.
    for (bool isAtWork : {false, true}) {
        SCOPED_TRACE(isAtWork);
        DestroyZombies();
        SetPlayerPosition({-8, 0.1f, 0});
        GameEntity& hulk = GameExtensions::CreateAi(GameWorld(), EEnemyType::T1_Zombie_hulk, {-8, 0, 2.6f});
        hulk.ReplaceRotation(Quaternion::Euler(0, 180, 0));
        Pause(0.3f);
        hulk.ReplaceAiWakeCount(9);
        Contexts::sharedInstance().attribute().GetEntityWithUid(hulk.uid())->ReplaceHealth(0);
        // Waits for the body to come down before the tree is planted beside it and the parts are
        // looked at.
        Pause(3);
        Vector3 trunk{-6.8f, 0, 1.4f}; // not straight ahead
        GameEntity& tree = Grow(trunk);
        // One attack starts the work on the tree, which must not keep hold of the player when the
        // look moves to the body.
        if (isAtWork) {
            LookAt(trunk + Vector3::Up());
            Attack();
            Pause(2);
        }
        // Goes through the points that can be aimed at, and the body must be offered at each of
        // them, not the tree.
        for (auto& part : hulk.targetPoints()) {
            LookAt(part->Position());
            Pause(0.5f);
            Picture("dead_hulk_" + part->GetObject().Name());
            EXPECT_EQ(Offered(), InteractType::DropContainer) << part->GetObject().Name();
        }
        tree.isDestroyed(true);
    }
}

/// The note is on top of the box that it is about.
TEST_F(HandsScenario, TheBoxBelowAReadNoteIsOffered) {
    Load("FishermanVillage");
    DestroyZombies();
    SceneObject& sheet = *InScenes().FindObject("4.2.5 Third container_Note");
    Vector3 place = sheet.GetTransform().Position();
    // The note lies on top of the box, so the player is placed 1 lower and 1.2 to the side.
    SetPlayerPosition(place + Vector3{-1.2f, -1, 0});
    LookAt(place);
    Pause(0.5f);
    EXPECT_EQ(Offered(), InteractType::Note);
    // Marks the note as read without opening it. The player neither moves nor turns, so the new
    // offer comes from this alone.
    sheet.Get<ANoteView>()->LinkedEntity()->isInspected(true);
    Pause(0.5f);
    EXPECT_EQ(Offered(), InteractType::DropContainer);
}

} // namespace
