// Words that choose where an enemy goes, and words that check its own state. The enemy walks to its
// `AiDesiredPosition`.
#include "enemies/ai_service.h"
#include "enemies/ai_task_builder.h"
#include "enemies/nav_mesh_service.h"
#include "engine/container/named_services.h"
#include "engine/math/random.h"
#include "engine/navigation/nav_mesh_agent.h"
#include "engine/scene/transform.h"
#include "model/game.h"
#include "world/game_extensions.h"
#include "world/ray_cast_provider.h"

namespace {

struct FindRandomPointActionBuilder final : ATaskBuilder {
    void Fill(TreeBuilder& tree, GameEntity& enemy, const TaskValues& values) override {
        tree.Condition(std::string(Name()), [this, &enemy, &values] {
            int minOffset = IntOf(values, "minOffset"), maxOffset = IntOf(values, "maxOffset");
            Vector2 way = random_.GetNormalizedVector2() * static_cast<float>(random_.Range(minOffset, maxOffset));
            NavMeshHit place;
            if (!mesh_.SamplePosition(GameEntityExtensions::GetPosition(enemy) + Vector3{way.x, 0, way.y}, place,
                                      AnyDistance, -1))
                return false;
            enemy.ReplaceAiDesiredPosition(place.position);
            return true;
        });
    }

    static constexpr float AnyDistance = std::numeric_limits<float>::infinity();

    IRandomProvider& random_ = Need();
    INavMeshService& mesh_ = Need();
};
REGISTER_AI_TASK(FindRandomPointActionBuilder, "maxOffset", "minOffset")

/// Picks a place near the target that the enemy can walk to and the target can shoot at: the player should never have
/// to wait for an enemy that stays out of sight.
struct FindPointAroundTargetActionBuilder final : ATaskBuilder {
    void Fill(TreeBuilder& tree, GameEntity& enemy, const TaskValues& values) override {
        tree.Condition(std::string(Name()), [this, &enemy, &values] {
            const GameEntity* target = ai_.GetTarget(enemy);
            NavMeshAgent* agent = enemy.navMeshAgent().Get();
            if (!target || !agent) return false;
            Vector3 middle = GameEntityExtensions::GetPosition(*target);
            middle.y = GameEntityExtensions::GetPosition(enemy).y;
            constexpr float Near = 2; // metres
            constexpr int Tries = 8;
            for (int i = 0; i < Tries; i++) {
                float distance = random_.Range(FloatOf(values, "minOffset"), FloatOf(values, "maxOffset"));
                Vector3 way = Quaternion::Euler(0, random_.Range(0.f, 360.f), 0) * Vector3{0, 0, distance};
                NavMeshHit place;
                if (!agent->SampleReachable(middle + way, place, Near) || !IsInSight(*target, place.position)) continue;
                enemy.ReplaceAiDesiredPosition(place.position);
                return true;
            }
            return false;
        });
    }

    bool IsInSight(const GameEntity& target, const Vector3& place) {
        return !target.hasLookPoint() || !target.lookPoint() ||
               HasLineOfFire(rays_, target.lookPoint()->Position(), place + Vector3::Up());
    }

    IAiService& ai_ = Need();
    IRandomProvider& random_ = Need();
    IRayCastProvider& rays_ = Need();
};
REGISTER_AI_TASK(FindPointAroundTargetActionBuilder, "maxOffset", "minOffset")

struct RemoveDesiredPositionActionBuilder final : AInstantTaskBuilder {
    bool Run(GameEntity& enemy) override {
        if (enemy.hasAiDesiredPosition()) enemy.RemoveAiDesiredPosition();
        return true;
    }
};
REGISTER_AI_TASK(RemoveDesiredPositionActionBuilder)

/// The time is chosen at random once for each enemy, and then stays the same.
struct WaitTimeActionBuilder final : ATaskBuilder {
    void Fill(TreeBuilder& tree, GameEntity&, const TaskValues& values) override {
        tree.Wait(std::string(Name()), random_.Range(FloatOf(values, "minWaitTime"), FloatOf(values, "maxWaitTime")));
    }

    IRandomProvider& random_ = Need();
};
REGISTER_AI_TASK(WaitTimeActionBuilder, "maxWaitTime", "minWaitTime")

struct IsAttackingConditionBuilder final : AInstantTaskBuilder {
    bool Run(GameEntity& enemy) override { return enemy.hasAiAttack(); }
};
REGISTER_AI_TASK(IsAttackingConditionBuilder)

/// Whether the enemy was hit in this very frame.
struct WasAttackedConditionBuilder final : AInstantTaskBuilder {
    bool Run(GameEntity& enemy) override { return enemy.isInteracted(); }
};
REGISTER_AI_TASK(WasAttackedConditionBuilder)

} // namespace
