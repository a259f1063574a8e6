#include "vitals/attribute_buffs.h"

#include "engine/container/named_services.h"
#include "model/attribute.h"
#include "model/components/burning_buff.h"
#include "model/game.h"
#include "model/game_ecs_systems.h"
#include "model/systems/command_system.h"
#include "vitals/buff_services.h"
#include "vitals/buff_view.h"
#include "vitals/scale_changes_system.h"

namespace {

template <class Change, class ChangeSystem>
std::shared_ptr<BuffModel> ScalingBuff(AttributeActionContext& actions, IGameFeature& feature, Uid subject,
                                       const std::string& name, float multiplier, float duration,
                                       std::function<void(Uid)> applied) {
    using System = ScaleChangesSystem<Change, ChangeSystem>;
    std::shared_ptr<System> system = CreateSystem<System>(actions, feature, subject, multiplier, nullptr);
    auto model = std::make_shared<BuffModel>(name, duration);
    model->ApplyAction = [system, applied = std::move(applied)](Uid buff) {
        system->Join();
        if (applied) applied(buff);
    };
    model->RemoveAction = [system](Uid) { system->Leave(); };
    return model;
}

} // namespace

std::shared_ptr<BuffModel> ChangeHealthBuffFactory::Create(Uid subjectUid, const std::string& buffName,
                                                           float multiplier, float duration,
                                                           std::function<void(Uid)> applied) {
    auto tellSubject = [=](Uid) {
        if (applied) applied(subjectUid);
    };
    return ScalingBuff<HealthChange, ChangeHealthSystem>(actions_, feature_, subjectUid, buffName, multiplier, duration,
                                                         tellSubject);
}

std::shared_ptr<BuffModel> ChangeStaminaRegBuffFactory::Create(Uid subjectUid, const std::string& buffName,
                                                               float multiplier, std::function<void(Uid)> applied) {
    return ScalingBuff<StaminaChange, ChangeStaminaSystem>(actions_, feature_, subjectUid, buffName, multiplier,
                                                           BuffModel::Endless, std::move(applied));
}

namespace {

class ApplyBurningBuffSystem final : public ACommandSystem<BuffActionMatcher::ApplyBurningBuff> {
protected:
    void CarryOut(BuffActionEntity& command) override {
        Uid target = command.applyBurningBuff().Target;
        const BurningBuff& burning = command.applyBurningBuff().BurningBuff;
        if (!attribute_.GetEntityWithUid(target)) return;
        buffs_.TryApplyBuff(target, burning.buffName, [&] {
            auto model = factory_.Create(target, {burning.buffName, -burning.damage, 1}, 1);
            model->DurationS = static_cast<float>(burning.durationSec);
            if (GameEntity* body = game_.GetEntityWithUid(target); body && flames_) ShowOn(*body, *model, *flames_);
            return model;
        });
    }

private:
    AttributeContext& attribute_ = Need();
    IApplyOrRemoveBuffService& buffs_ = Need();
    ChangeHealthIntervalBuffFactory& factory_ = Need();
    GameContext& game_ = Need();
    IBurnBuffViewPool* flames_ = Need();
};
REGISTER_GAME_SYSTEM(ApplyBurningBuffSystem)

} // namespace

REGISTER_SERVICE(ChangeHealthBuffFactory)
REGISTER_SERVICE(ChangeStaminaRegBuffFactory)
REGISTER_SERVICE(ChangeHealthIntervalBuffFactory)
REGISTER_SERVICE(ChangeHungerIntervalBuffFactory)
REGISTER_SERVICE(ChangeThirstIntervalBuffFactory)
REGISTER_SERVICE(ChangeStaminaIntervalBuffFactory)
REGISTER_SERVICE(ChangeHealthActiveMaxIntervalBuffFactory)
REGISTER_SERVICE(ChangeHungerActiveMaxIntervalBuffFactory)
REGISTER_SERVICE(ChangeThirstActiveMaxIntervalBuffFactory)
REGISTER_SERVICE(ChangeStaminaActiveMaxIntervalBuffFactory)
