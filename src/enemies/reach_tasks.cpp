// Can the enemy get at it?
#include "building/constructions_service.h"
#include "enemies/ai_service.h"
#include "enemies/ai_task_builder.h"
#include "enemies/nav_mesh_service.h"
#include "engine/container/named_services.h"
#include "engine/math/random.h"
#include "engine/navigation/nav_mesh_agent.h"
#include "engine/scene/scene_object.h"
#include "model/components/phase_settings.h"
#include "model/game.h"
#include "world/game_extensions.h"
#include "world/layer_masks.h"
#include "world/ray_cast_provider.h"

using GameEntityExtensions::GetPosition;

namespace {

bool IsPartOf(const RaycastHit& hit, const GameEntity& entity) {
    if (!entity.hasTransform()) return false;
    const SceneObject* object = hit.object;
    while (object && &object->GetTransform() != entity.transform().Get()) object = object->Parent();
    return object;
}

class AttackActionBuilder final : public AInstantTaskBuilder {
public:
    std::string_view Name() const override { return "attack"; }
    bool Run(GameEntity& enemy) override {
        GameEntity* target = ai_.GetTarget(enemy);
        const AiAttackData* attack = target ? ChooseAttack(enemy, *target) : nullptr;
        if (!attack) return false;
        if (target->isPlayer()) target->isInteracted(true); // which can be heard
        enemy.ReplaceAiCurrentAttackData(*attack);
        enemy.ReplaceAiAttack(target->uid());
        return true;
    }

private:
    /// Null if there is none that it could use now.
    const AiAttackData* ChooseAttack(const GameEntity& enemy, const GameEntity& target) {
        Vector3 eye = enemy.lookPoint()->Position(), way = ai_.GetTargetPosition(enemy, target) - eye;
        bool isTrain = target.isLocomotive();
        if (!isTrain && IsBlocked(eye, way, target)) return nullptr;

        const AiPhaseSettingsVo& phase = enemy.aiPhaseSettings();
        auto canUse = [&](const AiAttackData& attack, bool coolsDown) {
            return !coolsDown && (isTrain || way.Magnitude() <= attack.MaxDistance);
        };
        bool first = canUse(phase.FirstAttack, enemy.hasAiFirstAttackCooldown());
        bool second = canUse(phase.SecondAttack, enemy.hasAiSecondAttackCooldown());
        if (first && second) first = random_.Value() >= 0.5f;
        return first ? &phase.FirstAttack : second ? &phase.SecondAttack : nullptr;
    }
    bool IsBlocked(const Vector3& eye, const Vector3& way, const GameEntity& target) {
        RaycastHit hit;
        return rays_.Raycast(eye, way.Normalized(), hit, way.Magnitude(), LayerMasks::All, Triggers::Ignore) &&
               hit.object->Layer() != Layers::PlayerLayer && !IsPartOf(hit, target);
    }

    IAiService& ai_ = Need();
    IRandomProvider& random_ = Need();
    IRayCastProvider& rays_ = Need();
};
REGISTER_SERVICE(AttackActionBuilder)

/// Either there is a way to it, or one to a place from which it is in sight and within reach.
class AWayBuilder : public AInstantTaskBuilder {
protected:
    /// The player, if somebody can still be after him.
    GameEntity* LivingPlayer() const {
        GameEntity* player = game_.playerEntity();
        return player && !player->isPlayerDead() ? player : nullptr;
    }
    static bool IsWayTo(const GameEntity& enemy, const Vector3& position) {
        NavMeshAgent* agent = enemy.navMeshAgent().Get();
        return agent && agent->CanReach(position);
    }
    /// To the place nearest to the point, if that is within reach of it.
    bool IsWayNear(const GameEntity& enemy, const Vector3& point, NavMeshHit& place) {
        return mesh_.SamplePosition(point, place, ai_.GetPotentialMaxAttackDistance(enemy), -1) &&
               IsWayTo(enemy, place.position);
    }
    /// Where to stand to get at a construction: there is no mesh below it, and only one side may be open.
    std::optional<Vector3> PlaceBeside(const GameEntity& enemy, const GameEntity& construction) {
        Vector3 position = GetPosition(construction);
        if (IsWayTo(enemy, position)) return position;
        NavMeshHit place;
        if (IsWayNear(enemy, position, place)) return place.position;
        for (const Vector3& offset :
             {Vector3{0, 0, 0.2f}, Vector3{0.2f, 0, 0}, Vector3{0, 0, -0.2f}, Vector3{-0.2f, 0, 0}})
            if (IsWayNear(enemy, position + offset, place) && IsInSight(enemy, place.position, construction))
                return place.position;
        return {};
    }
    /// From there, with nothing in between that would stop a blow.
    bool IsInSight(const GameEntity& enemy, const Vector3& place, const GameEntity& target) {
        Vector3 from = place + enemy.aiBodyCenter()->LocalPosition(), way = GetPosition(target) + Vector3::Up() - from;
        int count =
            rays_.SphereCastNonAlloc(from, 0.3f, way.Normalized(), hits_, ai_.GetPotentialMaxAttackDistance(enemy),
                                     LayerMasks::Attackable, Triggers::Ignore);
        auto isFirst = [&](const RaycastHit& hit) {
            return hit.distance == hits_[0].distance && IsPartOf(hit, target);
        };
        return std::any_of(hits_.begin(), hits_.begin() + count,
                           isFirst); // before a wall it touches more than one thing
    }

