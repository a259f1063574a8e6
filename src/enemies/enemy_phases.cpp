// Who has phases to spare does not stay down: it lies still for a while and gets up again. What it can do then, and how
// fast it walks, follows from its state.
#include "enemies/enemy_phases.h"

#include "enemies/enemy_settings.h"
#include "engine/ecs/interval_execute_system.h"
#include "engine/ecs/reactive_system.h"
#include "model/action.h"
#include "model/attribute.h"
#include "model/body_parts.h"
#include "model/components/phase_settings.h"
#include "model/game.h"
#include "model/game_ecs_systems.h"

void AttributeExtensions::ReplacePhaseSettings(AttributeContext& attribute, GameEntity& enemy, const ZombieSettingsVo& settings) {
    const AiPhaseSettingsVo& phase = settings.GetCurrentPhaseSettings(enemy);
    enemy.ReplaceAiPhaseSettings(phase);
    enemy.ReplaceSpeed(phase.Speed);
    AttributeEntity* attributes = attribute.GetEntityWithUid(enemy.uid().Value);
    if (!attributes) return;
    attributes->ReplaceHealth(phase.MaxHealth);
    attributes->ReplaceActiveMaxHealth(phase.MaxHealth);
    attributes->ReplacePermanentMaxHealth(phase.MaxHealth);
}

namespace {

// --- down and up again ---

class AiFakeDeathCountdownSystem final : public IExecuteSystem {
public:
    AiFakeDeathCountdownSystem(GameContext& game, ITimeProvider& time) : time_(time), fallen_(game.GetGroup(GameMatcher::FakeDeathTimer())) {}

