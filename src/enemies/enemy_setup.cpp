// Sets up, updates and removes enemies. An enemy is three entities with one `Uid`: its body in the world, its
// attributes and its legs.
#include "enemies/behaviour_tree_factory.h"
#include "enemies/enemy_phases.h"
#include "enemies/enemy_settings.h"
#include "engine/ecs/interval_execute_system.h"
#include "engine/ecs/reactive_system.h"
#include "engine/navigation/nav_mesh_agent.h"
#include "engine/scene/camera.h"
#include "items/container_destroy_service.h"
#include "model/action.h"
#include "model/attribute.h"
#include "model/body_parts.h"
#include "model/body_parts_action.h"
#include "model/buff.h"
#include "model/components/standard.h"
#include "model/game.h"
#include "model/game_ecs_systems.h"
#include "model/systems/match_mode_service.h"
#include "vitals/buff_commands.h"
#include "world/bodies_rest.h"
#include "world/camera_holders.h"
#include "world/game_extensions.h"
#include "world/model_view.h"
#include "world/tutorial_service.h"
#include "world/view_pools.h"

namespace {

// --- the beginning ---

/// The setup that all enemies share, those of the tutorial too.
class AAiInitializeSystem : public AReactiveSystemWithPool<GameEntity> {
protected:
    /// Returns the entity of the enemy's legs.
    BodyPartsEntity& Initialize(GameEntity& enemy, const ZombieSettingsVo& settings) {
        Uid uid = enemy.uid();
        enemy.AddAiWakeCount(0);
        enemy.AddName(settings.enemyName);
        enemy.isAimable(true);

        AttributeEntity& attributes = attribute_.CreateEntity();
        attributes.AddUid(uid);
        attributes.isAi(true);
        attributes.AddArmor(settings.armor);
        attributes.AddActiveMaxArmor(settings.armor);
        attributes.AddPermanentMaxArmor(settings.armor);
        attributes.AddStrength(0);
        attributes.AddActiveMaxStrength(0);
        attributes.AddPermanentMaxStrength(0);
        AttributeExtensions::ReplacePhaseSettings(attribute_, enemy, settings);

        BodyPartsEntity& parts = bodyParts_.CreateEntity();
        parts.AddUid(uid);
        bodyPartsAction_.CreateEntity().AddAttachHitboxes(uid);
        return parts;
    }

    Trigger GetTrigger() const final {
        return GameMatcher::Ai().Added().If(GameMatcher::EnemyType()).Unless(GameMatcher::BTree());
    }

    AttributeContext& attribute_ = Need();
    BodyPartsContext& bodyParts_ = Need();
    BodyPartsActionContext& bodyPartsAction_ = Need();
    IZombieSettingsBase& settings_ = Need();
};

struct AiInitializeSystem final : AAiInitializeSystem {
    void Execute(std::span<GameEntity* const> enemies) override {
        if (!tutorialService_.IsTutorialCompleted()) return;
        for (GameEntity* enemy : enemies) {
            enemy->AddBTree(trees_.Create(*enemy));
            enemy->AddAiDesiredPosition(enemy->position());
            enemy->isInstantiate(true);
            const ZombieSettingsVo& settings = settings_.Get(enemy->enemyType());
            BodyPartsEntity& parts = Initialize(*enemy, settings);
            parts.AddLegsHealth(settings.legsMaxHealth);
            parts.AddLegsMaxHealth(settings.legsMaxHealth);
            action_.CreateEntity().AddAiRecalculateSpeed(enemy->uid());
            action_.CreateEntity().AddAiRecalculateRadiuses(enemy->uid());
        }
    }

    ActionContext& action_ = Need();
    IBehaviourTreeFactory& trees_ = Need();
    ITutorialService& tutorialService_ = Need();
};
REGISTER_GAME_SYSTEM(AiInitializeSystem)

/// Enemies of the tutorial only stand there: they get no behaviour tree.
struct AiInitializeTutorialSystem final : AAiInitializeSystem {
    void Execute(std::span<GameEntity* const> enemies) override {
        if (tutorialService_.IsTutorialCompleted()) return;
        for (GameEntity* enemy : enemies) Initialize(*enemy, settings_.Get(enemy->enemyType()));
    }

    ITutorialService& tutorialService_ = Need();
};
REGISTER_GAME_SYSTEM(AiInitializeTutorialSystem)

struct EnemyAttachModelViewSystem final : AEachReactiveSystem<GameEntity> {
    Trigger GetTrigger() const override { return GameMatcher::EnemyType().Added().If(GameMatcher::Ai()); }
    void ExecuteOne(GameEntity& enemy) override {
        if (AModelView* model = models_.Spawn(enemy.enemyType())) enemy.AddModelView(model);
    }

    IModelViewService& models_ = Need();
};
REGISTER_GAME_SYSTEM(EnemyAttachModelViewSystem)

// --- every frame ---

/// Runs the behaviour trees of enemies that are not far away. In the wave mode all trees run.
struct AiBTreeSystem final : IExecuteSystem {
    void Execute() override {
        if (!game_.isPlayerStartMove() || BodiesRest(game_)) return;
        bool isWave = matchMode_.CurrentMode() == EMatchMode::Waves;
        Camera* camera = camera_.GetCamera();
        if (!isWave && !camera) return;
        for (GameEntity* enemy : minds_.GetEntities())
            if (isWave || IsNear(*enemy, *camera)) enemy->bTree()->Tick(time_.DeltaTime());
    }

    static bool IsNear(const GameEntity& enemy, const Camera& camera) {
        float distance = camera.farDistance + 3;
        return (GameEntityExtensions::GetPosition(enemy) - camera.GetTransform().Position()).SqrMagnitude() <=
               distance * distance;
    }

