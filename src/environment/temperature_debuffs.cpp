/*
 * Keeps the player's heat and cold buffs in step with the temperature that the player feels, and
 * changes thirst while such a buff lasts. When the player's temperature is set, two systems
 * compare the table rows that apply now with the buffs already present: one adds what is missing,
 * and the other removes what no longer fits. The factory turns a row into a buff whose two actions
 * start and stop a repeating job in the scheduler. Buffs are matched to rows by the row's ID, and
 * jobs to buffs by uid.
 */
#include "environment/temperature_debuffs.h"

#include "engine/container/named_services.h"
#include "engine/ecs/reactive_system.h"
#include "environment/temperature_settings.h"
#include "model/attribute.h"
#include "model/buff.h"
#include "model/components/standard.h"
#include "model/components/temperature.h"
#include "model/environment.h"
#include "model/game_ecs_systems.h"
#include "vitals/attribute_commands.h"
#include "vitals/buff_commands.h"
#include "world/scheduler.h"

std::shared_ptr<BuffModel> WeatherDebuffFactory::Create(const DebuffParameter& parameter) {
    auto buff = std::make_shared<EnvironmentBuff>(parameter.name);
    buff->Id = parameter.id;
    buff->Sprite = parameter.icon;
    buff->Reason = parameter.reason;
    // The row is copied into the action, because the reference passed to `Create` need not live as
    // long as the buff.
    buff->ApplyAction = [&, parameter](Uid uid) {
        // The job runs long after this action has returned, so it takes its values by copy and
        // uses nothing from the action's own scope.
        auto drain = [this, change = static_cast<float>(parameter.changeValue),
                      type = parameter.BaseTemperatureValue().WeatherStatusType] {
            // The player and the resistances are looked up at every run. A resistance that begins
            // while the buff is active therefore pauses the loss without removing the buff.
            AttributeEntity* player = attribute_.playerEntity();
            bool isSafe = std::ranges::any_of(resistances_, [type](auto* one) { return one->Protects(type); });
            if (player && !isSafe) AttributeActionExtensions::ChangeThirst(attributeAction_, player->uid(), change);
        };
        SchedulerExtensions::CreateIntervalAction(scheduler_, drain, parameter.repeatPeriodSec, uid)
            .AddName(parameter.name);
    };
    buff->RemoveAction = [&scheduler = scheduler_](Uid uid) {
        if (SchedulerEntity* job = scheduler.GetEntityWithUid(uid)) job->isDestroyed(true);
    };
    return buff;
}

REGISTER_MATCH_SERVICE(WeatherDebuffFactory)

namespace {

class APlayerTemperatureStatusSystem : public AReactiveSystemWithPool<EnvironmentEntity> {
protected:
    /// `due` are the buffs that the player should have now, and `present` those that they have.
    virtual void Update(Uid player, const std::vector<const DebuffParameter*>& due,
                        const std::map<std::string, Uid>& present) = 0;

    // The world's entity carries a temperature too. The condition leaves it out, since clothes,
    // water and rain count only in the player's own value.
    Trigger GetTrigger() const final {
        return EnvironmentMatcher::Temperature().Added().If(EnvironmentMatcher::Player());
    }
    void Execute(std::span<EnvironmentEntity* const> players) final {
        AttributeEntity* player = attribute_.playerEntity();
        if (!player) return;
        std::map<std::string, Uid> present; // by the ID of the row
        // The cast passes over buffs of other kinds, so neither system below ever touches them.
        for (BuffEntity* buff : buff_.GetEntitiesWithOwner(player->uid()))
            if (auto* model = buff->hasBuffModel() ? dynamic_cast<EnvironmentBuff*>(buff->buffModel().get()) : nullptr)
                present[model->Id] = buff->uid();
        Update(player->uid(), GetDebuffs(players.front()->temperature()), present);
    }

private:
    // Only rows for the same kind of weather are compared, with the row's step on the left. A "2C"
    // row with `GreaterThen` applies to a felt cold of 1, since 2 > 1, but not to a cold of 2, nor
    // to heat.
    std::vector<const DebuffParameter*> GetDebuffs(const Temperature& felt) const {
        std::vector<const DebuffParameter*> due;
        for (const DebuffParameter& row : settings_.Debuffs()) {
            Temperature base = row.BaseTemperatureValue();
            if (base.WeatherStatusType == felt.WeatherStatusType &&
                Check(row.operatorType, base.Multiplier, felt.Multiplier))
                due.push_back(&row);
        }
        return due;
    }

    AttributeContext& attribute_ = Need();
    BuffContext& buff_ = Need();
    ITemperatureDebuffBase& settings_ = Need();
};

struct ApplyPlayerTemperatureStatusSystem final : APlayerTemperatureStatusSystem {
    void Update(Uid player, const std::vector<const DebuffParameter*>& due,
                const std::map<std::string, Uid>& present) override {
        // Buffs that are already present stay as they are, so setting the same temperature again
        // does not restart their jobs.
        for (const DebuffParameter* row : due)
            if (!present.contains(row->id)) BuffActionExtensions::ApplyBuff(buffAction_, player, factory_.Create(*row));
    }

    BuffActionContext& buffAction_ = Need();
    IWeatherDebuffFactory& factory_ = Need();
};
REGISTER_GAME_SYSTEM(ApplyPlayerTemperatureStatusSystem)

struct RemovePlayerTemperatureStatusSystem final : APlayerTemperatureStatusSystem {
    void Update(Uid, const std::vector<const DebuffParameter*>& due,
                const std::map<std::string, Uid>& present) override {
        // When cold turns to heat, no cold row is due any more, so the cold buffs end here.
        for (auto& buff : present)
            if (std::ranges::none_of(due, [&](auto* row) { return row->id == buff.first; }))
                BuffActionExtensions::RemoveBuff(buffAction_, buff.second);
    }

    BuffActionContext& buffAction_ = Need();
};
REGISTER_GAME_SYSTEM(RemovePlayerTemperatureStatusSystem)

} // namespace