    void Execute() override {
        for (GameEntity* enemy : fallen_.GetEntities()) {
            float left = enemy->fakeDeathTimer().RemainedTimeS - time_.DeltaTime();
            if (left > 0) enemy->ReplaceFakeDeathTimer(left);
            else enemy->RemoveFakeDeathTimer();
        }
    }

private:
    ITimeProvider& time_;
    Group<GameEntity> fallen_;
};

class AiFakeDeathTimerToFakeDeadSystem final : public AReactiveSystemWithPool<GameEntity> {
public:
    explicit AiFakeDeathTimerToFakeDeadSystem(GameContext& game) : AReactiveSystemWithPool(game) {}

protected:
    Trigger GetTrigger() const override { return GameMatcher::FakeDeathTimer().AddedOrRemoved(); }
    bool Filter(const GameEntity& entity) const override { return entity.isAi() && !entity.isDestroyed(); }
    void Execute(std::span<GameEntity* const> enemies) override {
        for (GameEntity* enemy : enemies) enemy->isFakeDead(enemy->hasFakeDeathTimer());
    }
};

/// It lies there with the health with which it will get up.
class AiWakeReplaceParametersSystem final : public AReactiveSystemWithPool<GameEntity> {
public:
    AiWakeReplaceParametersSystem(GameContext& game, AttributeContext& attribute, ActionContext& action, IZombieSettingsBase& settings)
        : AReactiveSystemWithPool(game), attribute_(attribute), action_(action), settings_(settings) {}

protected:
    Trigger GetTrigger() const override { return GameMatcher::FakeDead().Added(); }
    bool Filter(const GameEntity& entity) const override { return entity.isFakeDead() && !entity.isDestroyed(); }
    void Execute(std::span<GameEntity* const> enemies) override {
        for (GameEntity* enemy : enemies) {
            AttributeExtensions::ReplacePhaseSettings(attribute_, *enemy, settings_.Get(enemy->enemyType().Value));
            action_.CreateEntity().AddAiRecalculateSpeed(enemy->uid().Value);
        }
    }

private:
    AttributeContext& attribute_;
    ActionContext& action_;
    IZombieSettingsBase& settings_;
};

/// Its view says when it stands.
class AiWakeSystem final : public AReactiveSystemWithPool<GameEntity> {
public:
    AiWakeSystem(GameContext& game, AttributeContext& attribute) : AReactiveSystemWithPool(game), attribute_(attribute) {}

protected:
    Trigger GetTrigger() const override { return GameMatcher::FakeDead().Removed(); }
    bool Filter(const GameEntity& entity) const override { return entity.isAi() && !entity.isFakeDead() && !entity.isDestroyed(); }
    void Execute(std::span<GameEntity* const> enemies) override {
        for (GameEntity* enemy : enemies) {
            enemy->ReplaceAiWakeCount(enemy->aiWakeCount().Value + 1);
            enemy->isAiWaking(true);
            if (enemy->hasTarget()) enemy->RemoveTarget();
            // What it suffered on the ground counts from now on: who has burnt there does not walk away.
            AttributeEntity* attributes = attribute_.GetEntityWithUid(enemy->uid().Value);
            if (attributes && attributes->hasHealth()) attributes->ReplaceHealth(attributes->health().Value);
        }
    }

private:
    AttributeContext& attribute_;
};

// --- what bears on its speed ---

/// Whenever a state comes or goes. `State` names it: `GameMatcher::NearDeath`.
template <auto* State, class TEntity = GameEntity>
class ASpeedSystem : public AReactiveSystemWithPool<TEntity> {
public:
    ASpeedSystem(Context<TEntity>& context, ActionContext& action) : AReactiveSystemWithPool<TEntity>(context), action_(action) {}

protected:
    typename AReactiveSystemWithPool<TEntity>::Trigger GetTrigger() const final { return State().AddedOrRemoved(); }
    bool Filter(const TEntity& entity) const final {
        if constexpr (requires { entity.isAi(); }) return entity.isAi() && !entity.isDestroyed();
        else return entity.hasUid() && !entity.isDestroyed();
    }
    void Execute(std::span<TEntity* const> entities) final {
        for (TEntity* entity : entities) action_.CreateEntity().AddAiRecalculateSpeed(entity->uid().Value);
    }

private:
    ActionContext& action_;
};

class AiFakeDeathSpeedSystem final : public ASpeedSystem<GameMatcher::FakeDead> {
public:
    AiFakeDeathSpeedSystem(GameContext& game, ActionContext& action) : ASpeedSystem(game, action) {}
};
class AiNearDeathSpeedSystem final : public ASpeedSystem<GameMatcher::NearDeath> {
public:
    AiNearDeathSpeedSystem(GameContext& game, ActionContext& action) : ASpeedSystem(game, action) {}
};
class AiOnAttackStopSystem final : public ASpeedSystem<GameMatcher::AiAttack> {
public:
    AiOnAttackStopSystem(GameContext& game, ActionContext& action) : ASpeedSystem(game, action) {}
};
class AiWakeSpeedSystem final : public ASpeedSystem<GameMatcher::AiWaking> {
public:
    AiWakeSpeedSystem(GameContext& game, ActionContext& action) : ASpeedSystem(game, action) {}
};
class DamagedLegsSpeedSystem final : public ASpeedSystem<BodyPartsMatcher::LegsDamaged, BodyPartsEntity> {
public:
    DamagedLegsSpeedSystem(BodyPartsContext& bodyParts, ActionContext& action) : ASpeedSystem(bodyParts, action) {}
};

} // namespace

REGISTER_GAME_SYSTEM(AiFakeDeathCountdownSystem)
REGISTER_GAME_SYSTEM(AiFakeDeathTimerToFakeDeadSystem)
REGISTER_GAME_SYSTEM(AiWakeReplaceParametersSystem)
REGISTER_GAME_SYSTEM(AiWakeSystem)
REGISTER_GAME_SYSTEM(AiFakeDeathSpeedSystem)
REGISTER_GAME_SYSTEM(AiNearDeathSpeedSystem)
REGISTER_GAME_SYSTEM(AiOnAttackStopSystem)
REGISTER_GAME_SYSTEM(AiWakeSpeedSystem)
REGISTER_GAME_SYSTEM(DamagedLegsSpeedSystem)
