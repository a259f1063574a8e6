// What follows when health runs low, and when it runs out.
#include "enemies/enemy_settings.h"
#include "engine/ecs/reactive_system.h"
#include "model/action.h"
#include "model/attribute.h"
#include "model/components/phase_settings.h"
#include "model/game.h"
#include "model/game_ecs_systems.h"
#include "world/tutorial_service.h"

namespace {

class AHealthSystem : public AReactiveSystemWithPool<AttributeEntity> {
protected:
    using AReactiveSystemWithPool::AReactiveSystemWithPool;
    Trigger GetTrigger() const final { return AttributeMatcher::Health().Added(); }
};

class NearDeathSystem final : public AHealthSystem {
public:
    NearDeathSystem(AttributeContext& attribute, GameContext& game) : AHealthSystem(attribute), game_(game) {}

protected:
    bool Filter(const AttributeEntity& entity) const override { return entity.hasHealth() && entity.hasPermanentMaxHealth() && !entity.isDestroyed(); }
    void Execute(std::span<AttributeEntity* const> entities) override {
        for (AttributeEntity* entity : entities)
            if (GameEntity* body = game_.GetEntityWithUid(entity->uid().Value))
                body->isNearDeath(entity->health().Value / entity->permanentMaxHealth().Value <= 0.4f);
    }

private:
    GameContext& game_;
};

class AiDeathSystem final : public AHealthSystem {
public:
    AiDeathSystem(AttributeContext& attribute, GameContext& game, ActionContext& action, IZombieSettingsBase& settings, ITutorialService& tutorial)
        : AHealthSystem(attribute), game_(game), action_(action), settings_(settings), tutorial_(tutorial) {}

protected:
    bool Filter(const AttributeEntity& entity) const override {
        return entity.isAi() && entity.hasHealth() && RoundToInt(entity.health().Value) == 0 && !entity.isDestroyed();
    }
    void Execute(std::span<AttributeEntity* const> entities) override {
        for (AttributeEntity* entity : entities) {
            GameEntity* enemy = game_.GetEntityWithUid(entity->uid().Value);
            if (enemy && !enemy->isDead() && !enemy->isFakeDead()) Die(*enemy);
        }
    }

private:
    void Die(GameEntity& enemy) {
        bool isTaught = tutorial_.IsTutorialCompleted();
        bool canWake = isTaught && enemy.aiWakeCount().Value < settings_.Get(enemy.enemyType().Value).MaxWakeCount();
        if (canWake) {
            enemy.isFakeDead(true);
            enemy.ReplaceFakeDeathTimer(enemy.aiPhaseSettings().Value.TimeBeforeWake);
            if (enemy.hasTarget()) enemy.RemoveTarget();
        } else { // whether it had a target counts for the one who killed it
            enemy.isDead(true);
            if (isTaught) action_.CreateEntity().AddSetEnemyAsDropContainer(enemy.uid().Value, enemy.enemyType().Value);
        }
        if (enemy.hasMotion()) enemy.RemoveMotion();
    }

    GameContext& game_;
    ActionContext& action_;
    IZombieSettingsBase& settings_;
    ITutorialService& tutorial_;
};

/// With somebody after them the player falls and can still get up; alone they die.
class PlayerKnockedSystem final : public AHealthSystem {
public:
    PlayerKnockedSystem(AttributeContext& attribute, GameContext& game)
        : AHealthSystem(attribute), game_(game),
          aggressive_(game.GetGroup(GameMatcher::AllOf(GameMatcher::Ai(), GameMatcher::Target()).NoneOf(GameMatcher::Dead(), GameMatcher::Destroyed()))) {}

protected:
    bool Filter(const AttributeEntity& entity) const override {
        return entity.isPlayer() && !game_.isPlayerDead() && !game_.isPlayerKnocked() && entity.hasHealth() && std::abs(entity.health().Value) < 0.01f &&
               !entity.isDestroyed();
    }
    void Execute(std::span<AttributeEntity* const>) override {
        if (GameEntity* player = game_.playerEntity()) player->isPlayerKnocked(aggressive_.Count() > 0);
    }

private:
    GameContext& game_;
    Group<GameEntity> aggressive_;
};

} // namespace

REGISTER_GAME_SYSTEM(NearDeathSystem)
REGISTER_GAME_SYSTEM(AiDeathSystem)
REGISTER_GAME_SYSTEM(PlayerKnockedSystem)
