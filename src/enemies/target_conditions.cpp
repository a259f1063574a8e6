// Words that check something about the enemy's target.
#include "enemies/ai_service.h"
#include "enemies/ai_task_builder.h"
#include "engine/container/named_services.h"
#include "engine/navigation/nav_mesh_agent.h"
#include "engine/scene/transform.h"
#include "model/components/phase_settings.h"
#include "model/game.h"
#include "world/bodies_rest.h"
#include "world/game_extensions.h"
#include "world/ray_cast_provider.h"

namespace {

// Shares the AI service among checks that answer in a single Run and keep nothing between calls.
class ATargetConditionBuilder : public AInstantTaskBuilder {
protected:
    IAiService& ai_ = Need();
};

/// Also true if the target no longer exists.
struct HasTargetConditionBuilder final : ATargetConditionBuilder {
    bool Run(GameEntity& enemy) override {
        GameEntity* target = nullptr;
        // Only the result counts. The pointer is dropped because it need not lead to an entity:
        // the uid of a destroyed one still gives true here.
        return ai_.TryGetTarget(enemy, target);
    }
};
REGISTER_AI_TASK(HasTargetConditionBuilder)

/// Whether the enemy still remembers its target.
struct HasKeepTargetConditionBuilder final : AInstantTaskBuilder {
    // Looks at whether the timer is there, not at its value, so whoever ends the wait has to
    // remove the component.
    bool Run(GameEntity& enemy) override { return enemy.hasAiKeepTargetTimer(); }
};
REGISTER_AI_TASK(HasKeepTargetConditionBuilder)

struct IsPlayerTargetConditionBuilder final : ATargetConditionBuilder {
    bool Run(GameEntity& enemy) override {
        GameEntity* target = ai_.GetTarget(enemy);
        return target && target->isPlayer();
    }
};
REGISTER_AI_TASK(IsPlayerTargetConditionBuilder)

struct IsConstructionTargetConditionBuilder final : ATargetConditionBuilder {
    bool Run(GameEntity& enemy) override {
        GameEntity* target = ai_.GetTarget(enemy);
        return target && target->isFurniture();
    }
};
REGISTER_AI_TASK(IsConstructionTargetConditionBuilder)

struct IsTargetAvailableConditionBuilder final : ATargetConditionBuilder {
    bool Run(GameEntity& enemy) override { return ai_.IsTargetAvailable(enemy); }
};
REGISTER_AI_TASK(IsTargetAvailableConditionBuilder)

struct IsTargetInAttackAngleConditionBuilder final : ATargetConditionBuilder {
    bool Run(GameEntity& enemy) override {
        const AiPhaseSettingsVo& phase = enemy.aiPhaseSettings();
        // The wider angle decides, so true means that at least one attack covers the target. With
        // 60° and 90°, a target 80° to the side passes.
        return ai_.IsTargetInAttackAngle(enemy,
                                         std::max(phase.FirstAttack.AttackAngle, phase.SecondAttack.AttackAngle));
    }
};
REGISTER_AI_TASK(IsTargetInAttackAngleConditionBuilder)

struct IsTargetInAttackDistanceConditionBuilder final : ATargetConditionBuilder {
    bool Run(GameEntity& enemy) override {
        Vector3 target;
        float reach = ai_.GetCurrentMaxAttackDistance(enemy);
        // GetTargetPosition has to come first, as it fills in `target`. Squares are compared to
        // save a root: 2.5 m against a reach of 3 m is 6.25 <= 9.
        return ai_.GetTargetPosition(enemy, target) &&
               (target - GameEntityExtensions::GetPosition(enemy)).SqrMagnitude() <= reach * reach;
    }
};
REGISTER_AI_TASK(IsTargetInAttackDistanceConditionBuilder)

struct IsPlayerInRadiusConditionBuilder final : ATargetConditionBuilder {
    bool Run(GameEntity& enemy) override {
        GameEntity* player = game_.playerEntity();
        // Asks about the player even if the enemy has another target or none.
        return player && !player->isDead() && ai_.IsTargetInRadius(enemy, *player);
    }

