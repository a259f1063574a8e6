// How far enemies notice the player, how long they remember a target, and where they attack the train.
#include "enemies/ai_service.h"
#include "enemies/enemy_countdown.h"
#include "enemies/enemy_settings.h"
#include "enemies/nav_mesh_service.h"
#include "engine/container/named_services.h"
#include "engine/ecs/reactive_system.h"
#include "engine/log/log.h"
#include "engine/navigation/navigation.h"
#include "model/action.h"
#include "model/attribute.h"
#include "model/game.h"
#include "model/game_ecs_systems.h"
#include "model/systems/command_system.h"
#include "world/game_extensions.h"
#include "world/layer_masks.h"
#include "world/ray_cast_provider.h"
#include "world/tutorial_service.h"

namespace {

/// Moves the circles in which an enemy notices the player. The wide circle is centred on the enemy. The small one is
/// ahead of the enemy, and begins a metre behind it.
struct AiUpdateRadiusesCenterSystem final : IExecuteSystem {
    void Execute() override {
        for (GameEntity* enemy : enemies_.GetEntities()) {
            Vector3 position = GameEntityExtensions::GetPosition(*enemy);
            enemy->ReplaceAiPassiveRadiusCenter(position);
            enemy->ReplaceAiAggressiveRadiusCenter(position +
                                                   (enemy->aiAggressiveRadius() - 1) * enemy->lookDirection());
        }
    }

    GameContext& game_ = Need();
    Group<GameEntity> enemies_ =
        game_.GetGroup(GameMatcher::AllOf(GameMatcher::AiAggressiveRadius(), GameMatcher::AiPassiveRadius(),
                                          GameMatcher::LookDirection())
                           .NoneOf(GameMatcher::Destroyed()));
};
REGISTER_GAME_SYSTEM(AiUpdateRadiusesCenterSystem)

struct StealthCreateRecalculateAiRadiusesSystem final : AReactiveSystemWithPool<GameEntity> {
    Trigger GetTrigger() const override { return GameMatcher::Stealth().AddedOrRemoved().If(GameMatcher::Player()); }
    void Execute(std::span<GameEntity* const>) override {
        if (!tutorialService_.IsTutorialCompleted()) return;
        for (GameEntity* enemy : enemies_) action_.CreateEntity().AddAiRecalculateRadiuses(enemy->uid());
    }

    ActionContext& action_ = Need();
    ITutorialService& tutorialService_ = Need();
    GameContext& game_ = Need();
    Group<GameEntity> enemies_ = game_.GetGroup(GameMatcher::AllOf(GameMatcher::Ai()).NoneOf(GameMatcher::Destroyed()));
};
REGISTER_GAME_SYSTEM(StealthCreateRecalculateAiRadiusesSystem)

struct AiKeepTargetTimerSystem final
    : AEnemyCountdownSystem<GameContext, GameMatcher::AiKeepTargetTimer, &GameEntity::aiKeepTargetTimer,
                            &GameEntity::ReplaceAiKeepTargetTimer, &GameEntity::RemoveAiKeepTargetTimer> {};
REGISTER_GAME_SYSTEM(AiKeepTargetTimerSystem)

// --- the train ---

struct TrainService final : Implements<ITrainService> {
    void UpdateTrainTargetPoint(GameEntity& attacker) override {
        if (attacker.hasCountdown() && attacker.hasTrainTargetPoint()) return;
        Vector3 position = GameEntityExtensions::GetPosition(attacker);
        auto point = Beside(position);
        attacker.ReplaceTrainTargetPoint(point.value_or(position));
        if (point) attacker.ReplaceCountdown(2);
    }

    /// Returns the nearest place to stand on the attacker's side of the train. None if it cannot be found.
    std::optional<Vector3> Beside(const Vector3& attacker) const {
        GameEntity* train = game_.locomotiveEntity();
        Vector3 way = train ? GameEntityExtensions::GetPosition(*train) - attacker : Vector3();
        RaycastHit hull;
        if (!train || !rays_.Raycast(attacker - way * 10, way.Normalized(), hull, std::numeric_limits<float>::max(),
                                     LayerMasks::Train, Triggers::Collide)) {
            Log::Error("[TrainService] Train should always be raycastable");
            return {};
        }
        NavMeshHit ground;
        if (navigation_.SamplePosition(hull.point, ground, std::numeric_limits<float>::max(), -1))
            return ground.position;
        Log::Error("[TrainService] Sample position for train not found");
        return {};
    }

    GameContext& game_ = Need();
    IRayCastProvider& rays_ = Need();
    INavMeshService& navigation_ = Need();
};
REGISTER_MATCH_SERVICE(TrainService)

/// In the wave mode, an enemy that comes back to the train after another target looks for a new place.
struct AiRemoveTrainTargetSystem final : AEachReactiveSystem<GameEntity> {
    Trigger GetTrigger() const override { return GameMatcher::Target().AddedOrRemoved().If(GameMatcher::Ai()); }
    void ExecuteOne(GameEntity& enemy) override {
        GameEntity* target = enemy.hasTarget() ? game_.GetEntityWithUid(enemy.target().Uid) : nullptr;
        if (!(target && target->isLocomotive()) && enemy.hasTrainTargetPoint()) enemy.RemoveTrainTargetPoint();
    }

    GameContext& game_ = Need();
};
REGISTER_GAME_SYSTEM(AiRemoveTrainTargetSystem)

/// At 100 points of stealth, no unhurt enemy notices the player. A hurt enemy is more watchful.
struct AiRecalculateRadiusesSystem final : ACommandSystem<ActionMatcher::AiRecalculateRadiuses> {
    void CarryOut(ActionEntity& command) override {
        Uid uid = command.aiRecalculateRadiuses().Target;
        GameEntity *enemy = game_.GetEntityWithUid(uid), *player = game_.playerEntity();
        AttributeEntity* attributes = attribute_.GetEntityWithUid(uid);
        if (!enemy || !attributes || !player) return;
        bool isHurt = attributes->health() < attributes->activeMaxHealth();
        float sight = std::max((isHurt ? 150 : 100) - player->stealth(), 0.f) / 100;
        const ZombieSettingsVo& settings = settings_.Get(enemy->enemyType());
        float passive = sight * settings.passiveDetectionRadius;
        enemy->ReplaceAiPassiveRadius(passive);
        enemy->ReplaceAiAggressiveRadius(std::min(sight * settings.aggressiveDetectionRadius, passive / 2));
    }

    GameContext& game_ = Need();
    AttributeContext& attribute_ = Need();
    IZombieSettingsBase& settings_ = Need();
};
REGISTER_GAME_SYSTEM(AiRecalculateRadiusesSystem)

} // namespace
