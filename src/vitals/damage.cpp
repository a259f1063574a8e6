#include "vitals/damage.h"
#include "engine/container/named_services.h"
#include "engine/ecs/reactive_system.h"
#include "model/attribute.h"
#include "model/game_ecs_systems.h"
#include "model/signal.h"
#include "vitals/attribute_commands.h"
#include "vitals/vital_settings.h"

void BlowService::Strike(Uid target, float damage) {
    std::erase_if(blows_, [](auto& blow) { return !blow->Exists(); }); // there is a match mode without armour
    AttributeActionEntity& blow = attributeAction_.CreateEntity();
    blow.AddChangeHealth(target, -damage);
    blows_.emplace_back(blow);
}

namespace {

class AbsorbDamageSystem final : public IExecuteSystem {
public:
    void Execute() override {
        for (auto& blow : blows_.Take()) {
            if (!blow->hasChangeHealth() || blow->isDestroyed()) continue;
            auto& change = blow->changeHealth();
            AttributeEntity* target = attribute_.GetEntityWithUid(change.Target);
            if (!target || !target->hasArmor()) continue;
            float left = std::min(change.Delta + target->armor(), 0.f);
            Correct(change.Target, -change.Delta, -left);
            Silently(change).Delta = left;
        }
    }

private:
    /// Whoever struck hears what got through.
    void Correct(Uid target, float damage, float left) {
        for (SignalEntity* told : told_)
            if (auto& hit = told->signalDamage(); hit.Target == target && hit.Damage == damage)
                Silently(hit).Damage = left;
    }

    SignalContext& signal_ = Need();
    Group<SignalEntity> told_ = signal_.GetGroup(SignalMatcher::SignalDamage());
    AttributeContext& attribute_ = Need();
    IBlowService& blows_ = Need();
};
REGISTER_GAME_SYSTEM(AbsorbDamageSystem)

/// Nobody loses more than he has left, however hard he is struck. Whoever struck hears that too.
class TellTakenDamageSystem final : public IExecuteSystem {
public:
    void Execute() override {
        for (SignalEntity* told : told_) {
            auto& hit = told->signalDamage();
            const AttributeEntity* target = attribute_.GetEntityWithUid(hit.Target);
            if (target && target->hasHealth() && hit.Damage > target->health()) Silently(hit).Damage = target->health();
        }
    }

private:
    SignalContext& signal_ = Need();
    Group<SignalEntity> told_ = signal_.GetGroup(SignalMatcher::SignalDamage());
    AttributeContext& attribute_ = Need();
};
REGISTER_GAME_SYSTEM(TellTakenDamageSystem)

/// Who is hurt cannot get quite as healthy as before.
class HealthExhaustionByDamageSystem final : public AReactiveSystemWithPool<AttributeActionEntity> {
protected:
    Trigger GetTrigger() const override { return AttributeActionMatcher::ChangeHealth().Added(); }
    void Execute(std::span<AttributeActionEntity* const> actions) override {
        for (AttributeActionEntity* action : actions) {
            auto [target, delta] = action->changeHealth();
            AttributeEntity* entity = attribute_.GetEntityWithUid(target);
            if (entity && entity->isPlayer() && delta < 0)
                AttributeActionExtensions::ChangeActiveMaxHealth(attributeAction_, target, delta * multiplier_);
        }
    }

private:
    AttributeActionContext& attributeAction_ = Need();
    AttributeContext& attribute_ = Need();
    IPlayerAttributesBase& attributes_ = Need();
    const float multiplier_ =
        attributes_.ExhaustionSettings().healthExhaustion.activeMaxHealthDecreaseByDamageMultiplier;
};
REGISTER_GAME_SYSTEM(HealthExhaustionByDamageSystem)

} // namespace

REGISTER_SERVICE(BlowService)
