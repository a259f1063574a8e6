// Enemies in the player's yard: real bodies on real ground, but the test decides what they do.
#include "camera/camera_rig.h"
#include "enemies/ai_respawn_service.h"
#include "enemies/ai_service.h"
#include "enemies/behaviour_tree_factory.h"
#include "enemies/enemy_settings.h"
#include "enemies/enemy_views.h"
#include "engine/display/art.h"
#include "engine/math/fake_random.h"
#include "engine/navigation/nav_mesh_surface.h"
#include "engine/render/model.h"
#include "engine/tree/tree_builder.h"
#include "items/container_destroy_service.h"
#include "model/action.h"
#include "model/attribute.h"
#include "model/body_parts.h"
#include "model/body_parts_action.h"
#include "model/components/phase_settings.h"
#include "model/records/enemy_type.h"
#include "model/system_harness.h"
#include "model/systems/match_mode_service.h"
#include "places/location_settings.h"
#include "player/yard_harness.h"
#include "vitals/damage.h"
#include "world/fake_location.h"
#include "world/fake_tutorial.h"
#include "world/layer_masks.h"
#include "world/location_parts.h"
#include "world/pools.h"

#include <gtest/gtest.h>

namespace {

// Gives every enemy a tree with a single task that counts its ticks. All trees add to the same
// `turns`, so a test that compares counts should have one enemy.
struct CountingMinds final : Implements<IBehaviourTreeFactory> {
    int turns = 0;
    std::unique_ptr<BehaviourTree> Create(GameEntity&) override {
        // The comma operator counts first and then yields `Continue`, so the task never reports
        // that it has finished.
        return TreeBuilder("test").Do("count", [this] { return turns++, ETaskStatus::Continue; }).Build();
    }
};
// Writes down the damage of each blow and hands none on through Take, so the player is not hurt.
// Tests that strike more than once empty `struck` between rounds.
struct Blows final : Implements<IBlowService> {
    std::vector<float> struck;
    void Strike(Uid, float damage, const GameEntity*) override { struck.push_back(damage); }
    std::vector<Blow> Take() override { return {}; }
};
struct Containers final : Implements<IContainerDestroyService> {
    int destroyed = 0;
    void DestroyContainer(GameEntity&) override { destroyed++; }
};

// Runs the enemy systems in a yard with a player. The tests set the components that a tree would
// set, step the frames, and read the results from the entities and from the recording services
// above.
struct Enemies : testing::Test {
    static constexpr EEnemyType Type = EEnemyType::T1_Zombie_simple2; // gets up once

    static void Bind(Container& c) {
        Tables::Bind<IZombieSettingsBase>(c);
        Tables::Bind<IAiHitboxSettingsBase>(c);
        Tables::Bind<IZombieSoundBase>(c);
        // Bound under its own class as well as its interface, so the game and
        // `The<CountingMinds>()` share one object. The same holds for the next three.
        c.BindInterfacesAndSelfTo<CountingMinds>().AsSingle();
        c.BindInterfacesAndSelfTo<Blows>().AsSingle();
        c.BindInterfacesAndSelfTo<FakeTutorial>().AsSingle();
        c.BindInterfacesAndSelfTo<Containers>().AsSingle();
        // With 0.5 the tests expect rolls in the middle of a range: damage from 10 to 20 strikes
        // for 15.
        c.BindInterfacesTo<FakeRandom>().AsSingle().WithArguments(0.5f);
        c.BindInterfacesTo<MatchModeService>().AsSingle();
        c.BindMemoryPool<IModelViewMemoryPool, ModelViewMemoryPool>(
             0,
             [](Container& home) {
                 // This constructor shares ownership with an empty pointer, so the result owns
                 // nothing. Dropping it does not delete the view, which belongs to its scene
                 // object.
                 return std::shared_ptr<AModelView>(
                     std::shared_ptr<void>(),
                     home.InstantiateTemplate("characters/enemies/fisherman", {}).Get<AModelView>());
             })
            .WithArguments(Type)
            .AsCached();
        BindServices(c, {"ModelViewService", "AiService", "TrainService", "NavMeshService"});
        // Hands out the engine's own navigation, the same object on which the constructor calls
        // Finish.
        c.Bind<Navigation>().FromInstance(c.Resolve<Scenes>().GetEngine().navigation);
    }
    static std::vector<std::string_view> Systems() {
        return {"enemy_setup.cpp",
                "enemy_attacks.cpp",
                "arms_length.cpp",
                "enemy_legs.cpp",
                "AiUpdateRadiusesCenterSystem",
                "AiKeepTargetTimerSystem",
                "AiFakeDeathCountdownSystem",
                "AiFakeDeathTimerToFakeDeadSystem",
                "AiWakeReplaceParametersSystem",
                "AiWakeSystem"};
    }

