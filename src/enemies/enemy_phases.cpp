// An enemy with phases left does not stay down: it lies still for a while and gets up again. Its state also decides how
// fast it walks.
#include "enemies/enemy_phases.h"

#include "enemies/enemy_countdown.h"
#include "enemies/enemy_settings.h"
#include "engine/data/text.h"
#include "engine/ecs/reactive_system.h"
#include "engine/files/player_prefs.h"
#include "engine/signals/signal_bus.h"
#include "model/action.h"
#include "model/attribute.h"
#include "model/body_parts.h"
#include "model/components/phase_settings.h"
#include "model/game.h"
#include "model/game_ecs_systems.h"
#include "model/signals/prompts.h"
#include "model/systems/command_system.h"
#include "model/systems/player_actions.h"
#include "world/tutorial_service.h"

// Called when an enemy falls, so that its next life is ready before it gets up.
void AttributeExtensions::ReplacePhaseSettings(AttributeContext& attribute, GameEntity& enemy,
                                               const ZombieSettingsVo& settings) {
    const AiPhaseSettingsVo& phase = settings.GetCurrentPhaseSettings(enemy);
    enemy.ReplaceAiPhaseSettings(phase);
    // This is the plain speed of the phase, with no regard to hurt legs or to lying down. A caller
    // whose enemy may be slowed or stopped must ask for a recalculation afterwards, as
    // `AiWakeReplaceParametersSystem` does.
    enemy.ReplaceSpeed(phase.Speed);
    AttributeEntity* attributes = attribute.GetEntityWithUid(enemy.uid());
    // Without an attribute entity the enemy still gets its settings and speed, but no health.
    if (!attributes) return;
    // Health and both maxima get the same value, so losses from the previous phase do not carry
    // over.
    attributes->ReplaceHealth(phase.MaxHealth);
    attributes->ReplaceActiveMaxHealth(phase.MaxHealth);
    attributes->ReplacePermanentMaxHealth(phase.MaxHealth);
}

float WalkingSpeed(const GameEntity& enemy, const BodyPartsContext& bodyParts) {
    const AiPhaseSettingsVo& settings = enemy.aiPhaseSettings();
    // Near death the other speed takes the place of the normal one; it is not a deduction from it.
    float speed = enemy.isNearDeath() ? settings.SpeedNearDeath : settings.Speed;
    BodyPartsEntity* parts = bodyParts.GetEntityWithUid(enemy.uid());
    // An enemy with no body parts or no legs health pays no penalty. Legs above 0 cost nothing
    // either, however badly they are hurt.
    if (parts && parts->hasLegsHealth() && parts->legsHealth() == 0) speed -= settings.DamagedLegsSpeedPenalty;
    // The penalty can exceed the speed: 0.8 near death less a penalty of 1 would be -0.2, and the
    // enemy stands still instead.
    return std::max(speed, 0.f);
}

namespace {

// --- down and up again ---

struct AiFakeDeathCountdownSystem final
    : AEnemyCountdownSystem<GameContext, GameMatcher::FakeDeathTimer, &GameEntity::fakeDeathTimer,
                            &GameEntity::ReplaceFakeDeathTimer, &GameEntity::RemoveFakeDeathTimer> {};
REGISTER_GAME_SYSTEM(AiFakeDeathCountdownSystem)

struct AiFakeDeathTimerToFakeDeadSystem final : AEachReactiveSystem<GameEntity> {
    // The timer drives the flag. When the countdown removes `FakeDeathTimer`, this clears
    // `FakeDead`, and that removal starts `AiWakeSystem`.
    Trigger GetTrigger() const override { return GameMatcher::FakeDeathTimer().AddedOrRemoved().If(GameMatcher::Ai()); }
    void ExecuteOne(GameEntity& enemy) override { enemy.isFakeDead(enemy.hasFakeDeathTimer()); }
};
REGISTER_GAME_SYSTEM(AiFakeDeathTimerToFakeDeadSystem)

/// A fallen enemy already has the health with which it will get up.
struct AiWakeReplaceParametersSystem final : AEachReactiveSystem<GameEntity> {
    // Runs at the fall and not at the waking, so damage taken on the ground comes off the new
    // health and still counts when the enemy gets up.
    Trigger GetTrigger() const override { return GameMatcher::FakeDead().Added(); }
    void ExecuteOne(GameEntity& enemy) override {
        AttributeExtensions::ReplacePhaseSettings(attribute_, enemy, settings_.Get(enemy.enemyType()));
        // The call above has just written a walking speed to an enemy that lies down. The
        // recalculation sees `FakeDead` and sets it to 0.
        action_.CreateEntity().AddAiRecalculateSpeed(enemy.uid());
    }

