/*
 * Plays the attack code in a small world of box colliders and reads the outcome from the records
 * it leaves behind. The fixture sets up player and enemy, Hold puts a weapon in the player's
 * hands, and Attack raises the execute flag, runs the frames and turns the health and wear changes
 * into a text such as "10 worn". It then destroys those records, so one case can attack many
 * times. Within a case the scene carries over from step to step, so the order of the steps
 * matters.
 */
#include "combat/attack_services.h"
#include "combat/weapon_settings.h"
#include "engine/container/named_services.h"
#include "engine/data/text.h"
#include "engine/math/fake_random.h"
#include "engine/physics/collider.h"
#include "engine/scene/camera.h"
#include "model/action.h"
#include "model/attribute_action.h"
#include "model/body_parts_action.h"
#include "model/components/hits.h"
#include "model/components/weapon_vo.h"
#include "model/container_action.h"
#include "model/records/enemy_type.h"
#include "model/records/object_type.h"
#include "model/screen/hud_panels.h"
#include "model/tables/tables.h"
#include "world/layer_masks.h"
#include "world/linkable.h"
#include "world/player_camera_holder.h"
#include "world/ray_cast_provider.h"
#include "world/world_harness.h"

#include <gtest/gtest.h>

namespace {

struct Crosshair : IWeaponCrosshairHandler {
    std::string told;
    void Initialize(InteractLinkableCrosshair&) override {}
    void OnShoot() override { told += "shoot;"; }
    void OnHit() override { told += "hit;"; }
};

// Gives the body the key under which the enemy is registered, so that a hit on its colliders can
// be traced back to the entity.
struct BodyView final : Component, IObjectHash {
    int64_t Hash() const override { return GetTransform().InstanceId(); }
};

/// The player looks along z, from a height of 1.5 m. An enemy stands 1.5 m ahead.
struct AttacksTest : testing::Test {
    WorldHarness world{{"PlayerBeginAttackSystem", "PlayerExecuteAttackSystem", "WeaponCrosshairSystem"}};
    GameContext& game = world.game;
    Scenes& scenes = world.engine.scenes;
    Transform& eyes = scenes.Create("Camera").GetTransform();
    FakeRandom random{0}; // weapons do their least damage
    Crosshair crosshair;
    SceneObject& body = scenes.Create("Enemy");
    GameEntity& player = game.CreateEntity();
    GameEntity& enemy = game.CreateEntity();

