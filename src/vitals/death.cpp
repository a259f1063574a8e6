// What happens when health is low, and when it runs out.
#include "engine/ecs/reactive_system.h"
#include "model/attribute.h"
#include "model/game.h"
#include "model/game_ecs_systems.h"

namespace {

struct NearDeathSystem final : AEachReactiveSystem<AttributeEntity> {
    Trigger GetTrigger() const override {
        return AttributeMatcher::Health().Added().If(AttributeMatcher::PermanentMaxHealth());
    }
    void ExecuteOne(AttributeEntity& entity) override {
        if (GameEntity* body = game_.GetEntityWithUid(entity.uid()))
            body->isNearDeath(entity.health() / entity.permanentMaxHealth() <= 0.4f);
    }

    GameContext& game_ = Need();
};
REGISTER_GAME_SYSTEM(NearDeathSystem)

/// A player without health falls and can get up again if an enemy is after them. Otherwise the player dies.
struct PlayerKnockedSystem final : AReactiveSystemWithPool<AttributeEntity> {
    Trigger GetTrigger() const override { return AttributeMatcher::Health().Added(); }
    bool Filter(const AttributeEntity& entity) const override {
        return entity.isPlayer() && !game_.isPlayerDead() && !game_.isPlayerKnocked() && entity.hasHealth() &&
               std::abs(entity.health()) < 0.01f && !entity.isDestroyed();
    }
    void Execute(std::span<AttributeEntity* const>) override {
        if (GameEntity* player = game_.playerEntity()) player->isPlayerKnocked(aggressive_.Count() > 0);
    }

    GameContext& game_ = Need();
    Group<GameEntity> aggressive_ = game_.GetGroup(GameMatcher::AllOf(GameMatcher::Ai(), GameMatcher::Target())
                                                       .NoneOf(GameMatcher::Dead(), GameMatcher::Destroyed()));
};
REGISTER_GAME_SYSTEM(PlayerKnockedSystem)

} // namespace
