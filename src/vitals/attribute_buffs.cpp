/*
 * Builds buffs that scale changes to a subject's health or stamina, and carries out the command
 * that sets a target on fire. A scaling buff owns systems made for one subject and multiplier;
 * they join when the buff is applied and leave when it is removed. Burning takes another path: the
 * command asks the buff service to apply a buff that changes health at intervals, and adds flames
 * if it can.
 */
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

// Both actions share the systems through one pointer, so the systems live as long as either action
// does. The shared pointer is also needed because std::function must be copyable and a tuple of
// unique pointers is not.
template <class... Systems>
std::shared_ptr<BuffModel> ScalingBuff(const std::string& name, float duration, std::function<void(Uid)> applied,
                                       std::unique_ptr<Systems>... made) {
    auto systems = std::make_shared<std::tuple<std::unique_ptr<Systems>...>>(std::move(made)...);
    auto model = std::make_shared<BuffModel>(name, duration);
    model->ApplyAction = [systems, applied = std::move(applied)](Uid buff) {
        // The systems join in the order in which they were passed, and all of them before the
        // callback is told.
        std::apply([](auto&... each) { (each->Join(), ...); }, *systems);
        if (applied) applied(buff);
    };
    model->RemoveAction = [systems](Uid) { std::apply([](auto&... each) { (each->Leave(), ...); }, *systems); };
    return model;
}

} // namespace

std::shared_ptr<BuffModel> ChangeHealthBuffFactory::Create(Uid subjectUid, const std::string& buffName,
                                                           float multiplier, float duration,
                                                           std::function<void(Uid)> applied) {
    // The action hands over the uid of the buff, but callers of this factory get the uid of the
    // subject. Everything is captured by value because the callback runs after Create has
    // returned.
    auto tellSubject = [=](Uid) {
        if (applied) applied(subjectUid);
    };
    // Goes only to the system for the active maximum health. It is true for -5, and false for 0
    // and 5.
    auto isLoss = [](float delta) { return delta < 0; };
    return ScalingBuff(buffName, duration, tellSubject,
                       CreateSystem<ScaleChangesSystem<HealthChange, ChangeHealthSystem>>(
                           attributeAction_, feature_, subjectUid, multiplier, nullptr),
                       CreateSystem<ScaleChangesSystem<ActiveMaxHealthChange, ChangeActiveMaxHealthSystem>>(
                           attributeAction_, feature_, subjectUid, multiplier, isLoss));
}

// Unlike in the health factory, the callback is passed on unwrapped and so receives the uid of the
// buff.
std::shared_ptr<BuffModel> ChangeStaminaRegBuffFactory::Create(Uid subjectUid, const std::string& buffName,
                                                               float multiplier, std::function<void(Uid)> applied) {
    return ScalingBuff(buffName, BuffModel::Endless, std::move(applied),
                       CreateSystem<ScaleChangesSystem<StaminaChange, ChangeStaminaSystem>>(
                           attributeAction_, feature_, subjectUid, multiplier, nullptr));
}

namespace {

struct ApplyBurningBuffSystem final : ACommandSystem<BuffActionMatcher::ApplyBurningBuff> {
    void CarryOut(BuffActionEntity& command) override {
        Uid target = command.applyBurningBuff().Target;
        const BurningBuff& burning = command.applyBurningBuff().BurningBuff;
        // A target without attributes is skipped, and the command has no effect.
        if (!attribute_.GetEntityWithUid(target)) return;
        // The lambda captures by reference, also into the command, so it must not be kept beyond
        // this call.
        buffs_.TryApplyBuff(target, burning.buffName, [&] {
            // Damage is given as a positive number but applied as a change of health, hence the
            // sign: 5 becomes -5.
            auto model = factory_.Create(target, {burning.buffName, -burning.damage, 1}, 1);
            model->DurationS = static_cast<float>(burning.durationSec);
            // Flames are optional. Without a body or a pool for them, the target still gets the
            // buff.
            if (GameEntity* body = game_.GetEntityWithUid(target); body && flames_) ShowOn(*body, *model, *flames_);
            return model;
        });
    }

    AttributeContext& attribute_ = Need();
    IApplyOrRemoveBuffService& buffs_ = Need();
    ChangeHealthIntervalBuffFactory& factory_ = Need();
    GameContext& game_ = Need();
    IBurnBuffViewPool* flames_ = Need();
};
REGISTER_GAME_SYSTEM(ApplyBurningBuffSystem)

} // namespace

REGISTER_MATCH_SERVICE(ChangeHealthBuffFactory)
REGISTER_MATCH_SERVICE(ChangeStaminaRegBuffFactory)
REGISTER_MATCH_SERVICE(ChangeHealthIntervalBuffFactory)
REGISTER_MATCH_SERVICE(ChangeHungerIntervalBuffFactory)
REGISTER_MATCH_SERVICE(ChangeThirstIntervalBuffFactory)
REGISTER_MATCH_SERVICE(ChangeStaminaIntervalBuffFactory)
REGISTER_MATCH_SERVICE(ChangeHealthActiveMaxIntervalBuffFactory)
REGISTER_MATCH_SERVICE(ChangeHungerActiveMaxIntervalBuffFactory)
REGISTER_MATCH_SERVICE(ChangeThirstActiveMaxIntervalBuffFactory)
REGISTER_MATCH_SERVICE(ChangeStaminaActiveMaxIntervalBuffFactory)