    Enemies() {
        yard.engine.scenes.FindObject("Ground")->Add<NavMeshSurface>();
        yard.engine.navigation.Finish();
        yard.contexts.game().isPlayerStartMove(true);
    }

    // Runs four frames before it returns, so the systems have already set the enemy up. Whatever
    // must hold from its first frame, such as the tutorial, has to be set before this call.
    GameEntity& Spawn(const Vector3& position) {
        GameEntity& enemy = GameExtensions::CreateAi(yard.contexts.game(), Type, position);
        yard.Step(4);
        return enemy;
    }
    /// Sets the components that a behaviour tree would set.
    void Attack(GameEntity& enemy, GameEntity& target, const AiAttackData& attack) {
        // Replace works whether or not the component exists, so a test can attack twice with the
        // same enemy.
        enemy.ReplaceTarget(target.uid());
        enemy.ReplaceAiCurrentAttackData(attack);
        enemy.ReplaceAiAttack(target.uid());
    }
    // The attributes are a separate entity in another context, joined by uid. They must exist
    // here; a test that expects them to be gone asks the context itself.
    AttributeEntity& Attributes(const GameEntity& enemy) {
        return *yard.contexts.attribute().GetEntityWithUid(enemy.uid());
    }
    BodyPartsEntity& Legs(const GameEntity& enemy) { return *yard.contexts.bodyParts().GetEntityWithUid(enemy.uid()); }
    // Casting to a reference throws if the view is of another class, so a wrong body fails at
    // once.
    static ZombieModelView& Body(const GameEntity& enemy) { return dynamic_cast<ZombieModelView&>(*enemy.modelView()); }
    static size_t Hitboxes(const GameEntity& enemy) {
        size_t active = 0;
        // Inactive colliders are visited too, and `IsActive` adds 0 or 1. The tests expect 14 for
        // a standing enemy and 0 for one that lies down.
        for (Collider* part : Body(enemy).GetObject().GetAllInChildren<Collider>()) active += part->IsActive();
        return active;
    }
    template <class T>
    T& The() {
        return yard.container->Resolve<T>();
    }

