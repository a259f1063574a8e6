// Stealth and senses, explosions, and what commands create.
#include "building/construction_settings.h"
#include "enemies/enemy_settings.h"
#include "engine/audio/heard_audio.h"
#include "engine/math/fake_random.h"
#include "items/loot.h"
#include "model/body_parts.h"
#include "model/buff_action.h"
#include "model/components/burning_buff.h"
#include "model/components/enemy_spawn_point.h"
#include "model/components/phase_settings.h"
#include "model/components/range.h"
#include "model/components/standard.h"
#include "model/game.h"
#include "model/records/constructions_map.h"
#include "model/records/enemy_type.h"
#include "model/records/object_type.h"
#include "model/records/phase_settings.h"
#include "model/records/player_parameters.h"
#include "model/systems/action_commands.h"
#include "player/player_harness.h"
#include "vitals/buff_commands.h"

#include <gtest/gtest.h>

namespace {

// The world runs the systems named here, and the tests drive them by adding commands and letting
// frames pass. `world` must stay the first member, because the references below it are initialised
// from it.
struct WorldActionsTest : testing::Test {
    PlayerWorld world{{"scheduler.cpp", "EngineTimeProvider", "ApplyBuffSystem", "RecalculateStealthSystem",
                       "AiRecalculateRadiusesSystem", "AiRecalculateSpeedSystem", "IncendiaryExplosionSystem",
                       "FragExplosionSystem", "BurningInAreaSystem", "SpawnEnemySystem"}};
    GameContext& game = world.contexts.game();
    ActionContext& action = world.contexts.action();
    GameEntity& player = world.body;
    FakeRandom random{0};
    HeardAudio audio;

    // The aggressive radius of 16 is more than half the passive radius of 20, so the cap at half
    // is what decides the expected values in the test of the radii.
    WorldActionsTest() {
        world.Table<IPlayerGameParameters>(R"({ "stealthBonusInStealthMode": 20, "stealthPenaltyIfOverloaded": 15 })");
        world.Table<IZombieSettingsBase>(
            R"({ "settings": [{ "enemyType": "T1_Zombie_fast", "passiveDetectionRadius": 20, "aggressiveDetectionRadius": 16 }] })");
        world.Table<IConstructionsBase>(
            R"({ "constructions": [["WoodenFloor", 250, "Floor", "Wall", "Structure"], ["BarbedWire", 60, "Floor", "Pillar", "Furniture"]] })");
        world.container->Bind<IRandomProvider>().FromInstance(random);
        world.container->Bind<IVzAudio>().FromInstance(audio);
        world.Frames();
    }
    // Makes a bare enemy without attributes, legs or owner. A test that needs attributes or legs
    // creates them itself under the same `Uid`, by which the systems find them.
    GameEntity& Enemy(const Vector3& position = {}) {
        GameEntity& enemy = game.CreateEntity();
        enemy.AddUid(UidGenerator::Next());
        enemy.isAi(true);
        enemy.AddEnemyType(EEnemyType::T1_Zombie_fast);
        enemy.AddPosition(position);
        return enemy;
    }
};

} // namespace

// Basic stealth of 10 and the buff of 5 give 15. Stealth mode adds 20, which makes 35, and
// overload takes 15 away, which leaves 20. Overload without stealth mode gives 15 - 15 = 0.
TEST_F(WorldActionsTest, StealthIsTheSumOfBonusesAndPenalties) {
    player.AddBasicStealth(10);
    BuffActionExtensions::ApplyBuff(world.contexts.buffAction(), world.player,
                                    std::make_shared<StealthBuffModel>("Soft soles", 5.f));
    world.Frames();
    // Only the first tuple spells out its type. The others are converted to it, so their whole
    // numbers become floats.
    for (auto [inStealth, isOverloaded, stealth] :
         {std::tuple(false, false, 15.f), {true, false, 35}, {true, true, 20}, {false, true, 0}}) {
        player.isStealthMode(inStealth);
        player.isOverloaded(isOverloaded);
        ActionExtensions::RecalculateStealth(action);
        world.Frames();
        EXPECT_EQ(player.stealth(), stealth);
    }
}

