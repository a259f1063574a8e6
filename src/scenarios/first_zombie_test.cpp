// Fights with single enemies, up to the loot.
#include "enemies/enemy_settings.h"
#include "engine/navigation/nav_mesh_agent.h"
#include "model/attribute.h"
#include "model/body_parts.h"
#include "model/components/standard.h"
#include "model/container_item.h"
#include "model/contexts.h"
#include "model/game.h"
#include "model/records/enemy_type.h"
#include "model/records/object_type.h"
#include "model/records/weapon_vo.h"
#include "model/signals/prompts.h"
#include "model/tables/tables.h"
#include "player/progress/experience_settings.h"
#include "scenarios/harness/doubles.h"
#include "scenarios/harness/match_play.h"
#include "ui/items/loot_windows.h"
#include "world/game_extensions.h"

namespace {

// Stages fights with single enemies and checks how they attack, fall, get up, take damage and
// leave loot, and also which enemies the village starts with. Substitutes for tables must be in
// place before Load, as the tests set them up first. Health and experience are in a context apart
// from the game entities and are found through the shared uid. A fight equips a weapon with
// TakeInHand and then repeats blows with StrikeUntil until the enemy's state changes.
class FirstZombieTest : public PlayTest {
protected:
    void SubstituteResources() override {
        StartAfresh();
        // The bat is the only default item, so TakeInHand has something known to find.
        ResourceSubstitute::AddSubstitute<IDefaultItemsBase>(
            std::make_shared<Mock::DefaultItemBase>(std::vector<ItemVo>{{EObjectType::BaseballBat, 1}}));
    }