    AttacksTest() {
        Container& container = *world.container;
        container.BindInterfacesAndSelfTo<PlayerCameraHolder>().AsSingle().OnCreated(
            [this](PlayerCameraHolder& holder) { holder.SetCamera(eyes.GetObject().Add<Camera>()); });
        container.BindInterfacesTo<RayCastProvider>().AsSingle();
        container.Bind<Physics>().FromInstance(world.engine.physics);
        container.Bind<IRandomProvider>().FromInstance(random);
        container.Bind<IWeaponCrosshairHandler>().FromInstance(crosshair);
        container.Bind<IZombieSettingsBase>().FromInstance(Tables::FromJson<IZombieSettingsBase>(Json::Parse(
            R"({ "settings": [{ "enemyType": "T1_Zombie_fast", "torsoDamageMultiplier": 1, "headDamageMultiplier": 3, "legsDamageMultiplier": 0.5 }] })")));
        container.Bind<IThrowableSettingsBase>().FromInstance(Tables::FromJson<IThrowableSettingsBase>(
            Json::Parse(R"({ "throwableSettings": [["PrimitiveGrenade", 1, 2, "Grenade", 10, 0]] })")));
        BindServices(container, {"BlowService", "MeleeWeaponService", "RangeWeaponService", "ThrowableWeaponService",
                                 "PlayerAttackService", "MeleeBeginAttackStrategy", "RangeBeginAttackStrategy",
                                 "ThrowableBeginAttackStrategy", "MeleeExecuteAttackStrategy",
                                 "RangeExecuteAttackStrategy", "ThrowableExecuteAttackStrategy"});
        eyes.Position({0, 1.5f, 0});
        player.AddUid(UidGenerator::Next());
        player.isPlayer(true);
        player.AddPosition({});
        player.AddRotation({});
        player.AddLookDirection({});
        player.AddLookPoint(eyes);

        enemy.AddUid(UidGenerator::Next());
        enemy.isAi(true);
        enemy.isAimable(true);
        enemy.AddEnemyType(EEnemyType::T1_Zombie_fast);
        enemy.AddTransform(body.GetTransform());
        container.Resolve<ILinkedEntityRepository>().Add(body.Add<BodyView>().Hash(), enemy);
        // The body takes its place before the parts are made, because Box sets a world position:
        // the parts then sit straight above the body and follow it when it moves or turns. With a
        // size of 0.4, the leg spans heights 0.3 to 0.7, the torso 1.0 to 1.4 and the head 1.5 to
        // 1.9.
        body.GetTransform().Position({0, 0, 1.5f});
        Part("ZombieHead", 1.7f);
        Part("ZombieTorso", 1.2f);
        Part("ZombieLeg", 0.5f);
        world.Frames();
    }
    SceneObject& Part(const char* layer, float height) { return Box(layer, {0, height, 1.5f}, &body); }
    SceneObject& Box(const char* layer, Vector3 at, SceneObject* parent = nullptr) {
        SceneObject& box = scenes.Create(layer, parent);
        box.Layer(Layers::ByName(layer));
        box.GetTransform().Position(at);
        box.Add<BoxCollider>().Size({0.4f, 0.4f, 0.4f});
        return box;
    }
    GameEntity& Hold(const WeaponVo& weapon) {
        GameEntity& entity = game.CreateEntity();
        entity.AddUid(UidGenerator::Next());
        entity.AddWeapon(weapon);
        entity.AddOwner(player.uid());
        player.ReplaceItemInHands(entity.uid());
        return entity;
    }
    /// Returns the damage, and "worn" if the weapon has worn.
    std::string Attack() {
        player.isPlayerExecuteAttack(true);
        world.Frames();
        std::string text;
        for (auto* change :
             world.contexts.attributeAction().GetGroup(AttributeActionMatcher::ChangeHealth()).GetEntities()) {
            EXPECT_EQ(change->changeHealth().Target, enemy.uid());
            text += Format("{0} ", -change->changeHealth().Delta);
            // Destroyed after reading, or the next attack would report this damage again.
            change->Destroy();
        }
        for (auto* change :
             world.contexts.containerAction().GetGroup(ContainerActionMatcher::ChangeItemDurability()).GetEntities()) {
            text += "worn";
            change->Destroy();
        }
        return text;
    }
};

} // namespace

TEST_F(AttacksTest, AnAttackStartsTheReloadTimeOfTheWeapon) {
    // The flags add up, since one player serves all three rounds and nothing lowers them: the
    // throw expects the melee flag as well because the round before it raised that.
    for (auto [type, isMelee, isThrow] : {std::tuple(EWeaponAttackType::Range, false, false),
                                          {EWeaponAttackType::Melee, true, false},
                                          {EWeaponAttackType::Throwable, true, true}}) {
        GameEntity& weapon = Hold({.attackType = type, .reloadTimeSec = 1.5f});
        world.contexts.action().CreateEntity().AddAttack(weapon.uid());
        world.Frames();
        EXPECT_EQ(weapon.countdown().CurrentTimeS, 1.5f);
        EXPECT_EQ(player.isMeleeAttacking(), isMelee);
        EXPECT_EQ(player.isThrowableAttacking(), isThrow);
    }
}

