// For tests: enemies with behaviour trees but without models, on a field of 40 × 40 m with a navigation mesh.
//
//     GameEntity& enemy = yard.Enemy({0, 0, 5});
//     EXPECT_FALSE(yard.Does("has target", enemy));
#pragma once

#include "building/constructions_service.h"
#include "enemies/ai_service.h"
#include "enemies/ai_task_builder.h"
#include "enemies/ai_trees.h"
#include "enemies/behaviour_tree_factory.h"
#include "enemies/enemy_settings.h"
#include "enemies/noises.h"
#include "engine/container/named_services.h"
#include "engine/math/fake_random.h"
#include "engine/navigation/nav_mesh_agent.h"
#include "engine/navigation/nav_mesh_surface.h"
#include "engine/physics/collider.h"
#include "model/components/phase_settings.h"
#include "model/records/enemy_type.h"
#include "model/records/noise_vo.h"
#include "model/tables/tables.h"
#include "world/layer_masks.h"
#include "world/world_harness.h"

/// All enemies attack this train at the same place.
struct YardTrain final : Implements<ITrainService> {
    Vector3 point{5, 0, 0};
    void UpdateTrainTargetPoint(GameEntity& attacker) override { attacker.ReplaceTrainTargetPoint(point); }
};

// Answers for a yard where nobody builds: there is no container, nothing can be built or moved,
// and nothing collapses. Only `IsFloor` depends on state, which `Wall` fills in.
struct YardConstructions final : Implements<IConstructionsService> {
    // Compares addresses, so an entry is good only as long as its entity exists.
    std::set<const GameEntity*> floors;
    bool IsFloor(const GameEntity& entity) const override { return floors.contains(&entity); }
    GameEntity* GetClosestContainer() const override { return nullptr; }
    bool CanBuild(GameEntity&, EObjectType, const ConstructionPlace&, int, FindContainerResult&,
                  std::optional<Uid>) const override {
        return false;
    }
    bool CanMove(GameEntity&, EObjectType, const ConstructionPlace&, const Quaternion&) const override { return false; }
    bool StaysUp(const GameEntity&) const override { return true; }
    void ConstructionDestroyed(GameEntity&) override {}
};

// The constructor prepares the ground, the services and the words; a test then adds characters and
// things and runs single words on them with `Does` or `Mind`.
class MindYard : public WorldHarness {
public:
    MindYard() : WorldHarness({"BodyTime"}) {
        // The middle lies at -0.5 and the box is 1 m thick, so its top is at height 0, where
        // characters are placed.
        Box({0, -0.5f, 0}, {40, 1, 40}, "Ground");
        // Added after the ground, which the mesh has to cover, and finished before an enemy with
        // an agent can be created.
        engine.scenes.Create("Location").Add<NavMeshSurface>();
        engine.navigation.Finish();

        container->Bind<Physics>().FromInstance(engine.physics);
        container->Bind<Navigation>().FromInstance(engine.navigation);
        // Started with a fixed 0.5, so that words that draw random numbers behave the same in each
        // run.
        container->BindInterfacesAndSelfTo<FakeRandom>().AsSingle().WithArguments(0.5f);
        container->BindInterfacesAndSelfTo<YardTrain>().AsSingle();
        container->BindInterfacesAndSelfTo<YardConstructions>().AsSingle();
        Tables::Bind<IZombieSettingsBase>(*container);
        Tables::Bind<IAiBTreeSettingsBase>(*container);
        Tables::Bind<INoiseSettingsBase>(*container);
        // These services are bound by name and work with the fakes and tables above.
        BindServices(*container, {"PlayerCameraHolder", "RayCastProvider", "NavMeshService", "NoiseService",
                                  "AiService", "AiTaskBuildersLibrary", "BehaviourTreeFactory"});
        BindAll<ITaskBuilder>(*container);
        Frames();
    }

