// Which enemies a location has, and the ground they walk on.
#include "building/constructions_service.h"
#include "enemies/ai_respawn_service.h"
#include "enemies/enemy_settings.h"
#include "engine/container/named_services.h"
#include "engine/ecs/interval_execute_system.h"
#include "engine/ecs/reactive_system.h"
#include "engine/log/log.h"
#include "engine/math/random.h"
#include "engine/navigation/nav_mesh_agent.h"
#include "engine/navigation/nav_mesh_surface.h"
#include "items/loot.h"
#include "items/loot_views.h"
#include "model/action.h"
#include "model/components/enemy_spawn_point.h"
#include "model/container.h"
#include "model/environment.h"
#include "model/game.h"
#include "model/game_ecs_systems.h"
#include "model/systems/command_system.h"
#include "model/systems/location_initialize_system.h"
#include "model/systems/match_mode_service.h"
#include "places/location_settings.h"
#include "world/bodies_rest.h"
#include "world/game_extensions.h"
#include "world/linkable_view.h"
#include "world/location_parts.h"
#include "world/scene_link.h"
#include "world/scheduler.h"
#include "world/tutorial_service.h"

namespace {

struct AiRespawnService final : Implements<IAiRespawnService> {
    // Takes in enemies of any owner, not just those of the current location.
    void DestroyAll() override {
        for (GameEntity* enemy : enemies_.GetEntities()) enemy->isDestroyed(true);
        // At 0 neither the timed spawning nor a spawn command still waiting can bring in another
        // enemy.
        if (GameEntity* location = Location()) location->ReplaceEnemyCount(0);
    }

    // Fills the location's stock and asks for the first enemies. Each one spawned comes off the
    // stock: 10 enemies with 4 at the start leave 6 for `LocationSpawnEnemySystem`. Enemies
    // already present are not removed; that takes `DestroyAll`.
    void RespawnEnemies() override {
        GameEntity* location = Location();
        if (!location) return;
        ELocationType type = location_.Value()->LocationType();
        const LocationSpawnEnemyVo* settings = settings_.Get(type);
        if (!settings) return Log::Error("[AiRespawnService] No settings for spawn {0}", type);
        location->ReplaceEnemyCount(settings->enemyCount);
        for (int i = 0; i < settings->startEnemyCount; i++) action_.CreateEntity().AddSpawnEnemy(location->uid());
    }

    // Null while no location view is held, or when its entity does not exist.
    GameEntity* Location() const {
        auto view = location_.Value();
        return view ? game_.GetEntityWithUid(view->LocationUid()) : nullptr;
    }

    GameContext& game_ = Need();
    ActionContext& action_ = Need();
    ILocationViewHolder& location_ = Need();
    ILocationSpawnEnemyBase& settings_ = Need();
    Group<GameEntity> enemies_ = game_.GetGroup(GameMatcher::AllOf(GameMatcher::Ai()).NoneOf(GameMatcher::Destroyed()));
};
REGISTER_MATCH_SERVICE(AiRespawnService)

// --- the ground ---

/// The navigation surface of one baker. It is baked again when something has been built, moved or removed nearby.
struct NavMeshAreaView final : ObjectView, IBakeNavMeshListener, INavMeshAreaMaskListener {
    void OnBakeNavMesh(GameEntity& entity) override {
        // Cleared so that the next request is an addition again and reaches this listener.
        entity.isBakeNavMesh(false);
        meshSurface->Build();
    }
    // Sets the area without building the surface again.
    void OnNavMeshAreaMask(GameEntity&, int value) override { meshSurface->DefaultArea(value); }
    DERIVED_FIELDS(NavMeshAreaView, ObjectView, (meshSurface, Near()))

    void OnLink(GameEntity& entity) override {
        // A mask set before the view was linked would not have reached the listener, so it is
        // applied by hand.
        ObjectView::OnLink(entity);
        if (entity.hasNavMeshAreaMask()) OnNavMeshAreaMask(entity, entity.navMeshAreaMask());
    }

