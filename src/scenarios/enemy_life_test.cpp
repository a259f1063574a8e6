/*
 * Follows single enemies through longer stretches of the running game: wandering, hunting and
 * giving up, wearing down an idle player, fighting on with shot legs, and dying or feigning death.
 * The tests give orders through the world, the noise service and attribute commands, then wait for
 * the enemy's own flags to change. Health is kept on an attribute entity with the same uid as the
 * game entity. Each wait has a limit in seconds, so these limits also state how fast an enemy must
 * react.
 */
#include "enemies/noises.h"
#include "engine/render/model.h"
#include "model/attribute.h"
#include "model/body_parts.h"
#include "model/contexts.h"
#include "model/game.h"
#include "model/records/enemy_type.h"
#include "model/records/object_type.h"
#include "model/records/weapon_vo.h"
#include "model/tables/tables.h"
#include "scenarios/harness/doubles.h"
#include "scenarios/harness/match_play.h"
#include "vitals/attribute_commands.h"
#include "world/game_extensions.h"
#include "world/model_view.h"

namespace {

class EnemyLifeTest : public PlayTest {
protected:
    void SubstituteResources() override { StartAfresh(); }

    void WaitUntilNear(const GameEntity& enemy, const Vector3& place, float seconds) {
        WaitUntil([&] { return Distance(enemy.position(), place) < 1.2f; }, seconds,
                  Format("an enemy at {0}, {1}", place.x, place.z));
    }
    static AttributeEntity& Attributes(const GameEntity& entity) {
        return *Contexts::sharedInstance().attribute().GetEntityWithUid(entity.uid());
    }
    float Health() { return Attributes(Player()).health(); }
};

TEST_F(EnemyLifeTest, AnEnemyWandersThenHuntsThePlayerThenGivesUp) {
    Load("TestLocation");
    FakeMoveForward(); // enemies do nothing until the player has moved
    Pause(0.2f);
    FakeMoveStop();
    Vector3 home{0, 0, 25};
    GameEntity& enemy = GameExtensions::CreateAi(GameWorld(), EEnemyType::T1_Zombie_simple, home);
    WaitUntil([&] { return Distance(enemy.position(), home) > 1; }, 40, "the enemy wandering about");

    // The noise is about 8.9 m away, and the enemy has 9 seconds to come within 1.2 m of it. It
    // must go there without a target, as it has merely heard something.
    Vector3 noise = enemy.position() + Vector3{8, 0, 4};
    SceneServices().Resolve<INoiseService>().CreateNoise(noise, ENoiseType::RockThrow);
    WaitUntilNear(enemy, noise, 9);
    EXPECT_FALSE(enemy.hasTarget());

    // Puts the player 5 m ahead in the enemy's line of sight, so he should be noticed almost at
    // once.
    SetPlayerPosition(enemy.position() + enemy.lookDirection() * 5);
    WaitUntil([&] { return enemy.hasTarget(); }, 0.5f, "the enemy noticing the player");
    WaitUntil([&] { return enemy.hasAiAttack(); }, 6, "the enemy's attack");
    Picture("zombie_strikes");
    EXPECT_GT(Distance(enemy.position(), Player().position()), 0.7f) << "the enemy overlaps the player";
    float healthy = Health();
    WaitUntil([&] { return Health() < healthy - 1; }, 6, "the player's wound");

    // The player vanishes from reach. The enemy must remember him for at least a second and forget
    // him within about eight.
    SetPlayerPosition({0, 0, -5});
    Pause(1);
    EXPECT_TRUE(enemy.hasTarget()) << "the enemy has given up too early";
    WaitUntil([&] { return !enemy.hasTarget(); }, 7, "the enemy giving up");
    // Having given up, the enemy first stands still for two seconds and then wanders again, which
    // shows that it returns to its first state.
    Vector3 here = enemy.position();
    Pause(2);
    EXPECT_LT(Distance(enemy.position(), here), 0.1f);
    WaitUntil([&] { return Distance(enemy.position(), here) > 1; }, 40, "the enemy wandering on");
}

/// The types that appear one at a time in harmless locations.
class HarmlessEnemyTest : public EnemyLifeTest, public testing::WithParamInterface<EEnemyType> {};

/// A longer test would not notice a death, as dead players are soon revived with full health.
TEST_P(HarmlessEnemyTest, AnEnemyDoesNotKnockDownAnIdlePlayerWithinThirtySeconds) {
    Load("TestLocation");
    FakeMoveForward();
    Pause(0.2f);
    FakeMoveStop();
    GameEntity& enemy = GameExtensions::CreateAi(GameWorld(), GetParam(), InFront(3));
    Pause(0.2f);
    enemy.ReplaceTarget(Player().uid());
    // The thirty seconds count from the first real wound, so the enemy's approach does not shorten
    // them.
    WaitUntil([&] { return Health() < 90; }, 30, "the player's wound");
    Pause(30);
    EXPECT_GT(Health(), 0);
}
// The last argument names each case after its enemy type. These names must be unique and free of
// characters that GoogleTest does not accept.
INSTANTIATE_TEST_SUITE_P(, HarmlessEnemyTest,
                         testing::Values(EEnemyType::T1_Zombie_simple, EEnemyType::T1_Zombie_simple2,
                                         EEnemyType::T1_Zombie_simple3, EEnemyType::T1_Zombe_crawler),
                         [](auto& kind) { return std::string(NameOf(kind.param)); });

TEST_F(EnemyLifeTest, AnEnemyAttacksAPlayerWhoShotItsLegs) {
    ResourceSubstitute::AddSubstitute<IDefaultItemsBase>(
        std::make_shared<Mock::DefaultItemBase>(std::vector<ItemVo>{{EObjectType::Revolver, 1}}));
    ResourceSubstitute::AddSubstitute(Tables::FromJson<IWeaponBase>( // never critical, which would kill the enemy
        Json::Parse(R"({ "weapons": [["Revolver", "Range", [26, 34], 45, 0.9, 1, 1, 2, 0]] })")));
    Load("TestLocation");
    FakeMoveForward();
    Pause(0.2f);
    FakeMoveStop();
    GameEntity& enemy = GameExtensions::CreateAi(GameWorld(), EEnemyType::T1_Zombie_simple, InFront(15));
    Pause(1);
    // Aims anew for each shot, as the enemy moves in between. Both must reach the legs: their
    // health has to be 0 while the enemy still lives and attacks.
    for (int shot = 0; shot < 2; shot++) {
        LookAt(enemy.targetPoints()[2]->Position());
        Attack();
        Pause(1);
    }
    EXPECT_TRUE(enemy.isNearDeath());
    EXPECT_EQ(Contexts::sharedInstance().bodyParts().GetEntityWithUid(enemy.uid())->legsHealth(), 0);
    WaitUntil([&] { return enemy.hasAiAttack(); }, 18, "the enemy's attack");
}

TEST_F(EnemyLifeTest, AFallenEnemyDiesIfItBurns) {
    Load("TestLocation");
    GameEntity& enemy =
        GameExtensions::CreateAi(GameWorld(), EEnemyType::T1_Zombie_enduring, {0, 0, 10}); // this type gets up once
    Pause(1);
    // Goes through the attribute commands like other damage, with a loss far above the health of
    // an ordinary enemy.
    auto burn = [&] {
        AttributeActionExtensions::ChangeHealth(Contexts::sharedInstance().attributeAction(), enemy.uid(), -1000);
    };
    burn();
    Pause(1);
    EXPECT_TRUE(enemy.isFakeDead());
    // The second burn strikes while the enemy lies feigning death. When that state ends it must be
    // dead and not getting up, although its type could rise once.
    burn();
    WaitUntil([&] { return !enemy.isFakeDead(); }, 10, "the enemy stirring");
    Pause(0.2f);
    EXPECT_TRUE(enemy.isDead());
    Pause(4);
    Picture("zombie_burnt");
}

TEST_F(EnemyLifeTest, BoilsGlowUntilTheEnemyIsDead) {
    Load("TestLocation");
    GameEntity& enemy = GameExtensions::CreateAi(GameWorld(), EEnemyType::T1_Inf_Zombe_crawler, {0, 0, 10});
    Pause(1);
    auto pieces = enemy.modelView()->GetObject().GetAllInChildren<Model>();
    // Finds the piece by its mesh name. The list must stay alive to the end, as the iterator into
    // it is used again after the second death.
    auto boils = std::ranges::find(pieces, "boils", &Model::mesh);
    ASSERT_TRUE(boils != pieces.end());
    Attributes(enemy).ReplaceHealth(0);
    Pause(1);
    // The paint stays unset while death is feigned, so a player can tell that the enemy will rise.
    // It must be set after the real death.
    EXPECT_TRUE(enemy.isFakeDead() && !(*boils)->paint) << "the body looks dead, but will get up again";
    WaitUntil([&] { return !enemy.isFakeDead() && !enemy.isAiWaking(); }, 20, "the enemy getting up");
    Attributes(enemy).ReplaceHealth(0);
    Pause(1);
    EXPECT_TRUE(enemy.isDead() && (*boils)->paint);
}

} // namespace