    GameContext& game_ = Need();
};
REGISTER_AI_TASK(IsPlayerInRadiusConditionBuilder)

/// Which distance counts as low.
ENUM(RemainingDistanceType, UseThresholdValue, UseMaxAttackDistance)

struct IsRemainingDistanceLowConditionBuilder final : ATaskBuilder {
    void Fill(TreeBuilder& tree, GameEntity& enemy, const TaskValues& values) override {
        // A missing distanceType throws while the tree is built; an unknown one falls back to the
        // threshold.
        auto type = ParseEnum<RemainingDistanceType>(values.at("distanceType"))
                        .value_or(RemainingDistanceType::UseThresholdValue);
        // Asked anew at each check, because the reach changes while attacks cool down. The closure
        // refers to this builder and the enemy, so both must outlive the tree.
        std::function<float()> threshold = [this, &enemy] { return ai_.GetCurrentMaxAttackDistance(enemy); };
        if (type == RemainingDistanceType::UseThresholdValue)
            threshold = [low = FloatOf(values, "threshold")] { return low; };
        tree.Condition(std::string(Name()), [&enemy, threshold] {
            NavMeshAgent* agent = enemy.navMeshAgent().Get();
            // Without a path the enemy counts as arrived, but without an agent, or off the mesh,
            // it does not; hence those tests come first.
            return agent && agent->IsOnNavMesh() && (!agent->HasPath() || agent->RemainingDistance() <= threshold());
        });
    }

    IAiService& ai_ = Need();
};
REGISTER_AI_TASK(IsRemainingDistanceLowConditionBuilder, "distanceType", "threshold")

/// Measures for how long a condition has held. If the enemy has done something else in between, it begins again.
class HeldTime {
public:
    void Begin(float now) { since_ = now; }
    float Seconds(float now) {
        constexpr float AwayS = 3; // longer than a blow takes
        // Each call notes its time, and a gap of more than 3 s since the one before restarts the
        // count. Asked at 10, 12 and 16 s, it returns 0, 2 and 0. The first call restarts too,
        // because last_ begins at the lowest float.
        if (now - std::exchange(last_, now) > AwayS) Begin(now);
        return now - since_;
    }

private:
    float since_ = std::numeric_limits<float>::lowest(), last_ = since_;
};

/// Whether the player has been warned: by seeing the enemy, or by hearing it close by for `seconds`.
struct IsTargetWarnedConditionBuilder final : ATaskBuilder {
    void Fill(TreeBuilder& tree, GameEntity& enemy, const TaskValues& values) override {
        tree.Condition(std::string(Name()),
                       [this, &enemy, seconds = FloatOf(values, "seconds"), near = HeldTime()]() mutable {
                           const GameEntity* target = ai_.GetTarget(enemy);
                           // Kept out of the && below so that the time is noted even without a
                           // target. It measures how long this check has been asked, not a
                           // distance.
                           bool isHeard = near.Seconds(time_.Time()) >= seconds;
                           return target && (isHeard || Faces(*target, GameEntityExtensions::GetPosition(enemy)));
                       });
    }

    IAiService& ai_ = Need();
    IBodyTime& time_ = Need();
};
REGISTER_AI_TASK(IsTargetWarnedConditionBuilder, "seconds")

/// Whether the enemy has been behind cover from the player's shots for `seconds`.
struct IsInCoverConditionBuilder final : ATaskBuilder {
    void Fill(TreeBuilder& tree, GameEntity& enemy, const TaskValues& values) override {
        tree.Condition(std::string(Name()),
                       [this, &enemy, seconds = FloatOf(values, "seconds"), covered = HeldTime()]() mutable {
                           // Restarts before reading, so that an enemy in the open gets 0 s in
                           // this very check.
                           if (CanBeShot(enemy)) covered.Begin(time_.Time());
                           return covered.Seconds(time_.Time()) >= seconds;
                       });
    }

    // Traces from the player's look point to the enemy's body centre. If either is missing, the
    // enemy counts as covered and its time runs on.
    bool CanBeShot(const GameEntity& enemy) {
        const GameEntity* player = game_.playerEntity();
        return player && player->hasLookPoint() && player->lookPoint() && enemy.hasAiBodyCenter() &&
               enemy.aiBodyCenter() &&
               HasLineOfFire(rays_, player->lookPoint()->Position(), enemy.aiBodyCenter()->Position());
    }

    GameContext& game_ = Need();
    IRayCastProvider& rays_ = Need();
    IBodyTime& time_ = Need();
};
REGISTER_AI_TASK(IsInCoverConditionBuilder, "seconds")

} // namespace