    Ref<NavMeshSurface> meshSurface;
};
REGISTER_COMPONENT(NavMeshAreaView)

struct NavMeshRebakeSystem final : AReactiveSystemWithPool<ActionEntity> {
    Trigger GetTrigger() const override { return ActionMatcher::RebakeAllSurfaces().Added(); }
    // Takes all commands of a run together, so a baker near ten changed objects is flagged once
    // and not ten times.
    void Execute(std::span<ActionEntity* const> commands) override {
        for (GameEntity* baker : bakers_.GetEntities()) {
            bool isNear = std::ranges::any_of(commands, [&](const ActionEntity* command) {
                // Compares squares, which saves the root. A change 12 along one axis and 10 along
                // another gives 244, within 256; 12 and 12 give 288, too far.
                return (command->rebakeAllSurfaces().SourcePosition - baker->position()).SqrMagnitude() <= 16 * 16;
            });
            // The flag leads to `OnBakeNavMesh` in the view, which does the building.
            if (isNear) baker->isBakeNavMesh(true);
        }
        // Only after the loop, because every baker has to look through the commands.
        for (ActionEntity* command : commands) command->isDestroyed(true);
    }

    GameContext& game_ = Need();
    Group<GameEntity> bakers_ =
        game_.GetGroup(GameMatcher::AllOf(GameMatcher::NavMeshBaker(), GameMatcher::Position()));
};
REGISTER_GAME_SYSTEM(NavMeshRebakeSystem)

struct ConfigureEnemyOnLocationSystem final : ALocationInitializeSystem {
    void InitializeLocation() override { enemies_.RespawnEnemies(); }

    IAiRespawnService& enemies_ = Need();
};
REGISTER_GAME_SYSTEM(ConfigureEnemyOnLocationSystem)

/// Spawns enemies one by one, up to `maxSpawnedEnemy` at a time, until the location has none left.
struct LocationSpawnEnemySystem final : IExecuteSystem {
    // Only counts the time and sends commands. `SpawnEnemySystem` lowers the stock, and only when
    // an enemy has really appeared.
    void Execute() override {
        if (!tutorialService_.IsTutorialCompleted() || BodiesRest(game_)) return; // the tutorial has enemies of its own
        auto view = location_.Value();
        GameEntity* location = view ? game_.GetEntityWithUid(view->LocationUid()) : nullptr;
        if (!location || !location->hasEnemyCount() || location->enemyCount() == 0) return;
        const LocationSpawnEnemyVo* settings = settings_.Get(view->LocationType());
        // Returns before the timer is touched, so the wait stands still while the location is full
        // and goes on from there when an enemy dies.
        if (!settings || CountLiving(location->uid()) >= settings->maxSpawnedEnemy) return;

        // The first run has no timer: it spawns nothing and just draws a delay. Later, with 0.1 s
        // left and a frame of 0.2 s, the wait is -0.1, so an enemy is ordered and a new delay
        // drawn.
        float wait = location->hasWaitTime() ? location->waitTime() - time_.DeltaTime() : 0;
        if (location->hasWaitTime() && wait <= 0) action_.CreateEntity().AddSpawnEnemy(location->uid());
        location->ReplaceWaitTime(wait > 0 ? wait : random_.Range(settings->minSpawnDelay, settings->maxSpawnDelay));
    }

    // Enemies in `FakeDead` count as living, since they are not `Dead`: one that will get up keeps
    // its place.
    int CountLiving(Uid location) const {
        int living = 0;
        // Finds enemies through the owner that `SpawnEnemySystem` gives them.
        for (GameEntity* entity : game_.GetEntitiesWithOwner(location))
            living += entity->isAi() && !entity->isDead() && !entity->isDestroyed();
        return living;
    }