    static Contexts& World() { return Contexts::sharedInstance(); }
    // The uid links the two contexts, so this needs an attribute entity that still exists for it.
    float HealthOf(const GameEntity& who) { return World().attribute().GetEntityWithUid(who.uid())->health(); }
    // Equipping is only requested here and happens as the game runs, hence the wait. The wait
    // accepts anything in hand, so the hands should be empty before the call.
    void TakeInHand(EObjectType type) {
        for (ContainerItemEntity* item :
             World().containerItem().GetGroup(ContainerItemMatcher::ObjectType()).GetEntities())
            if (item->objectType() == type) World().action().CreateEntity().AddEquipItem(item->uid());
        WaitUntil([&] { return Player().hasItemInHands(); }, 2, "a weapon in hand");
    }
    // The condition is tested before each blow, so none is struck if it already holds. If it still
    // does not hold after 20 blows, the test fails. The player aims afresh each time, as the enemy
    // moves.
    void StrikeUntil(const GameEntity& enemy, const std::function<bool()>& holds) {
        for (int blows = 0; !holds(); blows++) {
            if (blows == 20) Fail("The enemy still stands after 20 blows");
            LookAt(enemy);
            Attack();
            Pause(1);
        }
    }
};

TEST_F(FirstZombieTest, AttacksFallsGetsUpAndLeavesLoot) {
    // Gives this type of enemy a container with rags, so that there is loot to take and the body
    // can be emptied.
    ResourceSubstitute::AddSubstitute(Tables::FromJson<IAiContainersBase>(Json::Parse(R"({ "aiContainers": [
        { "enemyTypes": ["T1_Zombie_enduring"], "container": { "name": "Pockets", "capacity": 1, "resources": [["Rags", 1, 1, 1]] } }] })")));
    Load("TestLocation");
    TakeInHand(EObjectType::BaseballBat);
    GameEntity& zombie =
        GameExtensions::CreateAi(GameWorld(), EEnemyType::T1_Zombie_enduring, {0, 0, -5}); // facing the player
    Pause(1);
    LookAt(zombie);
    Picture("zombie_comes");
    WaitUntil([&] { return HealthOf(Player()) < 95; }, 20, "an attack");
    LookAt(zombie);
    Picture("zombie_strikes");

    // The first fall is not a real death: the enemy is only marked as fake dead and gets up again.
    StrikeUntil(zombie, [&] { return zombie.isFakeDead(); });
    Pause(1);
    Picture("zombie_down");
    // The count alone does not show that the enemy has finished getting up, so both conditions are
    // needed before the second round of blows.
    WaitUntil([&] { return zombie.aiWakeCount() == 1 && !zombie.isAiWaking(); }, 15, "the enemy back on its feet");
    StrikeUntil(zombie, [&] { return zombie.isDead(); });
    Pause(2);
    Picture("zombie_dead");
    auto& services = SceneServices();
    // The expected experience has two parts, one for this type of enemy and one for any kill. The
    // comparison is exact, so a bonus from elsewhere would fail it.
    int reward =
        services.Resolve<IExperienceByKillBase>().GetExperienceByEnemyKill(EEnemyType::T1_Zombie_enduring)->Experience +
        services.Resolve<IExperienceByActionBase>().GetExperienceByAction(EPlayerAction::EnemyKill);
    EXPECT_EQ(World().attribute().GetEntityWithUid(Player().uid())->experience(), reward)
        << "a surprise kill would earn more";

    SetPlayerPosition(zombie.position() + Vector3{0, 0, 1.2f});
    LookAt(zombie.position());
    Pause(1);
    Picture("zombie_loot");
    InteractWithContainer();
    Pause(1);
    AssertUiViewActive<DropContainerPanelView>();
    Press("[DropContainer] Button - TakeAll");
    Press("[CloseView] Button - Close");
    Picture("zombie_looted");
    ObjectInactive("[InteractView] Button - Interact"); // the body is empty
    // The loot is an entity of its own, found through its owner, the dead enemy. Once emptied, it
    // must have no container left.
    GameEntity& loot = **GameWorld().GetEntitiesWithOwner(zombie.uid()).begin();
    EXPECT_FALSE(World().container().GetEntityWithUid(loot.uid()));
}

TEST_F(FirstZombieTest, TheWarningThatEnemiesGetUpAppearsTwice) {
    Load("TestLocation");
    std::vector<std::string> told;
    auto ear = SceneServices().Resolve<SignalBus>().Subscribe<SignalInfoMessage>(
        [&](const SignalInfoMessage& signal) { told.push_back(signal.Message); });
    // Creates an enemy, brings its health to 0 and returns the number of messages that arrived.
    // The exchange empties the list, so each call counts only its own, and the enemy is removed
    // before the next one comes.
    auto fell = [&](EEnemyType type) {
        GameEntity& zombie = GameExtensions::CreateAi(GameWorld(), type, InFront(5));
        Pause(0.2f);
        World().attribute().GetEntityWithUid(zombie.uid())->ReplaceHealth(0);
        Pause(0.2f);
        zombie.isDestroyed(true);
        return static_cast<int>(std::exchange(told, {}).size());
    };
    EXPECT_EQ(fell(EEnemyType::T1_Zombie_simple), 0) << "this type does not get up";
    // The order of these calls matters: the third enemy of this type gets no warning because the
    // first two had one each.
    EXPECT_EQ(fell(EEnemyType::T1_Zombie_enduring), 1);
    EXPECT_EQ(fell(EEnemyType::T1_Zombie_enduring), 1);
    EXPECT_EQ(fell(EEnemyType::T1_Zombie_enduring), 0);
    EXPECT_EQ(fell(EEnemyType::T1_Zombie_bear), 1) << "Bear gets up more than once and needs a warning each time";
}

TEST_F(FirstZombieTest, ADeadEnemyCanBeSearchedOnceItHasFallen) {
    Load("TestLocation");
    GameEntity& zombie = GameExtensions::CreateAi(GameWorld(), EEnemyType::T1_Zombie_simple, {0, 0, 1.5f});
    Pause(0.5f);
    LookAt(zombie.position());
    // The body is tested 0.8 seconds after this, when it cannot be searched yet, and again at 1.3
    // seconds, when it can.
    World().attribute().GetEntityWithUid(zombie.uid())->ReplaceHealth(0);
    Pause(0.8f);
    EXPECT_TRUE(zombie.isDead());
    EXPECT_FALSE(zombie.isInteracting());
    Pause(0.5f);
    EXPECT_TRUE(zombie.isInteracting());
}

TEST_F(FirstZombieTest, DamageDependsOnTheBodyPart) {
    // Replaces the bat that SubstituteResources has already added.
    ResourceSubstitute::ReplaceSubstitute<IDefaultItemsBase>(
        std::make_shared<Mock::DefaultItemBase>(std::vector<ItemVo>{{EObjectType::Ak47, 1}}));
    // Both ends of the range are 5, so the damage does not vary and the test can calculate with
    // exactly 5.
    ResourceSubstitute::ReplaceSubstitute(Tables::FromJson<IWeaponBase>(
        Json::Parse(R"({ "weapons": [["Ak47", "Range", [5, 5], 50, 1, 0, 1, 2, 0]] })", "test")));
    Load("TestLocation");
    TakeInHand(EObjectType::Ak47);
    auto& settings = SceneServices().Resolve<IZombieSettingsBase>().Get(EEnemyType::T1_Zombie_simple);
    // The number is the index of the target point to aim at, paired with the body part that a shot
    // there must hit.
    for (auto [bone, hit] :
         {std::pair{0, EHitboxHitInfo::Head}, std::pair{1, EHitboxHitInfo::Torso}, std::pair{2, EHitboxHitInfo::Leg}}) {
        GameEntity& zombie =
            GameExtensions::CreateAi(GameWorld(), EEnemyType::T1_Zombie_simple, {0, 0, 8}); // facing away
        Pause(1);
        float health = HealthOf(zombie);
        LookAt(zombie.targetPoints()[bone]->Position());
        Attack(0.1f);
        Pause(0.2f);
        // With a multiplier of 0.75, for example, 5 * 0.75 is 3.75 and the enemy must lose 4.
        EXPECT_EQ(health - HealthOf(zombie), RoundToInt(5 * settings.GetDamageMultiplier(hit)))
            << static_cast<int>(hit);
        // Compares two truths: a shot at the leg must lower the health of the legs, and one at the
        // head or torso must leave it full.
        EXPECT_EQ(World().bodyParts().GetEntityWithUid(zombie.uid())->legsHealth() < settings.legsMaxHealth,
                  hit == EHitboxHitInfo::Leg);
        // The next enemy appears at the same place, so this one has to be gone first.
        zombie.isDestroyed(true);
        Pause(1);
    }
}

TEST_F(FirstZombieTest, TheVillageHasEnemies) {
    Load("FishermanVillage");
    auto enemies = GameWorld().GetGroup(GameMatcher::Ai());
    // One enemy exists as an entity after loading, while the location's own count is 19.
    EXPECT_EQ(enemies.Count(), 1);
    EXPECT_EQ(GameWorld().locationEntity()->enemyCount(), 19);
    for (GameEntity* enemy : enemies) {
        EXPECT_TRUE(enemy->hasLink() && enemy->navMeshAgent()->IsOnNavMesh());
        EXPECT_GT(Distance(enemy->position(), Player().position()), 20);
    }
    GameEntity& one = **enemies.GetEntities().begin();
    // Puts the player 4 metres ahead of the enemy, where it is looking, so that the picture shows
    // it from the front.
    SetPlayerPosition(one.position() + one.lookDirection() * 4);
    Pause(0.5f);
    LookAt(one);
    Picture("village_zombie");
}

} // namespace