    GameContext& game_ = Need();
    IAiService& ai_ = Need();

private:
    IRayCastProvider& rays_ = Need();
    INavMeshService& mesh_ = Need();
    std::array<RaycastHit, 4> hits_;
};

class PathToPlayerExistsConditionBuilder final : public AWayBuilder {
public:
    std::string_view Name() const override { return "path to player exists"; }
    bool Run(GameEntity& enemy) override {
        GameEntity* player = LivingPlayer();
        if (!player) return false;
        Vector3 position = GetPosition(*player);
        NavMeshHit place;
        return IsWayTo(enemy, position) ||
               (IsWayNear(enemy, position, place) && IsInSight(enemy, place.position, *player));
    }
};
REGISTER_SERVICE(PathToPlayerExistsConditionBuilder)

class MoveToTargetActionBuilder final : public AWayBuilder {
public:
    std::string_view Name() const override { return "move to target"; }
    bool Run(GameEntity& enemy) override {
        GameEntity* target = ai_.GetTarget(enemy);
        if (!target) return false;
        if (target->isFurniture() && IsOnItsWay(enemy, *target)) return true;
        enemy.ReplaceAiDesiredPosition(Goal(enemy, *target));
        return true;
    }

private:
    Vector3 Goal(GameEntity& enemy, const GameEntity& target) {
        if (target.isFurniture()) return PlaceBeside(enemy, target).value_or(GetPosition(target));
        if (!target.isLocomotive()) return GetPosition(target);
        train_.UpdateTrainTargetPoint(enemy);
        return enemy.trainTargetPoint();
    }
    /// To a place beside it, so that another need not be looked for.
    bool IsOnItsWay(const GameEntity& enemy, const GameEntity& construction) {
        return enemy.hasAiDesiredPosition() && Distance(enemy.aiDesiredPosition(), GetPosition(construction)) <=
                                                   ai_.GetPotentialMaxAttackDistance(enemy);
    }

    ITrainService& train_ = Need();
};
REGISTER_SERVICE(MoveToTargetActionBuilder)

/// The one nearest to the player, but a wall before a floor.
class FindConstructionToAttackActionBuilder final : public AWayBuilder {
public:
    std::string_view Name() const override { return "find construction to attack"; }
    bool Run(GameEntity& enemy) override {
        GameEntity* player = LivingPlayer();
        GameEntity* construction = player ? Choose(enemy, GetPosition(*player)) : nullptr;
        if (construction) enemy.ReplaceTarget(construction->uid());
        return construction;
    }

private:
    GameEntity* Choose(const GameEntity& enemy, const Vector3& player) {
        Vector3 center = ai_.GetDetectionRadiusCenter(enemy);
        float radius = ai_.GetDetectionRadius(enemy), nearest = std::numeric_limits<float>::max();
        GameEntity* chosen = nullptr;
        for (GameEntity* construction : attackable_) {
            Vector3 position = GetPosition(*construction);
            if ((position - center).SqrMagnitude() > radius * radius || !PlaceBeside(enemy, *construction)) continue;
            if (chosen && constructions_.IsFloor(*chosen) && !constructions_.IsFloor(*construction))
                chosen = construction;
            float distance = (position - player).SqrMagnitude();
            if (distance >= nearest) continue;
            chosen = construction;
            nearest = distance;
        }
        return chosen;
    }

    IConstructionsService& constructions_ = Need();
    Group<GameEntity> attackable_ = game_.GetGroup(
        GameMatcher::AllOf(GameMatcher::Furniture(), GameMatcher::Health()).NoneOf(GameMatcher::Destroyed()));
};
REGISTER_SERVICE(FindConstructionToAttackActionBuilder)

} // namespace