    GameContext& game_ = Need();
    ActionContext& action_ = Need();
    ITimeProvider& time_ = Need();
    ILocationViewHolder& location_ = Need();
    ILocationSpawnEnemyBase& settings_ = Need();
    IRandomProvider& random_ = Need();
    ITutorialService& tutorialService_ = Need();
};
REGISTER_GAME_SYSTEM(LocationSpawnEnemySystem)

/// Enemies appear where nothing has been built, except traps. If all their places are built on, none appear.
struct SpawnEnemySystem final : ACommandSystem<ActionMatcher::SpawnEnemy> {
    void CarryOut(ActionEntity& command) override {
        Uid uid = command.spawnEnemy().OasisUid;
        GameEntity* spawner = game_.GetEntityWithUid(uid);
        // The stock is checked again for each command, since more may have been sent than there
        // are enemies left.
        if (!spawner || !spawner->hasEnemyCount() || spawner->enemyCount() == 0 || !spawner->hasSpawnEnemyPoints())
            return;
        // A copy, so that places barred now are still there for the next spawn.
        std::vector<EnemySpawnPoint> points = spawner->spawnEnemyPoints();
        std::erase_if(points,
                      [&](const EnemySpawnPoint& point) { return IsBarred(game_, constructions_, point.Position); });
        // The command is spent but the stock is not, so the timed spawning can try again later.
        if (points.empty()) return;
        // The index relies on `Range` leaving out its upper bound: three points give 0, 1 or 2.
        const EnemySpawnPoint& point = points[random_.Range(0, static_cast<int>(points.size()))];
        // Without the owner, `CountLiving` would miss this enemy and the limit would not hold.
        GameExtensions::CreateAi(game_, point.EnemyType, point.Position).AddOwner(uid);
        spawner->ReplaceEnemyCount(spawner->enemyCount() - 1);
    }

    GameContext& game_ = Need();
    const IConstructionsBase& constructions_ = Need();
    IRandomProvider& random_ = Need();
};
REGISTER_GAME_SYSTEM(SpawnEnemySystem)

/// Loot lies inside the dead enemy. It can be searched once the body has fallen, and never in the wave mode.
struct SetEnemyAsDropContainerSystem final : ACommandSystem<ActionMatcher::SetEnemyAsDropContainer> {
    void CarryOut(ActionEntity& command) override {
        auto [uid, type] = command.setEnemyAsDropContainer();
        GameEntity* enemy = game_.GetEntityWithUid(uid);
        const SimpleDropContainerVo* leaves = settings_.Get(type);
        // An enemy type without loot settings leaves nothing.
        if (!enemy || !leaves || matchMode_.CurrentMode() == EMatchMode::Waves) return;
        GameEntity& container = containers_.CreateSimple(enemy->position(), enemy->rotation(), *leaves);
        // Ties the container to the body, which the timer below finds again through this owner.
        container.ReplaceOwner(uid);
        container.isInvisible(true);
        // Lifted by the timer below, once the fall is over.
        container.isIgnoreInteracting(true);
        constexpr int FallS = 1;
        SchedulerExtensions::CreateTimerAction(
            scheduler_,
            [&game = game_, &contents = container_, uid = container.uid()] {
                // Here `uid` is that of the container, not of the enemy as above. The container is
                // looked up afresh because it may be gone after the wait, and a reference kept
                // from before would then be invalid.
                GameEntity* fallen = game.GetEntityWithUid(uid);
                if (!fallen) return;
                fallen->isIgnoreInteracting(false);
                // Not at the death: empty containers of enemies are destroyed, and the items arrive a frame later.
                if (ContainerEntity* loot = contents.GetEntityWithUid(uid)) loot->ReplaceOwner(fallen->owner().Uid);
                auto* view = ViewOf<DropContainerView>(fallen);
                const GameEntity* body = OwnerOf(game, *fallen);
                // The container can be searched by now in any case; without a view, a body or its
                // target points only the covering is left out.
                if (view && body && body->hasTargetPoints()) view->Cover(body->targetPoints());
            },
            FallS);
    }

    GameContext& game_ = Need();
    ContainerContext& container_ = Need();
    SchedulerContext& scheduler_ = Need();
    IAiContainersBase& settings_ = Need();
    IMatchModeService& matchMode_ = Need();
    IDropContainerFactory& containers_ = Need();
};
REGISTER_GAME_SYSTEM(SetEnemyAsDropContainerSystem)

} // namespace