    // Must stay above `settings`: members are initialised in the order of declaration, and
    // `settings` is read from this yard's container.
    PlayerYard yard{&Bind, Systems()};
    const ZombieSettingsVo& settings = The<IZombieSettingsBase>().Get(Type);
};

TEST_F(Enemies, AppearWithAllComponentsAndLeaveNothingBehind) {
    GameEntity& enemy = Spawn({24, 0, 6});
    EXPECT_TRUE(enemy.hasBTree() && enemy.isAimable() && enemy.hasLink());
    EXPECT_EQ(enemy.name(), settings.enemyName);
    EXPECT_EQ(Attributes(enemy).health(), settings.phaseSettings[0].MaxHealth);
    EXPECT_EQ(Legs(enemy).legsHealth(), settings.legsMaxHealth);
    EXPECT_EQ(Hitboxes(enemy), 14u);
    // Kept to compare addresses later: the next enemy should get this same body back from the
    // pool.
    ZombieModelView* body = &Body(enemy);
    enemy.isDead(true);
    yard.Seconds(2);
    EXPECT_EQ(Hitboxes(enemy), 0u);

    // Copied now, because the entity must not be read once it has been destroyed.
    Uid uid = enemy.uid();
    // Two entities belong to the enemy, a drop container and a plain one. Only the container may
    // reach the destroy service, hence the count of 1 below.
    GameExtensions::CreateDropContainerForLink(yard.contexts.game(), {}).AddOwner(uid);
    yard.contexts.game().CreateEntity().AddOwner(uid);
    enemy.isDestroyed(true);
    yard.Step(2);
    EXPECT_EQ(The<Containers>().destroyed, 1);
    EXPECT_FALSE(yard.contexts.attribute().GetEntityWithUid(uid));
    EXPECT_FALSE(yard.contexts.bodyParts().GetEntityWithUid(uid));

    // The body comes back from a dead enemy, so its hitboxes must be on again and its head must be
    // up.
    GameEntity& next = Spawn({24, 0, 6});
    EXPECT_EQ(&Body(next), body);
    EXPECT_EQ(Hitboxes(next), 14u);
    EXPECT_GT(body->Bone(EBone::Head)->Position().y, 1.3f) << "the enemy still lies there";
}

/// The part of a body that the player sees from the front must be the part that can be hit.
TEST_F(Enemies, CanBeHitWhereTheyAreVisible) {
    Art art(yard.engine.resources);
    auto looks = yard.engine.resources.Load("tables/EnemyModelViewBase");
    // Each row holds the enemy type first, and then a list that starts with the body's template.
    for (const Json& row : (*looks)["modelViews"].Items()) {
        auto type = ParseEnum<EEnemyType>(row.Items()[0].AsText());
        auto& body =
            *yard.container->InstantiateTemplate(row.Items()[1].Items()[0].AsText(), {.position = Vector3{24, 0, 6}})
                 .Get<ZombieModelView>();
        body.Animator().Enabled(false); // boxes move with the limbs, whose idle movements differ from run to run
        // Built by hand instead of with Spawn, which knows only one type. It gets just what
        // attaching the hitboxes needs.
        GameEntity& enemy = yard.contexts.game().CreateEntity();
        enemy.AddUid(UidGenerator::Next());
        enemy.AddEnemyType(*type);
        enemy.AddModelView(&body);
        yard.contexts.bodyPartsAction().CreateEntity().AddAttachHitboxes(enemy.uid());
        yard.Step(2);

        std::vector<std::array<Vector3, 3>> faces; // of the body itself: hats and packs do not count
        for (Model* piece : body.GetObject().GetAllInChildren<Model>()) {
            if (!piece->mesh.starts_with("zombie")) continue;
            // Applies the piece's own size and offset first and the object's place in the world
            // second. The corners then share coordinates with the rays.
            Matrix34 place = piece->GetTransform().World() * Matrix34::Trs(piece->offset, {}, piece->size);
            for (const Mesh::Face& face : art.meshes.Find(piece->mesh)->faces)
                faces.push_back(
                    {place.Point(face.corners[0]), place.Point(face.corners[1]), place.Point(face.corners[2])});
        }
        // Looks along z, so only x and y count. A point lies in a triangle if it is on the same
        // side of all three edges. For corners (0,0), (1,0), (0,1) and the point (0.2, 0.2) the
        // sides are 0.2, 0.6 and 0.2, so it is inside.
        auto isSeen = [&](float x, float y) {
            return std::ranges::any_of(faces, [&](auto& face) {
                auto side = [&](const Vector3& a, const Vector3& b) {
                    return (b.x - a.x) * (y - a.y) - (b.y - a.y) * (x - a.x);
                };
                float a = side(face[0], face[1]), b = side(face[1], face[2]), c = side(face[2], face[0]);
                // Both signs are accepted, because a triangle may run clockwise or anticlockwise
                // as seen from here.
                return (a >= 0 && b >= 0 && c >= 0) || (a <= 0 && b <= 0 && c <= 0);
            });
        };
        int seen = 0, missed = 0, air = 0;
        // Covers two metres of width and about 2.6 of height in steps of 0.05, some 2000 rays for
        // each body.
        for (float y = 0.02f; y < 2.6f; y += 0.05f)
            for (float x = 23; x < 25; x += 0.05f) {
                RaycastHit hit;
                // Rays start in front of the body and run parallel to z, the direction that
                // `isSeen` ignores. Both therefore judge the same point.
                bool isHit =
                    yard.engine.physics.Raycast({x, y, 9}, {0, 0, -1}, hit, 6, LayerMasks::MeleeWeaponHitTargets);
                bool isThere = isSeen(x, y);
                seen += isThere;
                missed += isThere && !isHit;
                // Only hits beside the visible body are left to judge after this line.
                if (!isHit || isThere) continue;
                // Boxes may stick out by a hand's breadth, as clothes do.
                air += std::ranges::none_of(std::array{0.05f, 0.1f}, [&](float off) {
                    return isSeen(x - off, y) || isSeen(x + off, y) || isSeen(x, y - off) || isSeen(x, y + off);
                });
            }
        // Without this check a body with no visible faces would pass, as nothing could then be
        // missed.
        EXPECT_GT(seen, 100) << NameOf(*type);
        // Allows two per cent, rounded down: 430 visible points permit 8 misses.
        EXPECT_LE(missed, seen / 50) << NameOf(*type) << ": shots pass through";
        EXPECT_LE(air, seen / 50) << NameOf(*type) << ": shots beside it count";
        // All types stand on the same spot, so this body must go before the next one comes, or
        // rays would strike both.
        enemy.Destroy();
        body.GetObject().Destroy();
        yard.Step();
    }
}

TEST_F(Enemies, DoNotActDuringTheTutorial) {
    // Set before Spawn, whose four frames would otherwise set the enemy up. Health is there even
    // so, but the tree, the body and the legs' health are not.
    The<FakeTutorial>().isCompleted = false;
    GameEntity& enemy = Spawn({24, 0, 6});
    EXPECT_FALSE(enemy.hasBTree() || enemy.isInstantiate());
    EXPECT_EQ(Attributes(enemy).health(), settings.phaseSettings[0].MaxHealth);
    EXPECT_FALSE(Legs(enemy).hasLegsHealth());
}

TEST_F(Enemies, ThinkOnlyWhenAwakeAndNearThePlayer) {
    GameContext& game = yard.contexts.game();
    GameEntity& enemy = Spawn({24, 0, 6});
    // Changes every virtual camera, so it does not matter which one is active.
    auto see = [&](float distance) {
        for (VirtualCamera* camera : The<IPlayerCameraHolder>().VirtualCameras()) camera->farDistance = distance;
    };
    struct Case {
        const char* what;
        std::function<void(bool)> set;
        bool thinks;
    };
    // The first case changes nothing and shows that the tree does tick. Without it, the zeros of
    // the other cases would prove little.
    for (auto& [what, set, thinks] : std::vector<Case>{{"always", [](bool) {}, true},
                                                       {"paused", [&](bool on) { game.isGamePaused(on); }, false},
                                                       {"a window", [&](bool on) { game.isWindowOpened(on); }, false},
                                                       {"down", [&](bool on) { enemy.isFakeDead(on); }, false},
                                                       {"getting up", [&](bool on) { enemy.isAiWaking(on); }, false},
                                                       {"out of sight", [&](bool on) { see(on ? 10 : 500); }, false}}) {
        set(true);
        // Two frames let the new state take effect before counting starts. After that, one enemy
        // should think once per frame: 5 turns in 5 frames, or none.
        yard.Step(2);
        int before = The<CountingMinds>().turns;
        yard.Step(5);
        EXPECT_EQ(The<CountingMinds>().turns - before, thinks ? 5 : 0) << what;
        set(false);
        // Cleared after every case, so that an enemy still getting up does not spoil the next one.
        enemy.isAiWaking(false);
    }
}

TEST_F(Enemies, WalkToTheirGoalUnlessAWindowIsOpen) {
    GameEntity& enemy = Spawn({24, 0, 6});
    enemy.ReplaceAiDesiredPosition({24, 0, 12});
    yard.Seconds(1);
    // The enemy starts at z = 6 and its goal is 6 metres ahead, so the distance walked in one
    // second is its speed.
    float walked = enemy.position().z - 6;
    EXPECT_NEAR(walked, settings.phaseSettings[0].Speed, 0.5f);
    EXPECT_GT(enemy.lookDirection().z, 0.9f);
    EXPECT_TRUE(Body(enemy).Animator().GetBool(Animator::Hash("Walk")));

    yard.contexts.game().isWindowOpened(true);
    yard.Seconds(1);
    EXPECT_NEAR(enemy.position().z - 6, walked, 0.1f);
    yard.contexts.game().isWindowOpened(false);
    // No new goal is set: the enemy must have kept the old one while the window was open.
    yard.Seconds(5);
    EXPECT_NEAR(enemy.position().z, 12, 1);
}

TEST_F(Enemies, StopForAMomentWhenHit) {
    GameEntity& enemy = Spawn({24, 0, 6});
    enemy.ReplaceAiDesiredPosition({24, 0, 16});
    yard.Seconds(1);
    // Returns the metres covered along z. It also lets time pass, which is all that one call below
    // needs it for.
    auto walks = [&](float seconds) {
        float from = enemy.position().z;
        yard.Seconds(seconds);
        return enemy.position().z - from;
    };
    EXPECT_GT(walks(0.3f), 0.3f);
    enemy.isInteracted(true);
    yard.Step();
    EXPECT_LT(walks(0.3f), 0.01f);
    walks(0.1f);
    // Switching the flag off and on makes a second hit, about 0.4 seconds after the first. This
    // one must not stop the enemy again.
    enemy.isInteracted(false);
    enemy.isInteracted(true);
    EXPECT_GT(walks(0.3f), 0.3f) << "repeated hits can stop an enemy for ever";
}

TEST_F(Enemies, DoNotHitAPlayerWithAnOpenWindow) {
    for (int frames : {1, 6, 11, 16}) { // between the enemy's arrival and the window
        yard.Place({24, 0, 7.4f});
        GameEntity& enemy = Spawn({24, 0, 6});
        // Placed a second time, since the player may have been moved during the four frames of
        // Spawn.
        yard.Place({24, 0, 7.4f});
        Attack(enemy, *yard.player, settings.phaseSettings[0].FirstAttack);
        yard.Step(frames);
        yard.contexts.game().isWindowOpened(true);
        // The attack must wait, not vanish: no blow falls while the window is open, and exactly
        // one falls after it has closed.
        yard.Seconds(4);
        EXPECT_TRUE(The<Blows>().struck.empty()) << frames;
        yard.contexts.game().isWindowOpened(false);
        yard.Seconds(2.3f);
        EXPECT_EQ(The<Blows>().struck.size(), 1u) << frames;
        The<Blows>().struck.clear();
        enemy.isDestroyed(true);
        yard.Step(2);
    }
}

TEST_F(Enemies, HitAPlayerInFrontOfThem) {
    yard.Place({24, 0, 7.4f});
    struct Case {
        const char* what;
        Vector3 player;
        bool climbs;
        size_t hits;
    };
    const AiAttackData& attack = settings.phaseSettings[0].FirstAttack;
    // The middle of the range, because the random provider was bound with 0.5. It is rounded
    // below, as the expected blow is a whole number.
    float damage = (attack.Damage.min + attack.Damage.max) / 2;
    // The enemy stands at z = 6 and looks towards +z. The player is 1.4 metres ahead, 1.4 behind
    // or 3.5 ahead; in the second case he is near but climbing.
    for (auto& [what, player, climbs, hits] :
         {Case{"near", {24, 0, 7.4f}, false, 1}, Case{"over an edge", {24, 0, 7.4f}, true, 0},
          Case{"behind it", {24, 0, 4.6f}, false, 0}, Case{"too far", {24, 0, 9.5f}, false, 0}}) {
        GameEntity& enemy = Spawn({24, 0, 6});
        yard.Place(player);
        yard.player->isClimbingOn(climbs);
        Attack(enemy, *yard.player, attack);
        yard.Step();
        // The cooldown starts with the attack, so it is expected even in the cases where the blow
        // misses.
        EXPECT_TRUE(enemy.hasAiFirstAttackCooldown()) << what;
        yard.Seconds(1.8f);
        // Checks number and damage together: `hits` copies of the damage, or an empty list for 0.
        // With braces instead of parentheses it would be a list of two numbers.
        EXPECT_EQ(The<Blows>().struck, std::vector<float>(hits, static_cast<float>(RoundToInt(damage)))) << what;
        EXPECT_FALSE(enemy.hasAiAttack() || enemy.isAiAttacking()) << what;
        yard.Seconds(attack.AttackCooldown);
        EXPECT_FALSE(enemy.hasAiFirstAttackCooldown()) << what;
        yard.player->isClimbingOn(false);
        The<Blows>().struck.clear();
        enemy.isDestroyed(true);
        yard.Step(2);
    }
}

TEST_F(Enemies, CannotReachAPlayerAboveTheirHeads) {
    GameEntity& ladder = yard.Ladder();
    // Climbs for the given time, brings an enemy to the foot of the ladder, and returns how many
    // blows landed.
    auto blowsAt = [&](float secondsOfClimbing) {
        yard.Place({6, 0, 7.2f});
        yard.Use(ladder, InteractType::Ladder);
        The<YardHud>().stick = {0, 1};
        yard.Seconds(secondsOfClimbing);
        The<YardHud>().stick = {};
        GameEntity& enemy = Spawn({6, 0, 6.8f});
        Attack(enemy, *yard.player, settings.phaseSettings[0].FirstAttack);
        yard.Seconds(1.8f);
        enemy.isDestroyed(true);
        yard.Use(ladder, InteractType::Ladder); // lets go of the ladder
        yard.Seconds(1);
        // `std::exchange` takes the list and leaves an empty one, so the next call counts from
        // zero.
        return std::exchange(The<Blows>().struck, {}).size();
    };
    // After half a second the player is still within reach, while after two he is too high. The
    // first result shows that the attack works at all.
    EXPECT_EQ(blowsAt(0.5f), 1u);
    EXPECT_EQ(blowsAt(2), 0u);
}

TEST_F(Enemies, DoNotStrikeThroughADoorThatShuts) {
    yard.Place({24, 0, 7.4f});
    for (bool crawls : {false, true}) {
        GameEntity& enemy = Spawn({24, 0, 6});
        if (crawls) enemy.lookPoint()->LocalPosition({0, 0.45f, 0.6f}); // its head comes through the boards
        Attack(enemy, *yard.player, settings.phaseSettings[0].FirstAttack);
        // The attack has begun but the blow has not yet fallen, so the door shuts in the middle of
        // it.
        yard.Step(2);
        SceneObject& door = yard.engine.scenes.Create("Door");
        // Between the enemy at 6 and the player at 7.4. The crawler's look point, 0.6 ahead at
        // about 6.6, is already past the door, so a line from that point alone would not meet it.
        door.GetTransform().Position({24, 1, 6.5f});
        door.Add<BoxCollider>().Size({1.2f, 2, 0.1f});
        yard.Seconds(1.8f);
        EXPECT_TRUE(The<Blows>().struck.empty()) << crawls;
        EXPECT_FALSE(enemy.hasAiAttack() || enemy.isAiAttacking());
        door.Destroy();
        enemy.isDestroyed(true);
        yard.Step(2);
    }
}

TEST_F(Enemies, BreakConstructions) {
    GameEntity& enemy = Spawn({24, 0, 6});
    GameEntity& wall = yard.contexts.game().CreateEntity();
    wall.AddUid(UidGenerator::Next());
    wall.AddPosition({24, 0, 7});
    wall.isFurniture(true);
    const AiAttackData& attack = settings.phaseSettings[0].SecondAttack;
    // Constructions take the middle damage times a multiplier, rounded at the end: 10 to 20 with a
    // multiplier of 2 makes 30.
    float blow =
        static_cast<float>(RoundToInt((attack.Damage.min + attack.Damage.max) / 2 * attack.ConstructionMultiplier));
    // The first blow leaves 3. The second is expected to be larger than that, and health must stop
    // at 0 instead of falling below it.
    wall.AddHealth(blow + 3);
    for (float left : {3.f, 0.f}) {
        Attack(enemy, wall, attack);
        yard.Seconds(attack.AttackCooldown + 0.2f);
        EXPECT_EQ(wall.health(), left);
    }
}

TEST_F(Enemies, StrikeAgainAfterAMiss) {
    yard.Place({24, 0, 7.4f});
    GameEntity& enemy = Spawn({24, 0, 6});
    const AiPhaseSettingsVo& phase = settings.phaseSettings[0];
    Attack(enemy, *yard.player, phase.FirstAttack);
    yard.Step(2);
    // The target goes while the attack is under way, so no blow may fall.
    enemy.RemoveTarget(); // as when another enemy has torn down the wall
    yard.Seconds(2);
    EXPECT_TRUE(The<Blows>().struck.empty());
    // The first attack has a cooldown of its own, so the second one is used to show that the miss
    // left nothing behind that blocks a new blow.
    Attack(enemy, *yard.player, phase.SecondAttack);
    yard.Seconds(2);
    EXPECT_EQ(The<Blows>().struck.size(), 1u);
}

TEST_F(Enemies, AreAnimatedOnlyNearTheCamera) {
    for (VirtualCamera* camera : The<IPlayerCameraHolder>().VirtualCameras()) camera->farDistance = 40;
    yard.Place({24, 0, 0});
    yard.Seconds(1);
    // One enemy is well within the view distance of 40 and the other is beyond it.
    GameEntity &near = Spawn({24, 0, 6}), &far = Spawn({24, 0, 45});
    yard.Seconds(0.6f);
    EXPECT_TRUE(Body(near).Animator().Enabled());
    EXPECT_FALSE(Body(far).Animator().Enabled());
    // Its animator is off, yet it must still end up lying down: the head has to be less than 0.6
    // above its feet.
    far.isDead(true);
    yard.Seconds(2);
    EXPECT_LT(Body(far).Bone(EBone::Head)->Position().y - far.position().y, 0.6f) << "the enemy is dead but stands";
}

TEST_F(Enemies, GetUpAgain) {
    GameEntity& enemy = Spawn({24, 0, 6});
    Attributes(enemy).ReplaceHealth(0);
    enemy.AddFakeDeathTimer(1);
    yard.Step(3);
    EXPECT_TRUE(enemy.isFakeDead());
    // Health is full again while the enemy still lies there, before it gets up.
    EXPECT_EQ(Attributes(enemy).health(), settings.phaseSettings[0].MaxHealth);
    EXPECT_EQ(Hitboxes(enemy), 0u);
    yard.Picture("down", Vector3{2, 1, 2});

    yard.Seconds(1.1f);
    EXPECT_TRUE(!enemy.isFakeDead() && enemy.isAiWaking());
    EXPECT_EQ(enemy.aiWakeCount(), 1);
    auto height = [&] { return Body(enemy).Bone(EBone::Head)->Position().y - enemy.position().y; };
    float highest = 0; // of the head, while the enemy cannot be hurt yet
    // The limit of 90 frames ends the loop even if the enemy never finishes getting up; the check
    // below then fails.
    for (int frame = 0; frame < 90 && enemy.isAiWaking(); frame++) {
        // Overwritten in each frame, so it ends as the height in the last frame before the enemy
        // could be hurt.
        highest = height();
        yard.Step();
    }
    EXPECT_FALSE(enemy.isAiWaking());
    yard.Seconds(1);
    // Compared with the height one second later: if the head then is at 1.70, it must have been
    // below 1.615.
    EXPECT_LT(highest, height() * 0.95f) << "the enemy stands upright before it can be hurt";
    EXPECT_EQ(Hitboxes(enemy), 14u);
}

/// The enemy is hit while it gets up, staggers, and falls again.
TEST_F(Enemies, GetUpEvenIfKnockedDownWhileGettingUp) {
    GameEntity& enemy = Spawn({24, 0, 6});
    enemy.AddFakeDeathTimer(1);
    yard.Seconds(1.5f);
    // An assertion that ends the test, because the rest means nothing unless the enemy is getting
    // up now.
    ASSERT_TRUE(enemy.isAiWaking());
    enemy.isInteracted(true);
    yard.Step();
    // This type gets up only once, so the count goes back to 0 to allow it a second time.
    enemy.ReplaceAiWakeCount(0);
    enemy.AddFakeDeathTimer(1);
    yard.Seconds(1.5f);
    EXPECT_TRUE(enemy.isAiWaking());
    yard.Seconds(3);
    EXPECT_FALSE(enemy.isAiWaking());
}

/// It still reels from a shot, so it has not raised its arm yet.
TEST_F(Enemies, ForgetTheirBlowWhenTheyFall) {
    yard.Place({24, 0, 7.4f});
    GameEntity& enemy = Spawn({24, 0, 6});
    enemy.isInteracted(true);
    yard.Step();
    // Given while the enemy reels, so the attack is pending when it falls three frames later. It
    // must be gone once the enemy is up again.
    Attack(enemy, *yard.player, settings.phaseSettings[0].FirstAttack);
    yard.Step(3);
    enemy.AddFakeDeathTimer(1);
    yard.Seconds(3);
    EXPECT_FALSE(enemy.isFakeDead() || enemy.isAiWaking());
    EXPECT_FALSE(enemy.hasAiAttack());
}

TEST_F(Enemies, LimpUntilTheirLegsHaveHealed) {
    GameEntity& enemy = Spawn({24, 0, 6});
    auto shoot = [&](float damage) {
        // Damage is a request on an entity of its own, with a negative change, and takes effect in
        // a later step.
        yard.contexts.bodyPartsAction().CreateEntity().AddChangeLegsHealth(enemy.uid(), -damage);
    };
    shoot(settings.legsMaxHealth - 1);
    yard.Step();
    EXPECT_EQ(Legs(enemy).legsHealth(), 1);
    // Two shots of 5 in one frame meet a health of 1. The result must be 0, not -9.
    shoot(5);
    shoot(5);
    enemy.AddTarget(yard.player->uid());
    yard.Seconds(settings.legsRecoveryTimeS + 1);
    EXPECT_EQ(Legs(enemy).legsHealth(), 0) << "the legs heal while it has a target";
    enemy.RemoveTarget();
    // Without a target, the legs are back at full health after one recovery time.
    yard.Seconds(settings.legsRecoveryTimeS + 0.2f);
    EXPECT_EQ(Legs(enemy).legsHealth(), settings.legsMaxHealth);
}

TEST_F(Enemies, FollowMoreSlowlyWithHurtLegsWhileTheyStrike) {
    yard.Place({24, 0, 0});
    auto follow = [&](bool isHurt) {
        GameEntity& enemy = Spawn({24, 0, 9});
        enemy.navMeshAgent()->radius = 0.6f; // only large enemies follow
        if (isHurt) Legs(enemy).ReplaceLegsHealth(0);
        Attack(enemy, *yard.player, settings.phaseSettings[0].FirstAttack);
        yard.Seconds(0.5f);
        // The player is at z = 0, so moving towards him lowers z, and the result is positive.
        float metres = 9 - enemy.position().z;
        enemy.isDestroyed(true);
        yard.Step(2);
        return metres;
    };
    float usual = follow(false), hurt = follow(true);
    // Hurt legs must slow the enemy without stopping it, hence a lower limit here and an upper one
    // below.
    EXPECT_GT(hurt, 0.1f);
    EXPECT_LT(hurt, usual - 0.1f);
}

TEST_F(Enemies, SeeAheadAndHearAllAround) {
    GameEntity& enemy = Spawn({24, 0, 6});
    enemy.AddAiPassiveRadius(12);
    enemy.AddAiAggressiveRadius(5);
    enemy.AddAiKeepTargetTimer(0.05f);
    yard.Step();
    Vector3 ahead = enemy.aiAggressiveRadiusCenter() - enemy.aiPassiveRadiusCenter();
    EXPECT_NEAR(ahead.Magnitude(), 4, 1e-3f);
    // The look direction has length 1, so a product above 3.9 at a distance of 4 means less than
    // about 13 degrees off straight ahead.
    EXPECT_GT(ahead.Dot(enemy.lookDirection()), 3.9f);
    EXPECT_TRUE(enemy.hasAiKeepTargetTimer());
    yard.Step();
    EXPECT_FALSE(enemy.hasAiKeepTargetTimer());
}

// --- the number of enemies ---

TEST(EnemyNumbers, EnemiesAppearOneByOneUpToTheLimitOfTheLocation) {
    // Returns the same row for every location, so the test can change the numbers in one place.
    struct Settings final : ILocationSpawnEnemyBase {
        LocationSpawnEnemyVo row;
        const LocationSpawnEnemyVo* Get(ELocationType) const override { return &row; }
    } settings;
    settings.row.enemyCount = 10;
    settings.row.startEnemyCount = 3;
    settings.row.maxSpawnedEnemy = 2;
    // Equal limits leave the random number no influence: the delay is one second.
    settings.row.minSpawnDelay = settings.row.maxSpawnDelay = 1;
    FakeLocation village{ELocationType::Station};
    FakeLocationHolder holder;
    holder.view = village;
    FakeTutorial tutorial;
    FakeRandom random{0.5f};

    SystemHarness game({"LocationSpawnEnemySystem"});
    Container& c = *game.container;
    c.Bind<ILocationViewHolder>().FromInstance(holder);
    c.Bind<ILocationSpawnEnemyBase>().FromInstance(settings);
    c.Bind<ITutorialService>().FromInstance(tutorial);
    c.Bind<IRandomProvider>().FromInstance(random);
    c.Bind<Clock>().FromInstance(game.clock);
    c.BindInterfacesTo<EngineTimeProvider>().AsSingle();
    GameEntity& location = game.contexts.game().CreateEntity();
    // The uid 7 ties together the location's entity, its view and the owner of each enemy made
    // below.
    location.AddUid(Uid{7});
    village.uid = Uid{7};
    auto calls = game.contexts.action().GetGroup(ActionMatcher::SpawnEnemy());
    // Counts the requests and then destroys them, so each call reports only what came since the
    // last one.
    auto called = [&] {
        size_t count = calls.Count();
        for (ActionEntity* call : calls.GetEntities()) call->Destroy();
        return count;
    };
    // Nothing in this test answers the requests, so living enemies have to be made by hand.
    auto enemy = [&]() -> GameEntity& {
        GameEntity& one = game.contexts.game().CreateEntity();
        one.isAi(true);
        one.AddOwner(Uid{7});
        return one;
    };

    BindService(c, "AiRespawnService").AsSingle();
    game.Frames();
    auto& respawn = c.Resolve<IAiRespawnService>();
    respawn.RespawnEnemies();
    EXPECT_EQ(location.enemyCount(), 10);
    // The three at the start are not held to the limit of two at a time; that applies to those
    // that follow.
    EXPECT_EQ(called(), 3u);

    GameEntity &first = enemy(), &second = enemy();
    game.Frames(100);
    EXPECT_EQ(called(), 0u) << "more than the location may have at a time";
    first.isDead(true);
    // One of two is dead, so there is room for another. At 60 frames a second and a delay of one
    // second, 120 frames bring two requests.
    game.Frames(120);
    EXPECT_EQ(called(), 2u) << "not one enemy each second";
    tutorial.isCompleted = false;
    game.Frames(120);
    EXPECT_EQ(called(), 0u) << "the tutorial has enemies of its own";
    tutorial.isCompleted = true;

    // Marks the dead enemy as well as the living one, and stops further requests even though the
    // location now has room.
    respawn.DestroyAll();
    EXPECT_TRUE(first.isDestroyed() && second.isDestroyed());
    game.Frames(120);
    EXPECT_EQ(called(), 0u);
}

} // namespace
