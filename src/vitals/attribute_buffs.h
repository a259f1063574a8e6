// Buffs that change attributes, or scale the changes of attributes.
#pragma once

#include "model/systems/bootstrap.h"
#include "vitals/buff_services.h"
#include "vitals/vital_settings.h"
#include "vitals/vitals.h"
#include "world/scheduler.h"

/// Creates endless buffs that change an attribute every few seconds. The first change comes one interval after the
/// start.
template <class Change>
class ChangeAttributeIntervalBuffFactory {
public:
    std::shared_ptr<BuffModel> Create(Uid entityUid, const ChangeAttributeIntervalBuff& buff, float deltaMultiplier) {
        return Create(entityUid, buff.buffName, buff.intervalSec,
                      [delta = deltaMultiplier * buff.delta] { return delta; });
    }
    /// `delta` is called for each change.
    std::shared_ptr<BuffModel> Create(Uid entityUid, const std::string& buffName, int intervalSec,
                                      std::function<float()> delta) {
        auto model = std::make_shared<BuffModel>(buffName);
        // The job gets the `Uid` of the buff, so that both end together.
        model->ApplyAction = [=, &scheduler = scheduler_, &actions = attributeAction_](Uid buffUid) {
            auto change = [entityUid, delta, &actions] { Change::Add(actions.CreateEntity(), entityUid, delta()); };
            SchedulerExtensions::CreateIntervalAction(scheduler, change, intervalSec, buffUid).AddName(buffName);
        };
        return model;
    }

private:
    SchedulerContext& scheduler_ = Need();
    AttributeActionContext& attributeAction_ = Need();
};

class ChangeHealthIntervalBuffFactory final : public ChangeAttributeIntervalBuffFactory<HealthChange> {};
class ChangeHungerIntervalBuffFactory final : public ChangeAttributeIntervalBuffFactory<HungerChange> {};
class ChangeThirstIntervalBuffFactory final : public ChangeAttributeIntervalBuffFactory<ThirstChange> {};
class ChangeStaminaIntervalBuffFactory final : public ChangeAttributeIntervalBuffFactory<StaminaChange> {};
class ChangeHealthActiveMaxIntervalBuffFactory final
    : public ChangeAttributeIntervalBuffFactory<ActiveMaxHealthChange> {};
class ChangeHungerActiveMaxIntervalBuffFactory final
    : public ChangeAttributeIntervalBuffFactory<ActiveMaxHungerChange> {};
class ChangeThirstActiveMaxIntervalBuffFactory final
    : public ChangeAttributeIntervalBuffFactory<ActiveMaxThirstChange> {};
class ChangeStaminaActiveMaxIntervalBuffFactory final
    : public ChangeAttributeIntervalBuffFactory<ActiveMaxStaminaChange> {};

// --- buffs that multiply every change of an attribute while they are active ---

class ChangeHealthBuffFactory final : public Implements<IChangeHealthBuffFactory> {
public:
    std::shared_ptr<BuffModel> Create(Uid subjectUid, const std::string& buffName, float multiplier, float duration,
                                      std::function<void(Uid)> applied) override;

private:
    AttributeActionContext& attributeAction_ = Need();
    IGameFeature& feature_ = Need();
};

class ChangeStaminaRegBuffFactory final {
public:
    /// The buff is endless. `applied` may be empty; its argument is the buff.
    std::shared_ptr<BuffModel> Create(Uid subjectUid, const std::string& buffName, float multiplier,
                                      std::function<void(Uid)> applied);

private:
    AttributeActionContext& attributeAction_ = Need();
    IGameFeature& feature_ = Need();
};
