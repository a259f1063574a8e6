/*
 * Turns blows into health commands and lets armour weaken them before health is changed. `Strike`
 * creates the command, and a report if there is an attacker, and keeps both in a list that
 * `AbsorbDamageSystem` takes. The report is first set to what got through the armour, then limited
 * to the health left, so these steps must run in that order and before the health system. Health
 * lost in other ways never enters the list and so ignores armour.
 */
#include "vitals/damage.h"
#include "engine/container/named_services.h"
#include "engine/ecs/reactive_system.h"
#include "model/attribute.h"
#include "model/game.h"
#include "model/game_ecs_systems.h"
#include "vitals/attribute_commands.h"
#include "vitals/vital_settings.h"

void BlowService::Strike(Uid target, float damage, const GameEntity* attacker) {
    // Forgets blows that are over, as the wave mode never calls `Take`.
    std::erase_if(blows_, [](auto& blow) { return !blow.command->Exists(); });
    Blow& blow = blows_.emplace_back(Blow{Held(attributeAction_.CreateEntity()), {}});
    blow.command->AddChangeHealth(target, -damage);
    // Without an attacker the report stays empty, which is why `AbsorbDamageSystem` tests it
    // before use.
    if (!attacker) return;
    blow.report = Held(signal_.CreateEntity());
    blow.report->AddSignalDamage(attacker->uid(), target, attacker->lookDirection(), damage);
}

namespace {

struct AbsorbDamageSystem final : IExecuteSystem {
    void Execute() override {
        // `Take` empties the list, so armour is taken off a blow only once.
        for (auto& [blow, report] : blows_.Take()) {
            if (!blow->hasChangeHealth() || blow->isDestroyed()) continue;
            auto& change = blow->changeHealth();
            AttributeEntity* target = attribute_.GetEntityWithUid(change.Target);
            if (!target || !target->hasArmor()) continue;
            // Stops at 0, or strong armour would heal: -5 + 8 becomes 0, while -20 + 8 leaves -12.
            float left = std::min(change.Delta + target->armor(), 0.f);
            Silently(change).Delta = left;
            if (report && report->hasSignalDamage())
                Silently(report->signalDamage()).Damage = -left; // what got through
        }
    }

    AttributeContext& attribute_ = Need();
    IBlowService& blows_ = Need();
};
REGISTER_GAME_SYSTEM(AbsorbDamageSystem)

/// The reported damage is never more than the health that the target had left.
struct TellTakenDamageSystem final : IExecuteSystem {
    void Execute() override {
        for (SignalEntity* report : reports_) {
            auto& hit = report->signalDamage();
            const AttributeEntity* target = attribute_.GetEntityWithUid(hit.Target);
            // Compares with the health before the blow. Once health had been reduced to 0, the
            // report would say 0 as well.
            if (target && target->hasHealth() && hit.Damage > target->health()) Silently(hit).Damage = target->health();
        }
    }

    SignalContext& signal_ = Need();
    Group<SignalEntity> reports_ = signal_.GetGroup(SignalMatcher::SignalDamage());
    AttributeContext& attribute_ = Need();
};
REGISTER_GAME_SYSTEM(TellTakenDamageSystem)

/// Damage to the player also reduces the maximum of their health.
struct HealthExhaustionByDamageSystem final : AEachReactiveSystem<AttributeActionEntity> {
    Trigger GetTrigger() const override { return AttributeActionMatcher::ChangeHealth().Added(); }
    void ExecuteOne(AttributeActionEntity& action) override {
        auto [target, delta] = action.changeHealth();
        AttributeEntity* entity = attribute_.GetEntityWithUid(target);
        // Healing does not give the maximum back. With a multiplier of 0.5, a loss of 20 lowers it
        // by 10.
        if (entity && entity->isPlayer() && delta < 0)
            AttributeActionExtensions::ChangeActiveMaxHealth(attributeAction_, target, delta * multiplier_);
    }

    AttributeActionContext& attributeAction_ = Need();
    AttributeContext& attribute_ = Need();
    // Must stay above `multiplier_`, which is initialised from it.
    IPlayerAttributesBase& attributes_ = Need();
    const float multiplier_ =
        attributes_.ExhaustionSettings().healthExhaustion.activeMaxHealthDecreaseByDamageMultiplier;
};
REGISTER_GAME_SYSTEM(HealthExhaustionByDamageSystem)

} // namespace

REGISTER_MATCH_SERVICE(BlowService)