TEST_F(AttacksTest, ABlowHitsNearTargets) {
    GameEntity& bat = Hold({.attackType = EWeaponAttackType::Melee, .damage = {10, 12}, .maxAttackDistance = 2});
    EXPECT_EQ(Attack(), "10 worn");
    player.isStealthMode(true);
    player.AddStealth(50);
    EXPECT_EQ(Attack(), "25 worn") << "from hiding";
    enemy.AddTarget(player.uid());
    EXPECT_EQ(Attack(), "10 worn") << "the enemy has seen the player";
    // Stands between player and enemy: it spans z 1.1 to 1.2, and the enemy's boxes begin at 1.3.
    // Its face of 3 by 3 covers all the body parts.
    SceneObject& wall = Box("Interactable", {0, 1, 1.15f});
    wall.Get<BoxCollider>()->Size({3, 3, 0.1f});
    wall.Get<BoxCollider>()->IsTrigger(true);
    EXPECT_EQ(Attack(), "10 worn") << "the border of a zone is no wall";
    wall.Get<BoxCollider>()->IsTrigger(false);
    for (float distance : {1.15f, 0.6f}) {
        wall.GetTransform().Position({0, 1, distance});
        EXPECT_EQ(Attack(), "") << "through a wall " << distance << " m in front of the player";
    }
    enemy.AddPosition(body.GetTransform().Position());
    // The hand spans z 0.2 to 0.6 and the wall now 0.55 to 0.65, so the hand is within reach on
    // the player's side while the body stays behind the wall.
    SceneObject& hand = Box("ZombieTorso", {0, 1.2f, 0.4f}, &body);
    EXPECT_EQ(Attack(), "") << "a hand that reaches through it";
    hand.Destroy();
    wall.SetActive(false);
    enemy.isFakeDead(true);
    EXPECT_EQ(Attack(), "");
    enemy.isFakeDead(false);
    enemy.isAiWaking(true);
    EXPECT_EQ(Attack(), "");
    EXPECT_FALSE(bat.weaponAttackInfos().front().InteractedInfo) << "a blow without damage shows and sounds like a hit";
    enemy.isAiWaking(false);
    body.GetTransform().Position({0, 0, 3});
    world.Frames();
    EXPECT_EQ(Attack(), "");
}

TEST_F(AttacksTest, ABlowHitsEnemiesOnTheGroundOrUnderTheCrosshair) {
    Hold({.attackType = EWeaponAttackType::Melee, .damage = {10, 12}, .maxAttackDistance = 2});
    Box("Ground", {0, -0.5f, 0}).Get<BoxCollider>()->Size({9, 1, 9});
    // Turned by 90 degrees about x, the body lies along z: height becomes distance, so leg, torso
    // and head lie at about z 0.7, 1.4 and 1.9, 0.15 above the ground.
    body.GetTransform().Place({0, 0.15f, 0.2f}, Quaternion::Euler(90, 0, 0));
    EXPECT_EQ(Attack(), "10 worn");
    body.GetTransform().Place({0.8f, 0, 1.4f}, {}); // the camera looks past the right shoulder
    EXPECT_EQ(Attack(), "10 worn");
    EXPECT_FALSE(world.contexts.action().hasLookTo()) << "the view turns to an enemy that is already visible";
    Box("Default", {0, 1, 0.8f}).Get<BoxCollider>()->Size({5, 3, 0.1f});
    // At x 0.9 to 1.3 and z up to 0.5, the enemy is far from the view direction, yet within reach.
    // This blow lands and also asks for the view to turn.
    body.GetTransform().Position({1.1f, 0, 0.3f}); // at the player's shoulder, both in front of a wall
    EXPECT_EQ(Attack(), "10 worn");
    EXPECT_EQ(world.contexts.action().lookTo().TargetUid, enemy.uid()) << "the view does not turn to the enemy";
    body.GetTransform().Position({0, 0, -1});
    EXPECT_EQ(Attack(), "");
}

TEST_F(AttacksTest, ABlowHitsTheMarkedEnemyNotItsNeighbour) {
    Hold({.attackType = EWeaponAttackType::Melee, .damage = {10, 12}, .maxAttackDistance = 2});
    // This neighbour is a bare collider with no entity of its own. A blow that went to it would
    // give an empty text, so the expected damage shows that the marked enemy was chosen.
    Box("ZombieTorso", {0, 1.4f, 1.2f}); // nearer to the crosshair
    body.GetTransform().Position({0.7f, 0, 1.5f});
    player.AddTarget(enemy.uid());
    EXPECT_EQ(Attack(), "10 worn");
}

TEST_F(AttacksTest, ABlowHitsEnemiesOnEitherSideOfTheCrosshair) {
    // In the plane, the enemy's centre is about 2.19 from the player, from 1.6 and 1.5, and the
    // near corner of its boxes about 1.91. The reach of 2.1 lies between the two.
    Hold({.attackType = EWeaponAttackType::Melee, .damage = {10, 12}, .maxAttackDistance = 2.1f});
    for (float shoulder : {0.8f, -0.8f}) {
        eyes.Position({0, 1.5f, 0});
        SceneObject& camera = scenes.Create("Over the shoulder");
        camera.GetTransform().Position({shoulder, 2, -3.5f});
        world.container->Resolve<PlayerCameraHolder>().SetCamera(camera.Add<Camera>());
        body.GetTransform().Position({shoulder * 2, 0, 1.5f});
        EXPECT_EQ(Attack(), "10 worn") << shoulder;
    }
}

