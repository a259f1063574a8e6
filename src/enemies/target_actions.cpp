// What a tree can do about the enemy's target.
#include "enemies/ai_service.h"
#include "enemies/ai_task_builder.h"
#include "enemies/enemy_settings.h"
#include "enemies/noises.h"
#include "engine/container/named_services.h"
#include "engine/log/log.h"
#include "engine/math/random.h"
#include "model/game.h"
#include "world/game_extensions.h"

namespace {

struct SetTargetPlayerActionBuilder final : AInstantTaskBuilder {
    bool Run(GameEntity& enemy) override {
        GameEntity* player = game_.playerEntity();
        // Fails before anything is changed, so the enemy keeps the target it had.
        if (!player || player->isPlayerDead()) return false;
        enemy.ReplaceTarget(player->uid());
        return true;
    }

    GameContext& game_ = Need();
};
REGISTER_AI_TASK(SetTargetPlayerActionBuilder)

struct SetTargetTrainActionBuilder final : AInstantTaskBuilder {
    bool Run(GameEntity& enemy) override {
        GameEntity* locomotive = game_.locomotiveEntity();
        if (!locomotive || locomotive->isDead()) return false;
        // Done first, so that the point is up to date when the train becomes the target.
        train_.UpdateTrainTargetPoint(enemy);
        enemy.ReplaceTarget(locomotive->uid());
        return true;
    }

    GameContext& game_ = Need();
    ITrainService& train_ = Need();
};
REGISTER_AI_TASK(SetTargetTrainActionBuilder)

struct RemoveTargetActionBuilder final : AInstantTaskBuilder {
    bool Run(GameEntity& enemy) override {
        // Having no target is a success too, so this task does not stop a sequence.
        if (enemy.hasTarget()) enemy.RemoveTarget();
        return true;
    }
};
REGISTER_AI_TASK(RemoveTargetActionBuilder)

/// Makes the enemy remember its target for a while, whatever happens.
struct KeepTargetActionBuilder final : ATaskBuilder {
    void Fill(TreeBuilder& tree, GameEntity& enemy, const TaskValues& values) override {
        // The time is drawn anew whenever the task runs, not once when the tree is built. `values`
        // is held by reference and must live as long as the tree.
        tree.Do(std::string(Name()), [this, &enemy, &values] {
            enemy.ReplaceAiKeepTargetTimer(random_.Range(FloatOf(values, "minTimer"), FloatOf(values, "maxTimer")));
            return ETaskStatus::Success;
        });
    }

    IRandomProvider& random_ = Need();
};
REGISTER_AI_TASK(KeepTargetActionBuilder, "maxTimer", "minTimer")

/// Goes on for as long as the enemy remembers its target.
struct ContinueGoingToTargetActionBuilder final : ATaskBuilder {
    void Fill(TreeBuilder& tree, GameEntity& enemy, const TaskValues&) override {
        tree.Do(
            std::string(Name()), [this, &enemy] { Start(enemy); }, [this, &enemy] { return Update(enemy); },
            [&enemy] {
                // The timer may still be there, for example when the target was lost early. It
                // must not outlast the pursuit, or the enemy would seem to remember a target it
                // has given up.
                if (enemy.hasAiKeepTargetTimer()) enemy.RemoveAiKeepTargetTimer();
            });
    }

    void Start(GameEntity& enemy) {
        // Sets no timer in this case. Update makes the same check and then fails the task.
        if (!ai_.GetTarget(enemy)) return Log::Error("[ContinueGoingToTargetActionBuilder] Ai has no target");
        // The range belongs to the enemy's type, and each pursuit draws a new time from it.
        enemy.ReplaceAiKeepTargetTimer(settings_.Get(enemy.enemyType()).pursuitTimerSRange.Random(random_));
    }
    ETaskStatus Update(const GameEntity& enemy) {
        // Checked before the timer, so losing the target is a failure even if the time is up as
        // well.
        if (!ai_.GetTarget(enemy)) return ETaskStatus::Failure;
        // Only the presence of the timer counts, not its value. Once it has been removed, the task
        // succeeds.
        return enemy.hasAiKeepTargetTimer() ? ETaskStatus::Continue : ETaskStatus::Success;
    }

    IAiService& ai_ = Need();
    IRandomProvider& random_ = Need();
    IZombieSettingsBase& settings_ = Need();
};
REGISTER_AI_TASK(ContinueGoingToTargetActionBuilder)

struct LookToTargetActionBuilder final : AInstantTaskBuilder {
    bool Run(GameEntity& enemy) override {
        GameEntity* target = ai_.GetTarget(enemy);
        if (target) ai_.LookToTarget(enemy, *target);
        // The pointer becomes the result: the task fails when there is no target to look at.
        return target;
    }

    IAiService& ai_ = Need();
};
REGISTER_AI_TASK(LookToTargetActionBuilder)

struct GoToNoiseActionBuilder final : AInstantTaskBuilder {
    bool Run(GameEntity& enemy) override {
        // The passive radius is added to the noise's own, so a loud noise is heard from farther
        // away. Of several, the enemy gets the one with the smallest radius, which need not be the
        // nearest.
        GameEntity* noise = noises_.GetNoiseInRange(GameEntityExtensions::GetPosition(enemy), enemy.aiPassiveRadius());
        // Takes the position as it is now. If nothing is heard, the task fails and an earlier
        // destination stays.
        if (noise) enemy.ReplaceAiDesiredPosition(GameEntityExtensions::GetPosition(*noise));
        return noise;
    }

    INoiseService& noises_ = Need();
};
REGISTER_AI_TASK(GoToNoiseActionBuilder)

} // namespace
