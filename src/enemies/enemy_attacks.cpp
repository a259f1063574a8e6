// When an enemy's blow lands, and how long the enemy waits before the next one.
#include "enemies/ai_service.h"
#include "enemies/enemy_countdown.h"
#include "engine/ecs/reactive_system.h"
#include "engine/math/random.h"
#include "engine/scene/transform.h"
#include "model/components/phase_settings.h"
#include "model/game.h"
#include "model/game_ecs_systems.h"
#include "model/signal.h"
#include "vitals/damage.h"
#include "world/bodies_rest.h"
#include "world/game_extensions.h"
#include "world/layer_masks.h"
#include "world/ray_cast_provider.h"

namespace {

// --- the blow ---

/// Runs when the enemy's view has set `AiAttacking`. Each kind of target has its own system.
class AAiAttackingSystem : public AEachReactiveSystem<GameEntity> {
protected:
    // Both systems below wake for the same attacks, so for a given target this should be true in
    // only one of them. The one that answers false leaves `AiAttacking` set for the other.
    virtual bool FilterTarget(const GameEntity& target) const = 0;
    virtual void ApplyDamage(const GameEntity& attacker, GameEntity& target) = 0;

    // The attack data is demanded here because `ApplyDamage` reads it without a check of its own.
    Trigger GetTrigger() const final {
        return GameMatcher::AiAttacking()
            .Added()
            .If(GameMatcher::AiCurrentAttackData(), GameMatcher::Target())
            .Unless(GameMatcher::Dead());
    }
    void ExecuteOne(GameEntity& attacker) final {
        GameEntity* target = ai_.GetTarget(attacker);
        if (!target || !FilterTarget(*target)) return;
        // Cleared so that the view's next set counts as an addition and starts the system again.
        // Since this comes before the window check, a blow that lands while a window is open is
        // lost, not put off.
        attacker.isAiAttacking(false);
        if (!BodiesRest(game_)) ApplyDamage(attacker, *target); // a window may have opened during the blow
    }

    IAiService& ai_ = Need();
    IRandomProvider& random_ = Need();

private:
    GameContext& game_ = Need();
};

struct AiAttackingConstructionSystem final : AAiAttackingSystem {
    bool FilterTarget(const GameEntity& target) const override { return target.isFurniture() || target.isLocomotive(); }
    // Unlike the blow at the player, this one tests neither reach nor angle: it counts as soon as
    // the view reports it.
    void ApplyDamage(const GameEntity& attacker, GameEntity& target) override {
        if (!target.hasHealth()) return;
        const AiAttackData& attack = attacker.aiCurrentAttackData();
        float health = target.health();
        // Rounded first, then capped by the health that is left. A roll of 12.4 with a multiplier
        // of 1.5 gives 18.6, so 19; a wall with 15 health loses 15 and ends at 0.
        float damage = std::min(
            static_cast<float>(RoundToInt(attack.Damage.Random(random_) * attack.ConstructionMultiplier)), health);
        target.ReplaceHealth(std::max(health - damage, 0.f));
        // Carries the capped damage, so listeners learn what the target really lost: 15 in the
        // example above, not 19.
        signal_.CreateEntity().AddSignalDamage(attacker.uid(), attacker.target().Uid, attacker.lookDirection(), damage);
    }

    SignalContext& signal_ = Need();
};
REGISTER_GAME_SYSTEM(AiAttackingConstructionSystem)

/// Hurts the player, unless they have dodged in time or are climbing over an edge.
struct AiAttackingPlayerSystem final : AAiAttackingSystem {
    bool FilterTarget(const GameEntity& target) const override { return target.isPlayer(); }
    // A miss uses up the blow as well, because the base has already cleared `AiAttacking`. The
    // player's health is not changed here; the damage goes to the blow service together with the
    // attacker.
    void ApplyDamage(const GameEntity& attacker, GameEntity& player) override {
        const AiAttackData& attack = attacker.aiCurrentAttackData();
        if (player.isClimbingOn() || !Reaches(attacker, player, attack.MaxDistance) ||
            !ai_.IsTargetInAttackAngle(attacker, attack.AttackHitAngle))
            return;
        float damage = attack.Damage.Random(random_);
        // The comparison is strict, so a probability of 0 never gives a critical strike, even on a
        // roll of 0.
        if (attack.CriticalStrikeProbability > random_.Range(0.f, 1.f)) damage *= attack.CriticalDamageMultiplier;
        // Rounded after the multiplier: 10.4 times 1.5 is 15.6 and becomes 16, while rounding
        // first would give 15.
        damage = static_cast<float>(RoundToInt(damage));
        blows_.Strike(player.uid(), damage, &attacker);
    }

