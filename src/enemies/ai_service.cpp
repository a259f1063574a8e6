#include "enemies/ai_service.h"

#include "engine/container/named_services.h"
#include "engine/ecs/interval_execute_system.h"
#include "engine/log/log.h"
#include "engine/navigation/nav_mesh_agent.h"
#include "engine/scene/scene_object.h"
#include "model/components/phase_settings.h"
#include "model/game.h"
#include "world/game_extensions.h"

using GameEntityExtensions::GetPosition;

bool IsLarge(const NavMeshAgent& body) {
    constexpr float Ordinary = 0.5f; // metres
    return body.radius > Ordinary;
}

bool Faces(const GameEntity& player, const Vector3& enemy) {
    constexpr float ToEitherSide = 50; // degrees, as far as his own eyes see
    Vector3 way = enemy - GetPosition(player);
    return Angle(way.Flat().Normalized(), player.lookDirection().Flat()) <= ToEitherSide;
}

namespace {

class AiService final : public Implements<IAiService> {
public:
    bool IsTargetAvailable(const GameEntity& attacker) override {
        GameEntity* target = GetTarget(attacker);
        return target && target->isOnGround() && !target->isPlayerDead();
    }

    void LookToTarget(GameEntity& attacker, const GameEntity& target) override {
        Vector3 way = LookPosition(attacker, target) - GetPosition(attacker);
        Quaternion goal = Quaternion::LookRotation(way.Flat());
        float step = attacker.navMeshAgent()->angularSpeed * time_.DeltaTime() * 3;
        attacker.ReplaceRotation(RotateTowards(attacker.rotation(), goal, step));
    }

    bool IsTargetInAttackAngle(const GameEntity& attacker, float maxAngle) override {
        GameEntity* target = GetTarget(attacker);
        if (!target) return false;
        Vector3 way = LookPosition(attacker, *target) - GetPosition(attacker), ahead = attacker.lookDirection();
        return Angle(way.Flat().Normalized(), ahead.Flat()) <= maxAngle;
    }

    GameEntity* GetTarget(const GameEntity& attacker) override {
        return attacker.hasTarget() ? game_.GetEntityWithUid(attacker.target().Uid) : nullptr;
    }

    bool TryGetTarget(const GameEntity& attacker, GameEntity*& target) override {
        target = GetTarget(attacker);
        return attacker.hasTarget();
    }

    Vector3 GetTargetPosition(const GameEntity& attacker, const GameEntity& target) override {
        if (target.isLocomotive()) return attacker.trainTargetPoint();
        if (target.hasLookPoint() && target.lookPoint()) return target.lookPoint()->Position();
        if (!target.isFurniture()) Log::Error("[AiService] No look point {0}", target);
        return GetPosition(target);
    }

    bool GetTargetPosition(const GameEntity& attacker, Vector3& position) override {
        GameEntity* target = GetTarget(attacker);
        position = target ? GetTargetPosition(attacker, *target) : Vector3{};
        return target;
    }

    float GetPotentialMaxAttackDistance(const GameEntity& attacker) override {
        const AiPhaseSettingsVo& phase = attacker.aiPhaseSettings();
        return std::max(phase.FirstAttack.MaxDistance, phase.SecondAttack.MaxDistance);
    }

    float GetCurrentMaxAttackDistance(const GameEntity& attacker) override {
        const AiPhaseSettingsVo& phase = attacker.aiPhaseSettings();
        if (attacker.hasAiFirstAttackCooldown()) return phase.SecondAttack.MaxDistance;
        if (attacker.hasAiSecondAttackCooldown()) return phase.FirstAttack.MaxDistance;
        return GetPotentialMaxAttackDistance(attacker);
    }

    bool IsTargetInRadius(const GameEntity& attacker, const GameEntity& target) override {
        Vector3 position = target.isLocomotive() ? attacker.trainTargetPoint() : GetPosition(target);
        float radius = GetDetectionRadius(attacker);
        return (position - GetDetectionRadiusCenter(attacker)).SqrMagnitude() <= radius * radius;
    }

    float GetDetectionRadius(const GameEntity& attacker) override {
        return attacker.hasTarget() ? attacker.aiPassiveRadius() : attacker.aiAggressiveRadius();
    }

    Vector3 GetDetectionRadiusCenter(const GameEntity& attacker) override {
        return attacker.hasTarget() ? attacker.aiPassiveRadiusCenter() : attacker.aiAggressiveRadiusCenter();
    }

private:
    /// What it turns to. The train is long: it looks between its middle and where it strikes.
    static Vector3 LookPosition(const GameEntity& attacker, const GameEntity& target) {
        Vector3 position = GetPosition(target);
        return target.isLocomotive() ? (attacker.trainTargetPoint() + position) / 2 : position;
    }

    GameContext& game_ = Need();
    ITimeProvider& time_ = Need();
};
REGISTER_SERVICE(AiService)

} // namespace
