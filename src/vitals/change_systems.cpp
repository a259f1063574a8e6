#include "vitals/change_systems.h"

#include "engine/signals/signal_bus.h"
#include "model/components/virtual_balance_source.h"
#include "model/game_ecs_systems.h"
#include "model/signals/progress.h"
#include "vitals/attribute_commands.h"
#include "vitals/pace_settings.h"
#include "vitals/vital_settings.h"

static bool IsKnockedPlayer(const AttributeEntity& entity, const GameContext& game) {
    return entity.isPlayer() && game.isPlayerKnocked();
}

void ChangeHealthSystem::UpdateParameter(AttributeEntity& entity, const float& delta) {
    AChangeVitalSystem::UpdateParameter(entity, delta);
    // Who lies on the ground has no health left to lose, so the maximum says how long there is still time for help.
    if (IsKnockedPlayer(entity, game_)) AttributeActionExtensions::ChangeActiveMaxHealth(actions_, entity.uid(), delta);
}

REGISTER_GAME_SYSTEM(ChangeHealthSystem)
REGISTER_GAME_SYSTEM(ChangeStaminaSystem)

namespace {

// --- values ---

class ChangeHungerSystem final : public AChangeVitalSystem<HungerChange, HungerVital> {
    using AChangeVitalSystem::AChangeVitalSystem;
};
class ChangeThirstSystem final : public AChangeVitalSystem<ThirstChange, ThirstVital> {
    using AChangeVitalSystem::AChangeVitalSystem;
};
class ChangeStrengthSystem final : public AChangeVitalSystem<StrengthChange, StrengthVital> {
    using AChangeVitalSystem::AChangeVitalSystem;
};
class ChangeOxygenSystem final : public AChangeVitalSystem<OxygenChange, OxygenVital> {
    using AChangeVitalSystem::AChangeVitalSystem;
};
class ChangeArmorSystem final : public AChangeVitalSystem<ArmorChange, ArmorVital> {
    using AChangeVitalSystem::AChangeVitalSystem;
};

// --- active maxima ---

/// Keeps it between its lowest value and the permanent maximum, and takes the value down with it.
template <class Change, class Vital>
class AChangeActiveMaxSystem : public AChangeSystem<Change, float> {
public:
    using AChangeSystem<Change, float>::AChangeSystem;

protected:
    virtual float Lowest(const AttributeEntity&) const { return 0; }