// Sight is 100 minus stealth, or 150 minus stealth for a hurt enemy, never below 0, and divided by
// 100. At stealth 120 and health 40 it is 0.3, so the passive radius is 0.3 * 20 = 6. The
// aggressive one would be 0.3 * 16 = 4.8, but is held to half the passive radius, 3.
TEST_F(WorldActionsTest, EnemiesNoticeASneakingPlayerLater) {
    GameEntity& enemy = Enemy();
    AttributeEntity& attributes = world.contexts.attribute().CreateEntity();
    // The system looks up attributes by the enemy's `Uid` and gives up without them, so the enemy
    // would get no radii at all.
    attributes.AddUid(enemy.uid());
    HealthVital::All(attributes, 50);
    struct Case {
        float stealth, health, passive, aggressive;
    };
    for (auto [stealth, health, passive, aggressive] :
         {Case{0, 50, 20, 10}, {50, 50, 10, 5}, {50, 40, 20, 10}, {100, 50, 0, 0}, {120, 40, 6, 3}, {200, 40, 0, 0}}) {
        player.ReplaceStealth(stealth);
        // Only the current health changes. The maximum stays at 50, so 40 counts as hurt and 50
        // does not.
        attributes.ReplaceHealth(health);
        ActionExtensions::RecalculateAiRadiuses(action, enemy.uid());
        world.Frames();
        EXPECT_FLOAT_EQ(enemy.aiPassiveRadius(), passive) << stealth;
        EXPECT_FLOAT_EQ(enemy.aiAggressiveRadius(), aggressive) << stealth;
    }
}

// Useless legs take 3 off the speed: 4 - 3 = 1. Near death the base is 2, and 2 - 3 is held at 0
// instead of going negative. A waking enemy stands still even with sound legs.
TEST_F(WorldActionsTest, HurtLegsAndNearDeathSlowAnEnemyDown) {
    AiPhaseSettingsVo phase;
    phase.Speed = 4;
    phase.SpeedNearDeath = 2;
    phase.DamagedLegsSpeedPenalty = 3;
    GameEntity& enemy = Enemy();
    enemy.AddAiPhaseSettings(phase);
    BodyPartsEntity& parts = world.contexts.bodyParts().CreateEntity();
    parts.AddUid(enemy.uid());
    // The speed is only worked out anew on a command, so each reading sends one and lets a frame
    // pass first.
    auto speed = [&] {
        ActionExtensions::RecalculateAiSpeed(action, enemy.uid());
        world.Frames();
        return enemy.speed();
    };
    parts.AddLegsHealth(1);
    EXPECT_EQ(speed(), 4);
    parts.ReplaceLegsHealth(0);
    EXPECT_EQ(speed(), 1);
    enemy.isNearDeath(true);
    EXPECT_EQ(speed(), 0);
    parts.ReplaceLegsHealth(1);
    EXPECT_EQ(speed(), 2);
    enemy.isAiWaking(true);
    EXPECT_EQ(speed(), 0);
}

// Damage falls evenly from 30 at the centre to 10 at 5 metres. At 1 metre it is 30 - 20 * 1 / 5 =
// 26, and at 4 metres 30 - 20 * 4 / 5 = 14. The third enemy, at 5.5 metres, and the player, at 10,
// are out of reach.
TEST_F(WorldActionsTest, AFirebombHurtsAndKeepsBurning) {
    player.AddPosition({10, 0, 0});
    GameEntity &near = Enemy({1, 0, 0}), &far = Enemy({4, 0, 0}), &out = Enemy({5.5f, 0, 0});
    action.CreateEntity().AddIncendiaryExplosion(Vector3{}, Range{10, 30}, 5.f, 2.f, BurningBuff{"Fire", 5, 3});
    std::map<Uid, float> damage;
    auto& blows = world.container->Resolve<IBlowService>();
    std::map<Uid, int> burns;
    // Sixty frames of 0.0625 seconds make 3.75 seconds. The step is a power of two, so adding it
    // up brings no rounding error.
    for (int frame = 0; frame < 60; frame++) {
        world.Frames(1, 0.0625f);
        // Damage arrives as a negative `Delta`, so subtracting it gives a positive sum for each
        // target.
        for (auto& [blow, told] : blows.Take()) damage[blow->changeHealth().Target] -= blow->changeHealth().Delta;
        for (BuffActionEntity* burn :
             world.contexts.buffAction().GetGroup(BuffActionMatcher::ApplyBurningBuff()).GetEntities()) {
            burns[burn->applyBurningBuff().Target]++;
            // Marked as destroyed once counted, so that the same command is not counted again in a
            // later frame.
            burn->isDestroyed(true);
        }
    }
    // Comparing the whole map also proves that nobody else was hurt, neither the player nor the
    // enemy out of reach.
    EXPECT_EQ(damage, (std::map<Uid, float>{{near.uid(), 26.f}, {far.uid(), 14.f}}));
    EXPECT_EQ(burns.size(), 2u);
    EXPECT_GE(burns[near.uid()], 2);
    EXPECT_FALSE(burns.contains(out.uid()));
    EXPECT_EQ(world.contexts.scheduler().Count(), 0);
}

