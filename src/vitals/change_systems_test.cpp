/*
 * Runs the change and damage systems in a small world with a player and an enemy, and checks the
 * attributes after whole frames. Tests create commands or strike blows, advance the world with
 * `Frames`, then read the entity, because nothing changes until the systems have run. The enemy
 * serves as the contrast in rules that are meant for the player alone.
 */
#include "model/components/virtual_balance_source.h"
#include "model/game.h"
#include "model/signal.h"
#include "player/player_harness.h"
#include "vitals/attribute_commands.h"

#include <gmock/gmock.h>

using namespace AttributeActionExtensions;
using testing::ElementsAre;

namespace {

// `world` must be declared first, as the references below are taken from it.
struct ChangeSystemsTest : testing::Test {
    PlayerWorld world{{"damage.cpp", "change_systems.cpp"}};
    AttributeActionContext& actions = world.contexts.attributeAction();
    AttributeEntity& player = world.Attributes();
    AttributeEntity& enemy = world.contexts.attribute().CreateEntity();
    IBlowService& blows = world.container->Resolve<IBlowService>();

    ChangeSystemsTest() {
        // Commands and blows name their target by uid, so the enemy needs one before it can be
        // hurt.
        enemy.AddUid(UidGenerator::Next());
        PlayerWorld::Whole(enemy);
        world.Frames();
    }
};

} // namespace

TEST_F(ChangeSystemsTest, ChangesInAFrameAreAddedUpAndLimited) {
    for (auto [delta, health] : {std::pair(-12.f, 88.f), {25, 100}, {-200, 0}, {7, 7}}) {
        // The parts add up to `delta`: -10 - 5 + 3 is -12. The last row shows that they are summed
        // before the limit: from 0, the sum 7 gives 7, but limiting after each part would give 22.
        for (float part : {-10.f, -5.f, 15 + delta}) ChangeHealth(actions, enemy.uid(), part);
        world.Frames();
        EXPECT_EQ(enemy.health(), health);
        // An emptied enemy stays at 0, so that the last row starts there.
        enemy.ReplaceHealth(health ? 100 : 0);
    }
    EXPECT_EQ(actions.Count(), 0);
}

TEST_F(ChangeSystemsTest, AValueFollowsItsActiveMaximum) {
    ChangeActiveMaxThirst(actions, world.player, -30);
    world.Frames();
    EXPECT_EQ(player.activeMaxThirst(), 70);
    EXPECT_EQ(player.thirst(), 70);
    // 70 - 30 would be 40, but the limit is 50, and thirst falls to 50 with it.
    ChangeActiveMaxThirst(actions, world.player, -30);
    world.Frames();
    EXPECT_EQ(player.activeMaxThirst(), 50) << "half of it always remains";
    ChangeActiveMaxThirst(actions, world.player, 90);
    // Thirst goes from 50 to 70. If it were changed before the maximum, it would be held at 50.
    ChangeThirst(actions, world.player, 20);
    world.Frames();
    EXPECT_EQ(player.activeMaxThirst(), 100);
    EXPECT_EQ(player.thirst(), 70) << "the active maximum is raised first";
}

TEST_F(ChangeSystemsTest, ArmourReducesOnlyBlows) {
    ArmorVital::All(enemy, 8);
    Uid uid = enemy.uid();
    struct Case {
        float blow, drain, health;
    };
    // Armour of 8 swallows the blow of 5 and leaves 12 of the 20, while the drain of 5 reaches
    // health in full: 100 - 12 - 5 is 83.
    for (auto [blow, drain, health] : {Case{5, 0, 100}, {20, 0, 88}, {0, 5, 95}, {20, 5, 83}}) {
        enemy.ReplaceHealth(100);
        if (blow) blows.Strike(uid, blow);
        if (drain) ChangeHealth(actions, uid, -drain);
        world.Frames();
        EXPECT_EQ(enemy.health(), health);
    }
    EXPECT_EQ(enemy.armor(), 8);

    auto told = world.contexts.signal().GetGroup(SignalMatcher::SignalDamage());
    auto heard = [&](float blow) {
        blows.Strike(uid, blow, &world.body);
        world.Frames();
        float damage = told.GetSingleEntity()->signalDamage().Damage;
        // Removes the report, so that the next call finds only its own.
        told.GetSingleEntity()->Destroy();
        return damage;
    };
    world.body.ReplaceLookDirection({0, 0, 1});
    EXPECT_EQ(heard(20), 12) << "the damage after the armour";
    enemy.ReplaceHealth(36);
    // 124 - 8 is 116, more than the 36 that were left.
    EXPECT_EQ(heard(124), 36) << "all the health that was left";
}

TEST_F(ChangeSystemsTest, WoundsLowerThePlayersMaximumHealth) {
    blows.Strike(world.player, 20);
    blows.Strike(enemy.uid(), 20);
    world.Frames();
    EXPECT_EQ(player.activeMaxHealth(), 90);
    EXPECT_EQ(enemy.activeMaxHealth(), 100);
    // A plain change of health wears the maximum down too, not just a blow, but it stops at 40.
    ChangeHealth(actions, world.player, -1000);
    world.Frames();
    EXPECT_EQ(player.activeMaxHealth(), 40);
}

TEST_F(ChangeSystemsTest, DamageToAKnockedDownPlayerLowersTheMaximum) {
    world.body.isPlayerKnocked(true);
    for (AttributeEntity* entity : {&player, &enemy}) ChangeHealth(actions, entity->uid(), -80);
    // The first frame takes 40 from the maximum, and the second takes the 80 passed on by the
    // health system. A standing player would keep 40.
    world.Frames(2);
    EXPECT_EQ(player.activeMaxHealth(), 0) << "half of the wound at once, all of it in the next frame";
    EXPECT_EQ(enemy.activeMaxHealth(), 100);
}

TEST_F(ChangeSystemsTest, ChangesOfCoinsNameTheirSource) {
    std::vector<std::string> told;
    auto hear =
        world.bus.Subscribe<SignalChangeVirtualCurrencyBalance>([&](const SignalChangeVirtualCurrencyBalance& s) {
            told.push_back(Format("{0} {1} {2}", s.Currency, s.Delta, s.Source.Name));
        });
    player.AddCoins(3);
    auto coins = [&](std::string source, int delta) {
        actions.CreateEntity().AddChangeCoins({source, ""}, world.player, delta);
    };
    coins("Quest", 5);
    coins("Store", 1);
    world.Frames();
    EXPECT_EQ(player.coins(), 9);
    // 9 - 20 is limited to 0, and as a loss it adds nothing to `told`.
    coins("Store", -20);
    world.Frames();
    EXPECT_EQ(player.coins(), 0);
    EXPECT_THAT(told, ElementsAre("Coins 6 Quest"));
}

TEST_F(ChangeSystemsTest, OnlyGainedExperienceIsScaled) {
    player.AddExperience(10);
    // The gain of 3 counts as 4, the loss of 3 as 3. A scaled loss would end at 10.
    for (auto [delta, experience] : {std::pair(3, 14), {-3, 11}}) {
        ChangeExperience(actions, world.player, delta);
        world.Frames();
        EXPECT_EQ(player.experience(), experience);
    }
}