    void UpdateParameter(AttributeEntity& entity, const float& delta) final {
        if (!Vital::IsOf(entity)) return;
        float highest = Vital::PermanentMax(entity);
        float max = std::clamp(Vital::ActiveMax(entity) + delta, std::min(Lowest(entity), highest), highest);
        Vital::ActiveMax(entity, max);
        if (max < Vital::Value(entity)) Vital::Value(entity, max);
    }
};

class ChangeActiveMaxStrengthSystem final : public AChangeActiveMaxSystem<ActiveMaxStrengthChange, StrengthVital> {
    using AChangeActiveMaxSystem::AChangeActiveMaxSystem;
};
class ChangeActiveMaxArmorSystem final : public AChangeActiveMaxSystem<ActiveMaxArmorChange, ArmorVital> {
    using AChangeActiveMaxSystem::AChangeActiveMaxSystem;
};

/// Exhaustion leaves a part of the permanent maximum.
template <class Change, class Vital>
class AExhaustSystem : public AChangeActiveMaxSystem<Change, Vital> {
public:
    AExhaustSystem(AttributeActionContext& actions, AttributeContext& attribute,
                   ExhaustionSettingsVo::MinActiveMaxAttributeFromPermanentMaxThreshold lowest)
        : AChangeActiveMaxSystem<Change, Vital>(actions, attribute), lowest_(lowest.fromPermanentMaxThreshold) {}

protected:
    float Lowest(const AttributeEntity& entity) const override { return Vital::PermanentMax(entity) * lowest_; }

private:
    const float lowest_;
};

class ChangeActiveMaxHungerSystem final : public AExhaustSystem<ActiveMaxHungerChange, HungerVital> {
public:
    ChangeActiveMaxHungerSystem(AttributeActionContext& actions, AttributeContext& attribute,
                                IPlayerAttributesBase& settings)
        : AExhaustSystem(actions, attribute, settings.ExhaustionSettings().hungerExhaustion.minActiveMaxHunger) {}
};
class ChangeActiveMaxThirstSystem final : public AExhaustSystem<ActiveMaxThirstChange, ThirstVital> {
public:
    ChangeActiveMaxThirstSystem(AttributeActionContext& actions, AttributeContext& attribute,
                                IPlayerAttributesBase& settings)
        : AExhaustSystem(actions, attribute, settings.ExhaustionSettings().thirstExhaustion.minActiveMaxThirst) {}
};
class ChangeActiveMaxStaminaSystem final : public AExhaustSystem<ActiveMaxStaminaChange, StaminaVital> {
public:
    ChangeActiveMaxStaminaSystem(AttributeActionContext& actions, AttributeContext& attribute,
                                 IPlayerAttributesBase& settings)
        : AExhaustSystem(actions, attribute, settings.ExhaustionSettings().staminaExhaustion.minActiveMaxStamina) {}
};
class ChangeActiveMaxHealthSystem final : public AExhaustSystem<ActiveMaxHealthChange, HealthVital> {
public:
    ChangeActiveMaxHealthSystem(AttributeActionContext& actions, AttributeContext& attribute, GameContext& game,
                                IPlayerAttributesBase& settings)
        : AExhaustSystem(actions, attribute, settings.ExhaustionSettings().healthExhaustion.minActiveMaxHealth),
          game_(game) {}

protected:
    float Lowest(const AttributeEntity& entity) const override {
        return IsKnockedPlayer(entity, game_) ? 0 : AExhaustSystem::Lowest(entity);
    }

private:
    GameContext& game_;
};

// --- coins and points ---

/// A sum goes by the source of its first part.
struct Income {
    int Delta = 0;
    VirtualBalanceSource Source;
    Income operator+(const Income& other) const { return {Delta + other.Delta, Source}; }
};

template <class Change>
class AChangeCurrencySystem : public AChangeSystem<Change, Income> {
public:
    AChangeCurrencySystem(AttributeActionContext& actions, AttributeContext& attribute, SignalBus& bus)
        : AChangeSystem<Change, Income>(actions, attribute), bus_(bus) {}

protected:
    void Report(ECurrency currency, const Income& income) {
        if (income.Delta > 0) bus_.Fire(SignalChangeVirtualCurrencyBalance{currency, income.Delta, income.Source});
    }

private:
    SignalBus& bus_;
};

class ChangeCoinsSystem final : public AChangeCurrencySystem<CoinsChange> {
    using AChangeCurrencySystem::AChangeCurrencySystem;
    void UpdateParameter(AttributeEntity& entity, const Income& income) override {
        entity.ReplaceCoins(std::max(entity.coins() + income.Delta, 0));
        Report(ECurrency::Coins, income);
    }
};
class ChangeSurvivalPointsSystem final : public AChangeCurrencySystem<SurvivalPointsChange> {
    using AChangeCurrencySystem::AChangeCurrencySystem;
    void UpdateParameter(AttributeEntity& entity, const Income& income) override {
        entity.ReplaceSurvivalPoints(std::max(entity.survivalPoints() + income.Delta, 0));
        Report(ECurrency::SurvivalPoints, income);
    }
};
class ChangeFuelSystem final : public AChangeSystem<FuelChange, int> {
    using AChangeSystem::AChangeSystem;
    void UpdateParameter(AttributeEntity& entity, const int& delta) override {
        entity.ReplaceTrainFuel(entity.trainFuel() + delta);
    }
};
class ChangePerkPointsSystem final : public AChangeSystem<PerkPointsChange, int> {
    using AChangeSystem::AChangeSystem;
    void UpdateParameter(AttributeEntity& entity, const int& delta) override {
        entity.ReplacePerkPoints(std::max(entity.perkPoints() + delta, 0));
    }
};

class ChangeExperienceSystem final : public AChangeSystem<ExperienceChange, int> {
public:
    ChangeExperienceSystem(AttributeActionContext& actions, AttributeContext& attribute,
                           IProgressSettingsBase& settings)
        : AChangeSystem(actions, attribute), coefficient_(settings.ExperienceCoefficient()) {}

protected:
    void UpdateParameter(AttributeEntity& entity, const int& delta) override {
        int scaled = delta > 0 ? static_cast<int>(coefficient_ * static_cast<float>(delta)) : delta;
        entity.ReplaceExperience(entity.experience() + scaled);
    }

private:
    const float coefficient_;
};

} // namespace

REGISTER_GAME_SYSTEM(ChangeHungerSystem)
REGISTER_GAME_SYSTEM(ChangeThirstSystem)
REGISTER_GAME_SYSTEM(ChangeStrengthSystem)
REGISTER_GAME_SYSTEM(ChangeOxygenSystem)
REGISTER_GAME_SYSTEM(ChangeArmorSystem)
REGISTER_GAME_SYSTEM(ChangeActiveMaxStrengthSystem)
REGISTER_GAME_SYSTEM(ChangeActiveMaxArmorSystem)
REGISTER_GAME_SYSTEM(ChangeActiveMaxHungerSystem)
REGISTER_GAME_SYSTEM(ChangeActiveMaxThirstSystem)
REGISTER_GAME_SYSTEM(ChangeActiveMaxStaminaSystem)
REGISTER_GAME_SYSTEM(ChangeActiveMaxHealthSystem)
REGISTER_GAME_SYSTEM(ChangeCoinsSystem)
REGISTER_GAME_SYSTEM(ChangeSurvivalPointsSystem)
REGISTER_GAME_SYSTEM(ChangeFuelSystem)
REGISTER_GAME_SYSTEM(ChangePerkPointsSystem)
REGISTER_GAME_SYSTEM(ChangeExperienceSystem)