TEST_F(WorldActionsTest, AFireEndsTogetherWithItsLocation) {
    GameEntity& place = game.CreateEntity();
    place.AddUid(UidGenerator::Next());
    place.isLocation(true);
    // This enemy has no owner, so it does not belong to the location and still stands in the fire
    // after the location is gone. The zero counts below therefore come from the fire, not from a
    // lack of targets.
    Enemy();
    action.CreateEntity().AddBurningInArea(Vector3{}, 5.f, 10.f, BurningBuff{"Fire", 5, 3});
    // Counts the burn commands of the next 40 frames, which is 2.5 seconds, and removes them, so
    // each call starts from nothing.
    auto burns = [&] {
        int count = 0;
        for (int frame = 0; frame < 40; frame++) {
            world.Frames(1, 0.0625f);
            for (BuffActionEntity* burn :
                 world.contexts.buffAction().GetGroup(BuffActionMatcher::ApplyBurningBuff()).GetEntities()) {
                burn->isDestroyed(true);
                count++;
            }
        }
        return count;
    };
    EXPECT_GE(burns(), 2);
    place.Destroy();
    EXPECT_EQ(burns(), 0) << "the fire burns between two locations";
    GameEntity& next = game.CreateEntity();
    next.AddUid(UidGenerator::Next());
    next.isLocation(true);
    EXPECT_EQ(burns(), 0) << "the fire burns in the next location";
}

// Three requests meet a count of 2. The first two each use up one, and the third must neither
// create an enemy nor push the count to -1.
TEST_F(WorldActionsTest, ALocationNeverExceedsItsNumberOfEnemies) {
    GameEntity& oasis = game.CreateEntity();
    oasis.AddUid(UidGenerator::Next());
    oasis.AddEnemyCount(2);
    oasis.AddSpawnEnemyPoints({EnemySpawnPoint{}});
    for (int i = 0; i < 3; i++) {
        action.CreateEntity().AddSpawnEnemy(oasis.uid());
        world.Frames();
    }
    EXPECT_EQ(oasis.enemyCount(), 0);
    EXPECT_EQ(game.GetEntitiesWithOwner(oasis.uid()).Count(), 2);
}

TEST_F(WorldActionsTest, EnemiesDoNotAppearInsideConstructions) {
    GameEntity &oasis = game.CreateEntity(), &ground = game.CreateEntity();
    for (GameEntity* place : {&oasis, &ground}) place->AddUid(UidGenerator::Next());
    // Nine is well above the three requests made below, so a missing enemy can only be due to the
    // constructions.
    oasis.AddEnemyCount(9);
    oasis.AddSpawnEnemyPoints({EnemySpawnPoint{{}, {0, 0, 0}}, EnemySpawnPoint{{}, {12, 0, 0}}});
    ground.AddPosition({});
    ground.isConstructionContainer(true);
    ground.isOnGround(true);
    // Requests one more enemy, but returns the places of all that have come so far. The sizes add
    // up: 1, then 2, and still 2 once both points are blocked.
    auto comers = [&] {
        std::vector<float> places;
        action.CreateEntity().AddSpawnEnemy(oasis.uid());
        world.Frames();
        for (GameEntity* enemy : game.GetEntitiesWithOwner(oasis.uid())) places.push_back(enemy->position().x);
        return places;
    };
    auto build = [&](int x, EObjectType type) {
        GameEntity& piece = game.CreateEntity();
        piece.AddPlace(ConstructionPlace{x, 0, 0});
        piece.AddParent(ground.uid());
        piece.AddObjectType(type);
    };
    // The floor covers the point at 0, so the first enemy has to come at 12.
    build(0, EObjectType::WoodenFloor);
    EXPECT_EQ(comers(), (std::vector{12.f}));
    build(24, EObjectType::BarbedWire);
    EXPECT_EQ(comers().size(), 2u) << "no enemy appears where there is a trap";
    // Place 24 lies over the point at 12. The barbed wire there let an enemy in, but a floor
    // closes this last free point.
    build(24, EObjectType::WoodenFloor);
    EXPECT_EQ(comers().size(), 2u) << "an enemy appears inside a construction";
}