    GameContext& game_ = Need();
    ITimeProvider& time_ = Need();
    IMatchModeService& matchMode_ = Need();
    IPlayerCameraHolder& camera_ = Need();
    Group<GameEntity> minds_ = game_.GetGroup(
        GameMatcher::AllOf(GameMatcher::BTree())
            .NoneOf(GameMatcher::Dead(), GameMatcher::FakeDead(), GameMatcher::AiWaking(), GameMatcher::Destroyed()));
};
REGISTER_GAME_SYSTEM(AiBTreeSystem)

/// Copies positions from the scene to the entities. It raises no events, as enemies walk all the time.
struct AiUpdatePositionSystem final : ILateSystem {
    void Late() override {
        if (game_.isGamePaused()) return;
        for (GameEntity* walker : walkers_) {
            const Transform& transform = *walker->transform();
            Quaternion rotation = transform.Rotation();
            Silently(walker->position()) = transform.Position();
            Silently(walker->rotation()) = rotation;
            Silently(walker->lookDirection()) = rotation * Vector3::Forward();
        }
    }

    GameContext& game_ = Need();
    Group<GameEntity> walkers_ =
        game_.GetGroup(GameMatcher::AllOf(GameMatcher::NavMesh(), GameMatcher::Transform(), GameMatcher::Position(),
                                          GameMatcher::Rotation(), GameMatcher::LookDirection())
                           .NoneOf(GameMatcher::Destroyed()));
};
REGISTER_GAME_SYSTEM(AiUpdatePositionSystem)

/// Marks the enemies near the player: only these are animated. In the wave mode all enemies are marked, because blows
/// land by animation, even against the train when the player is far away. Does nothing while a window is open: an enemy
/// whose animation starts then would strike.
struct AiDisableAnimatorSystem final : IntervalExecuteSystem {
    AiDisableAnimatorSystem() : IntervalExecuteSystem(0.5f) {}

    void UpdateInterval() override {
        Camera* camera = camera_.GetCamera();
        if (!game_.playerEntity() || !camera || BodiesRest(game_)) return;
        bool isWave = matchMode_.CurrentMode() == EMatchMode::Waves;
        float distance = 0.75f * camera->farDistance;
        Vector3 eye = camera->GetTransform().Position();
        for (GameEntity* enemy : enemies_.GetEntities())
            enemy->isNearbyPlayer(isWave || (GameEntityExtensions::GetPosition(*enemy) - eye).SqrMagnitude() <=
                                                distance * distance);
    }

    GameContext& game_ = Need();
    IMatchModeService& matchMode_ = Need();
    IPlayerCameraHolder& camera_ = Need();
    Group<GameEntity> enemies_ = game_.GetGroup(GameMatcher::AllOf(GameMatcher::Ai()).NoneOf(GameMatcher::Destroyed()));
};
REGISTER_GAME_SYSTEM(AiDisableAnimatorSystem)

/// While a window is open, enemies stand still and a blow that has begun waits. Fallen enemies do not change.
struct AiMeshAgentOnWindowSystem final : AReactiveSystemWithPool<GameEntity> {
    Trigger GetTrigger() const override { return GameMatcher::WindowOpened().AddedOrRemoved(); }
    void Execute(std::span<GameEntity* const>) override {
        for (GameEntity* walker : walkers_.GetEntities()) {
            NavMeshAgent& agent = *walker->navMeshAgent();
            agent.Enabled(!BodiesRest(game_));
            if (walker->hasAiDesiredPosition())
                agent.Destination(walker->aiDesiredPosition()); // again: switching off ended the path
            if (walker->hasModelView() && walker->modelView())
                walker->modelView()->Animator().Enabled(!BodiesRest(game_) && walker->isNearbyPlayer());
        }
    }

    GameContext& game_ = Need();
    Group<GameEntity> walkers_ =
        game_.GetGroup(GameMatcher::AllOf(GameMatcher::NavMeshAgent())
                           .NoneOf(GameMatcher::Dead(), GameMatcher::FakeDead(), GameMatcher::Destroyed()));
};
REGISTER_GAME_SYSTEM(AiMeshAgentOnWindowSystem)

// --- the end ---

struct AiDestroySystem final : AEachReactiveSystem<GameEntity> {
    Trigger GetTrigger() const override {
        return GameMatcher::AllOf(GameMatcher::Ai(), GameMatcher::Destroyed()).Added();
    }
    bool Filter(const GameEntity& entity) const override { return entity.isAi() && entity.isDestroyed(); }
    void ExecuteOne(GameEntity& enemy) override {
        Uid uid = enemy.uid();
        if (AttributeEntity* attributes = attribute_.GetEntityWithUid(uid)) attributes->isDestroyed(true);
        if (BodyPartsEntity* parts = bodyParts_.GetEntityWithUid(uid)) parts->isDestroyed(true);
        // Otherwise the flames would burn on the next enemy, which reuses the view.
        for (BuffEntity* buff : buff_.GetEntitiesWithOwner(uid))
            BuffActionExtensions::RemoveBuff(buffAction_, buff->uid());
        for (GameEntity* owned : game_.GetEntitiesWithOwner(uid))
            if (owned->isDropContainer()) containers_.DestroyContainer(*owned);
    }

    GameContext& game_ = Need();
    AttributeContext& attribute_ = Need();
    BodyPartsContext& bodyParts_ = Need();
    BuffContext& buff_ = Need();
    BuffActionContext& buffAction_ = Need();
    IContainerDestroyService& containers_ = Need();
};
REGISTER_GAME_SYSTEM(AiDestroySystem)

} // namespace
