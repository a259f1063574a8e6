// Types of buffs. An object has the numbers of one buff, and each `Apply` starts a new buff with these numbers.
#pragma once

#include "engine/math/random.h"
#include "engine/time/timers.h"
#include "vitals/buff_services.h"
#include "vitals/buff_view.h"

class AttributeActionContext;
class AttributeContext;
class AttributeEntity;
class GameEntity;
class IGameFeature;

ENUM(EHealthChangeType, Heal, Damage)

class SpeedBuffModel final : public BuffModel {
public:
    using BuffModel::BuffModel;
    float speedMultiplier = 1;
    void Apply(GameEntity& subject, BuffActionContext& actions) const;
    void Apply(GameEntity& subject, BuffActionContext& actions, IBuffViewPool& views) const;

private:
    std::shared_ptr<BuffModel> Create(GameEntity& subject) const;
};

/// Changes an attribute of the player at the start, and changes it back at the end.
class APlayerParamChangeBuffModel : public BuffModel {
public:
    using BuffModel::BuffModel;
    void Apply(AttributeContext& attribute, BuffActionContext& actions) const;
    /// Changes no attribute: only shows the buff's view on the subject.
    void Apply(GameEntity& subject, BuffActionContext& actions, IBuffViewPool& views) const;

protected:
    using Change = std::function<void(AttributeEntity& player)>;
    virtual Change ChangeParameter() const = 0;
    virtual Change RevertParameter() const = 0;
};

class MaxHealthChangeBuffModel final : public APlayerParamChangeBuffModel {
public:
    using APlayerParamChangeBuffModel::APlayerParamChangeBuffModel;
    float maxHealthMultiplier = 1;

protected:
    Change ChangeParameter() const override;
    Change RevertParameter() const override;
};

/// Changes attributes of the player again and again, and changes them back at the end.
class APlayerIntervalParamChangeBuffModel : public BuffModel {
public:
    static constexpr float APPLY_INTERVAL_S = 30;
    using BuffModel::BuffModel;
    void Apply(AttributeContext& attribute, BuffActionContext& actions, Timers& timers) const;
    /// Changes no attribute: only shows the buff's view on the subject.
    void Apply(GameEntity& subject, BuffActionContext& actions, IBuffViewPool& views) const;

protected:
    using Change = std::function<void(AttributeEntity& player)>;
    virtual Change ChangeParam() const = 0;
    virtual Change RevertParam() const = 0;
};

class InfectionBuffModel final : public APlayerIntervalParamChangeBuffModel {
public:
    using APlayerIntervalParamChangeBuffModel::APlayerIntervalParamChangeBuffModel;
    float decreasePerTick = 0.5f;

protected:
    Change ChangeParam() const override;
    Change RevertParam() const override;
};

/// Multiplies all healing, or all damage, of its subject.
class HealthChangeProcessorBuffModel final : public BuffModel {
public:
    using BuffModel::BuffModel;
    EHealthChangeType changeType{};
    float multiplier = 1;
    void Apply(GameEntity& subject, AttributeActionContext& attributeActions, BuffActionContext& actions,
               IGameFeature& feature) const;
};

/// Hurts an enemy again and again.
class PeriodicChangeHealthBuffModel final : public BuffModel {
public:
    using BuffModel::BuffModel;
    float applyIntervalS = 1;
    Range damagePerTick; // negative numbers do harm
    void Apply(GameEntity& enemy, AttributeActionContext& attributeActions, BuffActionContext& actions,
               IRandomProvider& random, Timers& timers, IBuffViewPool& views) const;
};

/// Only has a name, which other rules look for.
class StopStaminaRegBuffModel final : public BuffModel {
    using BuffModel::BuffModel;
};