TEST_F(AttacksTest, AShotHitsWhereTheCrosshairPoints) {
    Hold({.attackType = EWeaponAttackType::Range, .damage = {5, 9}, .maxAttackDistance = 50, .count = 1});
    Transform& head = scenes.Create("Head").GetTransform();
    // The look point is 0.6 to the side of the line of sight. A shot parallel to that line would
    // pass the torso, which is 0.2 wide on either side, so the shot has to turn towards what the
    // crosshair marks, near and far.
    head.Position({-0.6f, 1.3f, 0});
    player.ReplaceLookPoint(head);
    eyes.Position({0, 1.2f, 0});
    for (float distance : {1.f, 4.f, 30.f}) {
        body.GetTransform().Position({0, 0, distance});
        EXPECT_EQ(Attack(), "5 worn") << distance;
    }
}

TEST_F(AttacksTest, AShotHitsAnEnemyRightInFrontOfThePlayer) {
    GameEntity& gun =
        Hold({.attackType = EWeaponAttackType::Range, .damage = {5, 9}, .maxAttackDistance = 50, .count = 1});
    Transform& head = scenes.Create("Head").GetTransform();
    head.Position({0, 1.6f, 0});
    player.ReplaceLookPoint(head);
    eyes.Position({0.8f, 2, -3.5f}); // the crosshair points past the enemy
    // The camera looks along x 0.8 and the player stands at x 0. In the second place the boxes end
    // at x -0.05, so a shot straight ahead from the look point would just miss; the hit needs some
    // leeway.
    for (Vector3 place : {Vector3{0, 0, 0.6f}, Vector3{-0.25f, 0, 0.6f}}) {
        body.GetTransform().Position(place);
        EXPECT_EQ(Attack(), "5 worn") << place.x;
    }
    body.GetTransform().Position({-1.2f, 0, 0.6f});
    EXPECT_EQ(Attack(), "worn") << "the shot hits an enemy beside the player";
    body.GetTransform().Place({0, 0.15f, 0.2f}, Quaternion::Euler(90, 0, 0));
    EXPECT_EQ(Attack(), "5 worn") << "the shot misses an enemy at the player's feet";
    eyes.EulerAngles({-20, 0, 0});
    EXPECT_EQ(Attack(), "worn") << "the shot hits an enemy at the feet of a player who looks up";
    eyes.EulerAngles({0, 0, 0});
    player.isFirstPerson(true);
    EXPECT_EQ(Attack(), "worn") << "in first person, the shot hits an enemy beside the crosshair";
    player.isFirstPerson(false);
    body.GetTransform().Place({0, 0, 0.9f}, {});
    // The wall reaches from 0.5 to 1.5 in height, so the head of the enemy shows above it. A z of
    // more than 0.99 in a unit direction is less than about 8 degrees off straight ahead.
    SceneObject& wall = Box("Default", {0, 1, 0.5f});
    wall.Get<BoxCollider>()->Size({3, 1, 0.1f});
    Attack();
    EXPECT_GT(gun.weaponAttackInfos().front().ShotDirection.z, 0.99f)
        << "the shot does not go over the wall in front of the player";
    wall.Destroy();
    SceneObject& shoulder = Box("ZombieTorso", {0.8f, 2, 0.1f}); // of another enemy, in the line of sight
    body.GetTransform().Position({0, 0, 0.6f});
    EXPECT_EQ(Attack(), "5 worn") << "the shot misses the enemy in front of the player";
    shoulder.Destroy();
    body.GetTransform().Position({0, 0, 4});
    // The box spans z -0.15 to 0.25 and heights 1.4 to 1.8, so the shot starts inside it. A ray
    // that begins inside a collider can fail to report it, hence this case.
    Box("ZombieTorso", {0, 1.6f, 0.05f}, &body);
    EXPECT_EQ(Attack(), "5 worn") << "the shot passes through the arm in which it begins";
}

