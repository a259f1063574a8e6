// Systems that apply the changes of a frame to attributes. Buffs that scale changes run right before these systems.
#pragma once

#include "model/game.h"
#include "model/systems/change_parameter_system.h"
#include "vitals/vital_settings.h"
#include "vitals/vitals.h"

/// `Change` contains the command's matcher, and `Of`, which reads the command.
template <class Change, class TValue>
class AChangeSystem : public AAttributeChangeParameterSystem<TValue> {
protected:
    typename AReactiveSystemWithPool<AttributeActionEntity>::Trigger GetTrigger() const final {
        return Change::Command().Added();
    }
    Uid GetTarget(const AttributeActionEntity& action) const final { return Change::Of(action).Target; }
    TValue GetDelta(const AttributeActionEntity& action) const final {
        if constexpr (std::is_arithmetic_v<TValue>) return Change::Of(action).Delta;
        else return {Change::Of(action).Delta, Change::Of(action).Source};
    }

    AttributeActionContext& attributeAction_ = Need();
};

/// A dead player neither heals nor loses anything, even if the command is older than the death.
template <class Change>
class AChangeBodySystem : public AChangeSystem<Change, float> {
protected:
    virtual void ChangeLiving(AttributeEntity& body, float delta) = 0;

    GameContext& game_ = Need();

private:
    void UpdateParameter(AttributeEntity& body, const float& delta) final {
        if (!body.isPlayer() || !game_.isPlayerDead()) ChangeLiving(body, delta);
    }
};

/// Keeps the value between 0 and the active maximum.
template <class Change, class Vital>
class AChangeVitalSystem : public AChangeBodySystem<Change> {
protected:
    void ChangeLiving(AttributeEntity& entity, float delta) override {
        if (Vital::IsOf(entity))
            Vital::Value(entity,
                         std::clamp(Vital::Value(entity) + delta, 0.f, std::max(Vital::ActiveMax(entity), 0.f)));
    }
};

class ChangeStaminaSystem final : public AChangeVitalSystem<StaminaChange, StaminaVital> {};

class ChangeHealthSystem final : public AChangeVitalSystem<HealthChange, HealthVital> {
protected:
    void ChangeLiving(AttributeEntity& entity, float delta) override;
};

// --- active maxima ---

/// Keeps the active maximum between its lowest value and the permanent maximum. If it falls, the value falls with it.
template <class Change, class Vital>
class AChangeActiveMaxSystem : public AChangeBodySystem<Change> {
protected:
    virtual float Lowest(const AttributeEntity&) const { return 0; }

    void ChangeLiving(AttributeEntity& entity, float delta) final {
        if (!Vital::IsOf(entity)) return;
        float highest = Vital::PermanentMax(entity);
        float max = std::clamp(Vital::ActiveMax(entity) + delta, std::min(Lowest(entity), highest), highest);
        Vital::ActiveMax(entity, max);
        if (max < Vital::Value(entity)) Vital::Value(entity, max);
    }
};

/// Exhaustion always leaves a share of the permanent maximum.
template <class Change, class Vital>
class AExhaustSystem : public AChangeActiveMaxSystem<Change, Vital> {
public:
    explicit AExhaustSystem(ExhaustionSettingsVo::MinActiveMaxAttributeFromPermanentMaxThreshold lowest)
        : lowest_(lowest.fromPermanentMaxThreshold) {}

protected:
    float Lowest(const AttributeEntity& entity) const override { return Vital::PermanentMax(entity) * lowest_; }

private:
    const float lowest_;
};

class ChangeActiveMaxHealthSystem final : public AExhaustSystem<ActiveMaxHealthChange, HealthVital> {
public:
    explicit ChangeActiveMaxHealthSystem(const IPlayerAttributesBase& settings);

protected:
    float Lowest(const AttributeEntity& entity) const override;
};
