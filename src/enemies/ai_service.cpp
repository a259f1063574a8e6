#include "enemies/ai_service.h"

#include "engine/container/named_services.h"
#include "engine/ecs/interval_execute_system.h"
#include "engine/log/log.h"
#include "engine/navigation/nav_mesh_agent.h"
#include "engine/scene/scene_object.h"
#include "model/components/phase_settings.h"
#include "model/game.h"
#include "world/game_extensions.h"
#include "world/layer_masks.h"
#include "world/ray_cast_provider.h"

using GameEntityExtensions::GetPosition;

bool IsLarge(const NavMeshAgent& body) {
    constexpr float Ordinary = 0.5f; // metres
    return body.radius > Ordinary;
}

bool Faces(const GameEntity& player, const Vector3& enemy) {
    constexpr float ToEitherSide = 50; // degrees, as far as the player sees in first person
    Vector3 way = enemy - GetPosition(player);
    return Angle(way.Flat().Normalized(), player.lookDirection().Flat()) <= ToEitherSide;
}

namespace {

struct AiService final : Implements<IAiService> {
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

    std::optional<Vector3> PlaceToStrike(const GameEntity& attacker, const GameEntity& target) override {
        NavMeshAgent* agent = attacker.navMeshAgent().Get();
        Vector3 position = GetPosition(target);
        if (!agent) return {};
        if (agent->CanReach(position)) return position;
        if (!target.isPlayer()) return PlaceBeside(attacker, target);
        return PlaceAtPlayer(attacker, target);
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

    /// A place from which an attacker can hit a player whom it cannot walk up to.
    struct FoundPlace {
        std::optional<Vector3> place, beside;
        Vector3 player;
        float at = std::numeric_limits<float>::lowest(), besideAt = at;
    };

    /// The ground nearest to the player may be behind a wall, for example when the player stands on a bed. Then the
    /// attacker looks for ground beside the player, at most twice a second.
    std::optional<Vector3> PlaceAtPlayer(const GameEntity& attacker, const GameEntity& player) {
        constexpr float KeptS = 0.5f;
        Vector3 position = GetPosition(player);
        float now = time_.Time();
        auto [known, isNew] = found_.try_emplace(attacker.uid());
        FoundPlace& found = known->second;
        if (found.player == position && now - found.at < KeptS) return found.place;
        found.player = position;
        found.at = now;
        // Removes the entries of attackers that no longer ask for a place.
        if (isNew) std::erase_if(found_, [&](const auto& one) { return now - one.second.at > KeptS; });
        NavMeshHit ground;
        if (!IsWayNear(attacker, position, ground)) return found.place = {};
        if (IsInReach(attacker, ground.position, player)) return found.place = position;
        if (now - found.besideAt >= KeptS) {
            found.besideAt = now;
            found.beside = PlaceBesidePlayer(attacker, player);
        }
        return found.place = found.beside;
    }
    std::optional<Vector3> PlaceBesidePlayer(const GameEntity& attacker, const GameEntity& player) {
        constexpr float Step = 0.9f; // metres
        NavMeshHit ground;
        for (float turn = 0; turn < 360; turn += 45) {
            Vector3 beside = GetPosition(player) + Quaternion::Euler(0, turn, 0) * Vector3{0, 0, Step};
            if (IsWayNear(attacker, beside, ground) && IsInReach(attacker, ground.position, player))
                return ground.position;
        }
        return {};
    }
    /// Finds a place at any side, as constructions have no navigation mesh below them.
    std::optional<Vector3> PlaceBeside(const GameEntity& attacker, const GameEntity& construction) {
        Vector3 position = GetPosition(construction);
        NavMeshHit place;
        if (IsWayNear(attacker, position, place)) return place.position;
        for (const Vector3& offset :
             {Vector3{0, 0, 0.2f}, Vector3{0.2f, 0, 0}, Vector3{0, 0, -0.2f}, Vector3{-0.2f, 0, 0}})
            if (IsWayNear(attacker, position + offset, place) && IsInReach(attacker, place.position, construction))
                return place.position;
        return {};
    }
    /// Whether the attacker can walk to a place within its reach of `point`.
    bool IsWayNear(const GameEntity& attacker, const Vector3& point, NavMeshHit& place) {
        return attacker.navMeshAgent()->SampleReachable(point, place, GetPotentialMaxAttackDistance(attacker));
    }
    /// Whether a blow from `place` would land. Other enemies do not count: they step aside.
    bool IsInReach(const GameEntity& attacker, const Vector3& place, const GameEntity& target) {
        Vector3 aim = GetTargetPosition(attacker, target), ahead = aim - place;
        // The attacker turns to its target, but does not tilt. Its eyes turn with it: those of a crawler are far ahead
        // of its body.
        ahead.y = 0;
        Vector3 eye = place + Quaternion::LookRotation(ahead) * attacker.lookPoint()->LocalPosition();
        Vector3 from = StartOfBlow(place, eye);
        return ReachTo(eye, aim, target) <= GetPotentialMaxAttackDistance(attacker) &&
               !IsBlocked(rays_, from, aim - from, target, LayerMasks::All & ~Layers::Mask({"Ai"}));
    }
    /// The point to turn to. For the train, that is half way between its middle and the place to strike from.
    static Vector3 LookPosition(const GameEntity& attacker, const GameEntity& target) {
        Vector3 position = GetPosition(target);
        return target.isLocomotive() ? (attacker.trainTargetPoint() + position) / 2 : position;
    }

    GameContext& game_ = Need();
    ITimeProvider& time_ = Need();
    IRayCastProvider& rays_ = Need();
    std::map<Uid, FoundPlace> found_; // by attacker
};
REGISTER_MATCH_SERVICE(AiService)

} // namespace