    AttributeContext& attribute_ = Need();
    ActionContext& action_ = Need();
    IZombieSettingsBase& settings_ = Need();
};
REGISTER_GAME_SYSTEM(AiWakeReplaceParametersSystem)

/// Tells the player that a fallen enemy nearby will get up: the first two times, and always if it gets up more than
/// once.
struct WarnOfFakeDeathSystem final : AEachReactiveSystem<GameEntity> {
    Trigger GetTrigger() const override { return GameMatcher::FakeDead().Added().If(GameMatcher::Position()); }
    void ExecuteOne(GameEntity& enemy) override {
        constexpr float Near = 10;
        constexpr int Enough = 2;
        const GameEntity* player = game_.playerEntity();
        // A distance of exactly 10 is already too far. With no player, or a player without a
        // position, there is no warning, and none is counted.
        if (!player || !player->hasPosition() || Distance(enemy.position(), player->position()) >= Near) return;
        const ZombieSettingsVo& settings = settings_.Get(enemy.enemyType());
        // Enemies that get up more than once are announced at each fall near the player and do not
        // use up the two counted warnings.
        if (settings.MaxWakeCount() > 1) {
            // The wake count goes up only on waking, so the coming one is added here. With a
            // maximum of 3, the falls at counts 0 and 1 say "again", and the fall at 2 says "once
            // more".
            bool isLast = enemy.aiWakeCount() + 1 == settings.MaxWakeCount();
            return Warn(
                Format(isLast ? "{0} gets up once more, as strong as before" : "{0} gets up again, as strong as before",
                       settings.enemyName));
        }
        // Kept in the player's preferences, so the count outlives the session. The first two
        // warnings store 1 and 2; from then on this returns early.
        int warnings = prefs_.GetValue(WarningsKey, 0);
        if (warnings >= Enough) return;
        prefs_.SetValue(WarningsKey, warnings + 1);
        Warn(Format("{0} will get up again. Until then, only fire and blasts hurt it", settings.enemyName));
    }

    // Saved under this name: changing it would start the count again for existing players.
    static constexpr std::string_view WarningsKey = "fake_death_warnings";

    void Warn(std::string text) { bus_.Fire(SignalInfoMessage{std::move(text)}); }

    GameContext& game_ = Need();
    SignalBus& bus_ = Need();
    IPlayerPrefsManager& prefs_ = Need();
    IZombieSettingsBase& settings_ = Need();
};
REGISTER_GAME_SYSTEM(WarnOfFakeDeathSystem)

/// The enemy's view removes `AiWaking` once it stands.
struct AiWakeSystem final : AEachReactiveSystem<GameEntity> {
    // `Die` sets `FakeDead`, the end of the timer removes it, and the enemy gets up here.
    Trigger GetTrigger() const override { return GameMatcher::FakeDead().Removed().If(GameMatcher::Ai()); }
    void ExecuteOne(GameEntity& enemy) override {
        // Each waking uses up one of the `MaxWakeCount` that `Die` compares with.
        enemy.ReplaceAiWakeCount(enemy.aiWakeCount() + 1);
        // Holds the speed at 0 while the enemy rises, since `SpeedOf` treats a waking enemy as
        // stopped.
        enemy.isAiWaking(true);
        // `Die` has removed the target already; this drops one that was gained on the ground.
        if (enemy.hasTarget()) enemy.RemoveTarget();
        // The health is written back unchanged below, because the write itself triggers
        // `AiDeathSystem`, which ignored this enemy while it was `FakeDead`. If the health has
        // reached 0, the enemy falls again or dies, depending on the wakings it has left.
        AttributeEntity* attributes = attribute_.GetEntityWithUid(enemy.uid());
        // Damage taken on the ground counts now: an enemy that has burnt there does not walk away.
        if (attributes && attributes->hasHealth()) attributes->ReplaceHealth(attributes->health());
    }