    SceneObject& Box(const Vector3& at, const Vector3& size, const char* layer) {
        SceneObject& object = engine.scenes.Create("Box");
        object.GetTransform().Position(at);
        object.Layer(Layers::ByName(layer));
        object.Add<BoxCollider>().Size(size);
        return object;
    }
    GameEntity& Thing(const Vector3& at) {
        GameEntity& entity = game.CreateEntity();
        // Other entities refer to this one by its uid, for example as a target, so even the
        // plainest thing gets one.
        entity.AddUid(UidGenerator::Next());
        entity.AddPosition(at);
        return entity;
    }
    /// The character has a capsule that can be hit, and eyes at 1.6 m.
    GameEntity& Character(const Vector3& at, const char* layer) {
        GameEntity& entity = Thing(at);
        SceneObject& object = engine.scenes.Create("Character");
        object.Layer(Layers::ByName(layer));
        object.GetTransform().Position(at);
        auto& body = object.Add<CapsuleCollider>();
        body.Height(1.8f);
        body.Radius(0.3f);
        // Half of the height of 1.8 m, so the capsule reaches from the soles at 0 up to 1.8 and
        // the origin of the object lies between the feet.
        body.Center({0, 0.9f, 0});
        entity.AddTransform(object.GetTransform());
        entity.AddLookPoint(Point(object, 1.6f));
        // Every character starts out looking the same way, so two of them do not face each other
        // until the test changes a direction.
        entity.AddLookDirection(Vector3::Forward());
        return entity;
    }
    GameEntity& Player(const Vector3& at = {}) {
        GameEntity& player = Character(at, "Player");
        player.isPlayer(true);
        player.isOnGround(true);
        return player;
    }
    /// The enemy notices the player within 5 m, and follows and hears within 10 m.
    GameEntity& Enemy(const Vector3& at) {
        GameEntity& enemy = Character(at, "Ai");
        // `Character` has already made the scene object; the agent and the body centre go on the
        // same one, so that they move together.
        SceneObject& object = enemy.transform()->GetObject();
        enemy.isAi(true);
        enemy.AddEnemyType(EEnemyType::T1_Zombie_simple);
        enemy.AddAiBodyCenter(Point(object, 0.9f));
        enemy.AddNavMeshAgent(object.Add<NavMeshAgent>());
        enemy.AddRotation({});
        enemy.AddAiAggressiveRadius(5);
        enemy.AddAiAggressiveRadiusCenter(at);
        enemy.AddAiPassiveRadius(10);
        enemy.AddAiPassiveRadiusCenter(at);
        AiPhaseSettingsVo phase;
        // The two attacks differ in reach and angle, so that tests can tell them apart: a target
        // 2.5 m away is too far for the first but within the 3 m of the second.
        phase.FirstAttack = {.attackType = EAttackType::First, .MaxDistance = 2, .AttackAngle = 60};
        phase.SecondAttack = {.attackType = EAttackType::Second, .MaxDistance = 3, .AttackAngle = 90};
        enemy.AddAiPhaseSettings(phase);
        return enemy;
    }
    GameEntity& Locomotive(const Vector3& at) {
        GameEntity& locomotive = Thing(at);
        locomotive.isLocomotive(true);
        return locomotive;
    }
    GameEntity& Wall(const Vector3& at, bool isFloor = false) {
        GameEntity& wall = Thing(at);
        // `at` is the middle, so an upright wall placed at height 0 reaches from -1.5 to 1.5 m. A
        // floor is a flat plate of 1 × 1 m.
        wall.AddTransform(Box(at, isFloor ? Vector3{1, 0.1f, 1} : Vector3{1, 3, 0.2f}, "Default").GetTransform());
        wall.isFurniture(true);
        wall.AddHealth(100);
        // Nothing else marks a floor: without this entry, `IsFloor` would take it for a wall.
        if (isFloor) container->Resolve<YardConstructions>().floors.insert(&wall);
        return wall;
    }

    /// A behaviour tree that consists of one word.
    std::unique_ptr<BehaviourTree> Mind(const std::string& word, GameEntity& enemy, const TaskValues& values = {}) {
        TreeBuilder tree("test");
        tree.Random([] { return 0.5f; });
        ITaskBuilder& builder = container->Resolve<IAiTaskBuildersLibrary>().Get(word);
        // The values are copied into the yard first, because the default argument is gone when
        // this call returns, while the tree may still refer to its values.
        builder.Fill(tree, enemy, values_.emplace_back(values));
        builder.End(tree);
        return tree.Build();
    }
    bool Does(const std::string& word, GameEntity& enemy, const TaskValues& values = {}) {
        // Runs a single tick of 0.02 seconds on a tree that is gone afterwards, so no progress
        // carries over to the next call. A word that needs more ticks throws instead of counting
        // as a failure; to test one, keep the tree from `Mind` and tick it.
        ETaskStatus status = Mind(word, enemy, values)->Tick(0.02f);
        if (status == ETaskStatus::Continue) throw std::logic_error(word + " takes time");
        return status == ETaskStatus::Success;
    }

private:
    static Transform& Point(SceneObject& object, float height) {
        SceneObject& point = object.AddChild("Point");
        // The height is relative to the object, so the point follows when the character moves.
        point.GetTransform().LocalPosition({0, height, 0});
        return point.GetTransform();
    }

    // A deque leaves its elements in place when it grows at the end, so references held by earlier
    // trees stay valid. A vector could move them.
    std::deque<TaskValues> values_;
};