    // Two tests must pass: a thick sweep finds the player within the distance, then a line from
    // the start of the blow to the player must be free.
    bool Reaches(const GameEntity& attacker, const GameEntity& player, float distance) const {
        if (!attacker.hasAiBodyCenter() || !attacker.aiBodyCenter()) return false;
        // Aims one unit above the player's position.
        Vector3 from = attacker.aiBodyCenter()->Position(), to = player.position() + Vector3::Up();
        std::array<RaycastHit, 4> hits;
        // Only whether something was hit matters; `hits` is never read. The sphere adds its radius
        // to the reach, so a distance of 2 can touch a player 2.5 away.
        if (!rays_.SphereCastNonAlloc(from, 0.5f, (to - from).Normalized(), hits, distance, LayerMasks::Player,
                                      Triggers::Ignore))
            return false;
        Vector3 eye = attacker.lookPoint()->Position();
        if (player.hasOnLadder() && player.position().y > eye.y) return false; // above the enemy's head
        Vector3 start = StartOfBlow(GameEntityExtensions::GetPosition(attacker), eye);
        // Colliders on the `Ai` layer are left out of the mask, so they do not stop the blow.
        return !IsBlocked( // a door may have shut since the blow began
            rays_, start, ai_.GetTargetPosition(attacker, player) - start, player,
            LayerMasks::All & ~Layers::Mask({"Ai"}));
    }

    IRayCastProvider& rays_ = Need();
    IBlowService& blows_ = Need();
};
REGISTER_GAME_SYSTEM(AiAttackingPlayerSystem)

// --- the pause after it ---

struct AiAttackAddCooldownSystem final : AEachReactiveSystem<GameEntity> {
    // The pause starts when the attack data is set, which is before the blow, so the time of the
    // blow itself is part of it.
    Trigger GetTrigger() const override { return GameMatcher::AiCurrentAttackData().Added(); }
    void ExecuteOne(GameEntity& attacker) override {
        const AiAttackData& attack = attacker.aiCurrentAttackData();
        // Each kind of attack has its own timer, and one can run out while the other still counts.
        // A cooldown of 1 s at 0.25 s a frame goes to 0.75, 0.5 and 0.25, and the component is
        // removed on the fourth frame.
        if (attack.attackType == EAttackType::First) attacker.AddAiFirstAttackCooldown(attack.AttackCooldown);
        else attacker.AddAiSecondAttackCooldown(attack.AttackCooldown);
    }
};
REGISTER_GAME_SYSTEM(AiAttackAddCooldownSystem)

struct AiFirstAttackCooldownSystem final
    : AEnemyCountdownSystem<GameContext, GameMatcher::AiFirstAttackCooldown, &GameEntity::aiFirstAttackCooldown,
                            &GameEntity::ReplaceAiFirstAttackCooldown, &GameEntity::RemoveAiFirstAttackCooldown> {};
REGISTER_GAME_SYSTEM(AiFirstAttackCooldownSystem)

struct AiSecondAttackCooldownSystem final
    : AEnemyCountdownSystem<GameContext, GameMatcher::AiSecondAttackCooldown, &GameEntity::aiSecondAttackCooldown,
                            &GameEntity::ReplaceAiSecondAttackCooldown, &GameEntity::RemoveAiSecondAttackCooldown> {};
REGISTER_GAME_SYSTEM(AiSecondAttackCooldownSystem)

} // namespace