    AttributeContext& attribute_ = Need();
};
REGISTER_GAME_SYSTEM(AiWakeSystem)

// --- what affects the speed ---

/// Recalculates the speed whenever `State` is added or removed, for example `GameMatcher::NearDeath`.
template <auto* State, class TEntity = GameEntity>
class ASpeedSystem : public AEachReactiveSystem<TEntity> {
protected:
    typename AReactiveSystemWithPool<TEntity>::Trigger GetTrigger() const final { return State().AddedOrRemoved(); }
    // The check is chosen at compile time. An entity type without `isAi` passes on its uid alone,
    // and `AiRecalculateSpeedSystem` later drops the command if the uid does not lead to an enemy.
    bool Filter(const TEntity& entity) const final {
        if constexpr (requires { entity.isAi(); }) return entity.isAi() && !entity.isDestroyed();
        else return entity.hasUid() && !entity.isDestroyed();
    }
    // Asks for a recalculation instead of adjusting the speed, so the result comes from all states
    // together and does not depend on the order in which they changed.
    void ExecuteOne(TEntity& entity) final { action_.CreateEntity().AddAiRecalculateSpeed(entity.uid()); }

private:
    ActionContext& action_ = Need();
};

// To let a further state affect the speed, add a system like these and also use the state in
// `SpeedOf` or `WalkingSpeed`; one without the other has no reliable effect.
struct AiFakeDeathSpeedSystem final : ASpeedSystem<GameMatcher::FakeDead> {};
REGISTER_GAME_SYSTEM(AiFakeDeathSpeedSystem)

struct AiNearDeathSpeedSystem final : ASpeedSystem<GameMatcher::NearDeath> {};
REGISTER_GAME_SYSTEM(AiNearDeathSpeedSystem)

struct AiOnAttackStopSystem final : ASpeedSystem<GameMatcher::AiAttack> {};
REGISTER_GAME_SYSTEM(AiOnAttackStopSystem)

struct AiWakeSpeedSystem final : ASpeedSystem<GameMatcher::AiWaking> {};
REGISTER_GAME_SYSTEM(AiWakeSpeedSystem)

struct DamagedLegsSpeedSystem final : ASpeedSystem<BodyPartsMatcher::LegsDamaged, BodyPartsEntity> {};
REGISTER_GAME_SYSTEM(DamagedLegsSpeedSystem)

struct AiDeathSystem final : AEachReactiveSystem<AttributeEntity> {
    Trigger GetTrigger() const override { return AttributeMatcher::Health().Added(); }
    bool Filter(const AttributeEntity& entity) const override {
        // Health is rounded, so an enemy with 0.4 left is dead, while one with 0.6 lives.
        return entity.isAi() && entity.hasHealth() && RoundToInt(entity.health()) == 0 && !entity.isDestroyed();
    }
    void ExecuteOne(AttributeEntity& entity) override {
        GameEntity* enemy = game_.GetEntityWithUid(entity.uid());
        // A body that lies waiting cannot die on the ground; `AiWakeSystem` brings its health back
        // here once it gets up.
        if (enemy && !enemy->isDead() && !enemy->isFakeDead()) Die(*enemy);
    }

    // Before the tutorial is completed an enemy dies at its first fall and leaves no loot.
    void Die(GameEntity& enemy) {
        bool isTaught = tutorialService_.IsTutorialCompleted();
        // With a maximum of 1, the first fall has a count of 0 and the enemy will wake; the second
        // has 1, and the enemy dies.
        bool canWake = isTaught && enemy.aiWakeCount() < settings_.Get(enemy.enemyType()).MaxWakeCount();
        if (canWake) {
            // Set here and not left to the timer's system, so that another change of health before
            // that system runs finds the enemy already down.
            enemy.isFakeDead(true);
            enemy.ReplaceFakeDeathTimer(enemy.aiPhaseSettings().TimeBeforeWake);
            if (enemy.hasTarget()) enemy.RemoveTarget();
        } else { // keeps its target, or the kill would count as a surprise
            enemy.isDead(true);
            if (isTaught) action_.CreateEntity().AddSetEnemyAsDropContainer(enemy.uid(), enemy.enemyType());
        }
        if (enemy.hasMotion()) enemy.RemoveMotion();
    }

    GameContext& game_ = Need();
    ActionContext& action_ = Need();
    IZombieSettingsBase& settings_ = Need();
    ITutorialService& tutorialService_ = Need();
};
REGISTER_GAME_SYSTEM(AiDeathSystem)

struct EnemyKillPlayerActionSystem final : AEachReactiveSystem<GameEntity> {
    Trigger GetTrigger() const override {
        return GameMatcher::Dead().Added().If(GameMatcher::Ai()).Unless(GameMatcher::FakeDead());
    }
    void ExecuteOne(GameEntity& enemy) override {
        // A kill counts as a surprise if the enemy had no target when it died.
        if (tutorialService_.IsTutorialCompleted())
            PlayerActionExtensions::CreateEnemyKill(playerAction_, enemy.enemyType(), !enemy.hasTarget());
        // Must stay after the kill is recorded, or `hasTarget()` would be false for it.
        if (enemy.hasTarget()) enemy.RemoveTarget();
    }

    PlayerActionContext& playerAction_ = Need();
    ITutorialService& tutorialService_ = Need();
};
REGISTER_GAME_SYSTEM(EnemyKillPlayerActionSystem)

struct AiRecalculateSpeedSystem final : ACommandSystem<ActionMatcher::AiRecalculateSpeed> {
    // Works from the current state alone, so several commands for one enemy give the same speed as
    // one. A target that is gone or has no enemy type is skipped.
    void CarryOut(ActionEntity& command) override {
        GameEntity* enemy = game_.GetEntityWithUid(command.aiRecalculateSpeed().Target);
        if (enemy && enemy->hasEnemyType()) enemy->ReplaceSpeed(SpeedOf(*enemy));
    }

    float SpeedOf(const GameEntity& enemy) const {
        // Any one of these stops the enemy, whatever its phase or legs would allow.
        bool isStopped = enemy.hasAiAttack() || enemy.isFakeDead() || enemy.isDead() || enemy.isAiWaking();
        return isStopped ? 0 : WalkingSpeed(enemy, bodyParts_);
    }

    GameContext& game_ = Need();
    BodyPartsContext& bodyParts_ = Need();
};
REGISTER_GAME_SYSTEM(AiRecalculateSpeedSystem)

} // namespace