TEST_F(AttacksTest, DamageDependsOnTheBodyPartHit) {
    WeaponVo gun{.attackType = EWeaponAttackType::Range, .damage = {5.2f, 9}, .maxAttackDistance = 30, .count = 2};
    Hold(gun);
    auto aimAt = [&](float height) {
        eyes.LocalRotation(Quaternion::LookRotation(Vector3{0, height, 1.5f} - eyes.Position()));
    };
    // Two pellets of 5.2 are added first and rounded last: torso 10.4 gives 10, head 2 * 15.6 =
    // 31.2 gives 31, leg 2 * 2.6 = 5.2 gives 5. Rounding each pellet would give 32 and 6. At
    // height 4 the shot goes over the head.
    for (auto [height, damage] : {std::pair(1.2f, "10 worn"), {1.7f, "31 worn"}, {0.5f, "5 worn"}, {4.f, "worn"}}) {
        aimAt(height);
        EXPECT_EQ(Attack(), damage) << height;
    }
    auto legs = world.contexts.bodyPartsAction().GetGroup(BodyPartsActionMatcher::ChangeLegsHealth());
    ASSERT_EQ(legs.Count(), 2);
    EXPECT_FLOAT_EQ((*legs.begin())->changeLegsHealth().Delta, -2.6f);
    EXPECT_EQ(crosshair.told, "hit;shoot;hit;shoot;hit;shoot;shoot;");

    gun.criticalStrikeProbability = 0.1f; // and it is a critical hit
    // The fake random value 0 is below 0.1, so both pellets are critical: 2 * 5.2 * 2 = 20.8,
    // rounded to 21.
    gun.criticalDamageMultiplier = 2;
    Hold(gun);
    aimAt(1.2f);
    EXPECT_EQ(Attack(), "21 worn");
}

TEST_F(AttacksTest, ThePlayersShotsDoNotDamageTheirOwnWalls) {
    Hold({.attackType = EWeaponAttackType::Range, .damage = {5, 9}, .maxAttackDistance = 50, .count = 1});
    SceneObject& wall = Box("Default", {0, 1.5f, 0.8f});
    // The wall gets an entity and a link like the enemy's, so the shot does find a target. The
    // interacted flag shows this below; what must be absent is the health change.
    GameEntity& construction = game.CreateEntity();
    construction.AddUid(UidGenerator::Next());
    construction.isFurniture(true);
    construction.isAimable(true);
    world.container->Resolve<ILinkedEntityRepository>().Add(wall.Add<BodyView>().Hash(), construction);
    EXPECT_EQ(Attack(), "worn");
    EXPECT_TRUE(construction.isInteracted());
}

TEST_F(AttacksTest, AThrownGrenadeNeverStartsBehindAWall) {
    Hold({.type = EObjectType::PrimitiveGrenade, .attackType = EWeaponAttackType::Throwable});
    EXPECT_EQ(Attack(), "worn");
    GameEntity* thrown = game.GetGroup(GameMatcher::Velocity()).GetSingleEntity();
    ASSERT_TRUE(thrown);
    EXPECT_EQ(thrown->position(), (Vector3{0, 2, 1}));
    EXPECT_EQ(thrown->velocity(), (Vector3{0, 0, 10}));
    EXPECT_EQ(thrown->prefab(), "Grenade");

    SceneObject& wall = Box("Default", {0, 2, 0.6f});
    auto start = [&] {
        // The previous grenade has to go first, because the lookup expects a single entity with a
        // velocity.
        thrown->Destroy();
        Attack();
        thrown = game.GetGroup(GameMatcher::Velocity()).GetSingleEntity();
        return thrown->position().z;
    };
    // The wall spans z 0.4 to 0.8, in front of the usual start at 1. The start is pulled back to
    // 0.25, which is 0.15 short of the near face.
    EXPECT_NEAR(start(), 0.25f, 0.01f) << "the grenade starts behind the wall";
    // A trigger in the same place marks an opening, and the start returns to 1 although the wall
    // still stands.
    Box("Opening", wall.GetTransform().Position()).Get<BoxCollider>()->IsTrigger(true);
    EXPECT_EQ(start(), 1) << "the grenade cannot leave through a window";
}
