// Keeps enemies at arm's length, so that the player can see what is attacking.

#include "enemies/ai_service.h"
#include "enemies/enemy_phases.h"
#include "engine/ecs/interval_execute_system.h"
#include "engine/navigation/nav_mesh_agent.h"
#include "engine/scene/transform.h"
#include "model/body_parts.h"
#include "model/components/phase_settings.h"
#include "model/game.h"
#include "model/game_ecs_systems.h"
#include "world/layer_masks.h"
#include "world/ray_cast_provider.h"

namespace {

/// An enemy that attacks the player stops at arm's length. If the player or another enemy is too close, it steps back.
struct AiArmsLengthSystem final : IExecuteSystem {
    void Execute() override {
        for (GameEntity* enemy : enemies_) {
            NavMeshAgent* agent = enemy->navMeshAgent().Get();
            if (!agent) continue;
            const GameEntity* target = ai_.GetTarget(*enemy);
            agent->stoppingDistance = Close;
            if (target && target->isPlayer() && target->hasPosition()) KeepDistance(*enemy, *agent, *target);
        }
    }

    void KeepDistance(const GameEntity& enemy, NavMeshAgent& agent, const GameEntity& player) {
        Vector3 way = (enemy.position() - player.position()).Flat();
        float distance = way.Magnitude(), wanted = ai_.GetPotentialMaxAttackDistance(enemy) * Arm + Head(enemy, player);
        if (distance < wanted + Slack && IsHidden(enemy, player, enemy.position())) wanted = Close;
        // Beside the player, if a wall is between the player and the nearest ground.
        Vector3 goal = ai_.PlaceToStrike(enemy, player).value_or(player.position());
        agent.stoppingDistance = std::max(wanted - (goal - player.position()).Flat().Magnitude(), 0.f);

        float tooNear = wanted - distance, tooFar = -tooNear, seconds = time_.DeltaTime();
        if (tooNear > Slack && distance > Slack && !GoesRound(agent, distance))
            StepBack(enemy, player, way / distance * std::min(tooNear - Slack, Speed * seconds));
        if (tooFar <= Slack) return;
        // A player who steps away is followed before the next blow.
        if (tooFar < Follows && !enemy.hasAiAttack() && !agent.HasPath()) agent.Destination(goal);
        if (Lunges(enemy, agent))
            agent.Move(way / -distance * std::min(tooFar, WalkingSpeed(enemy, bodyParts_) * seconds));
    }

    /// Moves the enemy back, but undoes this step if the enemy could not hit the player from there.
    void StepBack(const GameEntity& enemy, const GameEntity& target, const Vector3& step) {
        NavMeshAgent& agent = *enemy.navMeshAgent();
        agent.Move(step);
        Vector3 back = agent.GetTransform().Position();
        if (IsHidden(enemy, target, back)) agent.Move(enemy.position() - back);
    }
    /// Large enemies follow until the blow lands, so the player has to dodge sideways, not back.
    static bool Lunges(const GameEntity& enemy, const NavMeshAgent& agent) {
        constexpr float Swing = 0.7f; // seconds
        if (!enemy.hasAiAttack() || !enemy.hasAiCurrentAttackData() || !IsLarge(agent)) return false;
        const AiAttackData& attack = enemy.aiCurrentAttackData();
        bool isFirst = attack.attackType == EAttackType::First;
        if (isFirst ? !enemy.hasAiFirstAttackCooldown() : !enemy.hasAiSecondAttackCooldown()) return false;
        float wait = isFirst ? enemy.aiFirstAttackCooldown().CurrentTimeS : enemy.aiSecondAttackCooldown().CurrentTimeS;
        return attack.AttackCooldown - wait < Swing;
    }
    /// Whether something low hides the player from a crawler, which must then come nearer or go round it.
    bool IsHidden(const GameEntity& enemy, const GameEntity& target, const Vector3& place) {
        if (!enemy.hasLookPoint() || !enemy.lookPoint() || enemy.lookPoint()->LocalPosition().z <= 0) return false;
        Vector3 start = StartOfBlow(place, enemy.lookPoint()->Position());
        return IsBlocked(rays_, start, ai_.GetTargetPosition(enemy, target) - start, target,
                         LayerMasks::All & ~Layers::Mask({"Ai"}));
    }
    static bool GoesRound(NavMeshAgent& agent, float distance) {
        constexpr float Bend = 0.1f; // metres
        return agent.HasPath() && agent.RemainingDistance() > distance + Bend;
    }
    /// Returns how far a crawler's head is ahead of its body. The crawler stops that much farther away, so that the
    /// player can see it. Zero if the player stands higher than the crawler.
    static float Head(const GameEntity& enemy, const GameEntity& target) {
        constexpr float Step = 0.25f;
        bool isLow = target.position().y < enemy.position().y + Step;
        return isLow && enemy.hasLookPoint() && enemy.lookPoint() ? enemy.lookPoint()->LocalPosition().z : 0;
    }
    static constexpr float Arm = 0.65f, // distance from the player, as a share of the enemy's reach
        Close = 0.8f,                   // metres, from all other goals
        Slack = 0.05f,                  // metres: smaller distances need no correction
        Follows = 2,                    // metres beyond arm's length: a player farther away is left to the tree
        Speed = 1.5f;                   // metres per second, when the enemy steps back

    IAiService& ai_ = Need();
    IRayCastProvider& rays_ = Need();
    ITimeProvider& time_ = Need();
    GameContext& game_ = Need();
    const BodyPartsContext& bodyParts_ = Need();
    Group<GameEntity> enemies_ =
        game_.GetGroup(GameMatcher::AllOf(GameMatcher::Ai(), GameMatcher::NavMeshAgent(),
                                          GameMatcher::AiPhaseSettings(), GameMatcher::Position())
                           .NoneOf(GameMatcher::Dead(), GameMatcher::FakeDead(), GameMatcher::Destroyed()));
};
REGISTER_GAME_SYSTEM(AiArmsLengthSystem)

} // namespace
