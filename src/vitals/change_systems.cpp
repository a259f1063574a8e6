/*
 * Applies the change commands of a frame to vitals, active maxima, currencies, fuel, perk points
 * and experience. A system is tied to one kind of command: its base class reads the target and
 * delta, and `UpdateParameter` writes the result to the attribute entity. Vitals and maxima pass
 * through `AChangeBodySystem`, which skips a dead player; the other values do not. While the
 * player is knocked down, a change of health is also passed on as a new command for the maximum.
 */
#include "vitals/change_systems.h"

#include "engine/signals/signal_bus.h"
#include "model/components/virtual_balance_source.h"
#include "model/game_ecs_systems.h"
#include "model/signals/progress.h"
#include "vitals/attribute_commands.h"
#include "vitals/pace_settings.h"
#include "vitals/vital_settings.h"

// The knocked flag belongs to the whole game, so without the check for the player, enemies would
// count as knocked down too.
static bool IsKnockedPlayer(const AttributeEntity& entity, const GameContext& game) {
    return entity.isPlayer() && game.isPlayerKnocked();
}

ChangeActiveMaxHealthSystem::ChangeActiveMaxHealthSystem(const IPlayerAttributesBase& settings)
    : AExhaustSystem(settings.ExhaustionSettings().healthExhaustion.minActiveMaxHealth) {}

// With a permanent maximum of 100 and a share of 0.4, the active maximum stops at 40, but a
// knocked-down player's can fall to 0.
float ChangeActiveMaxHealthSystem::Lowest(const AttributeEntity& entity) const {
    return IsKnockedPlayer(entity, game_) ? 0 : AExhaustSystem::Lowest(entity);
}

void ChangeHealthSystem::ChangeLiving(AttributeEntity& entity, float delta) {
    // The new command has the full delta, whatever part of it the clamped health could take, and a
    // positive delta raises the maximum.
    AChangeVitalSystem::ChangeLiving(entity, delta);
    // A knocked-down player has no health left. Damage reduces the maximum instead, and so the time left for help.
    if (IsKnockedPlayer(entity, game_))
        AttributeActionExtensions::ChangeActiveMaxHealth(attributeAction_, entity.uid(), delta);
}

REGISTER_GAME_SYSTEM(ChangeActiveMaxHealthSystem)
REGISTER_GAME_SYSTEM(ChangeHealthSystem)
REGISTER_GAME_SYSTEM(ChangeStaminaSystem)

namespace {

// --- values ---

struct ChangeHungerSystem final : AChangeVitalSystem<HungerChange, HungerVital> {};
REGISTER_GAME_SYSTEM(ChangeHungerSystem)
struct ChangeThirstSystem final : AChangeVitalSystem<ThirstChange, ThirstVital> {};
REGISTER_GAME_SYSTEM(ChangeThirstSystem)
struct ChangeStrengthSystem final : AChangeVitalSystem<StrengthChange, StrengthVital> {};
REGISTER_GAME_SYSTEM(ChangeStrengthSystem)
struct ChangeOxygenSystem final : AChangeVitalSystem<OxygenChange, OxygenVital> {};
REGISTER_GAME_SYSTEM(ChangeOxygenSystem)
struct ChangeArmorSystem final : AChangeVitalSystem<ArmorChange, ArmorVital> {};
REGISTER_GAME_SYSTEM(ChangeArmorSystem)

// --- active maxima ---

struct ChangeActiveMaxStrengthSystem final : AChangeActiveMaxSystem<ActiveMaxStrengthChange, StrengthVital> {};
REGISTER_GAME_SYSTEM(ChangeActiveMaxStrengthSystem)
struct ChangeActiveMaxArmorSystem final : AChangeActiveMaxSystem<ActiveMaxArmorChange, ArmorVital> {};
REGISTER_GAME_SYSTEM(ChangeActiveMaxArmorSystem)

struct ChangeActiveMaxHungerSystem final : AExhaustSystem<ActiveMaxHungerChange, HungerVital> {
    // The limit is a share, so it grows with the permanent maximum: 0.5 gives 50 of 100, and 60 of
    // 120. Strength and armour have no such share and can fall to 0.
    explicit ChangeActiveMaxHungerSystem(const IPlayerAttributesBase& settings)
        : AExhaustSystem(settings.ExhaustionSettings().hungerExhaustion.minActiveMaxHunger) {}
};
REGISTER_GAME_SYSTEM(ChangeActiveMaxHungerSystem)

struct ChangeActiveMaxThirstSystem final : AExhaustSystem<ActiveMaxThirstChange, ThirstVital> {
    explicit ChangeActiveMaxThirstSystem(const IPlayerAttributesBase& settings)
        : AExhaustSystem(settings.ExhaustionSettings().thirstExhaustion.minActiveMaxThirst) {}
};
REGISTER_GAME_SYSTEM(ChangeActiveMaxThirstSystem)

struct ChangeActiveMaxStaminaSystem final : AExhaustSystem<ActiveMaxStaminaChange, StaminaVital> {
    explicit ChangeActiveMaxStaminaSystem(const IPlayerAttributesBase& settings)
        : AExhaustSystem(settings.ExhaustionSettings().staminaExhaustion.minActiveMaxStamina) {}
};
REGISTER_GAME_SYSTEM(ChangeActiveMaxStaminaSystem)

// --- coins and points ---

/// The sum of all changes in a frame, with the source of the first.
struct Income {
    // `GetDelta` fills this struct by position, so the delta must stay before the source.
    int Delta = 0;
    VirtualBalanceSource Source;
    // Keeps the left source, so the order of adding matters: 5 from "Quest" plus 1 from "Store" is
    // 6 from "Quest".
    Income operator+(const Income& other) const { return {Delta + other.Delta, Source}; }
};

template <class Change>
class AChangeCurrencySystem : public AChangeSystem<Change, Income> {
protected:
    void Report(ECurrency currency, const Income& income) {
        // Tells only of a net gain. If 5 coins are earned and 20 spent in one frame, the sum is
        // -15 and no signal is fired.
        if (income.Delta > 0) bus_.Fire(SignalChangeVirtualCurrencyBalance{currency, income.Delta, income.Source});
    }

private:
    SignalBus& bus_ = Need();
};

struct ChangeCoinsSystem final : AChangeCurrencySystem<CoinsChange> {
    void UpdateParameter(AttributeEntity& entity, const Income& income) override {
        // The limit applies to the sum of the frame, so spending more than there is leaves 0: 9 -
        // 20 becomes 0. The balance is replaced before the report is fired.
        entity.ReplaceCoins(std::max(entity.coins() + income.Delta, 0));
        Report(ECurrency::Coins, income);
    }
};
REGISTER_GAME_SYSTEM(ChangeCoinsSystem)

struct ChangeSurvivalPointsSystem final : AChangeCurrencySystem<SurvivalPointsChange> {
    void UpdateParameter(AttributeEntity& entity, const Income& income) override {
        entity.ReplaceSurvivalPoints(std::max(entity.survivalPoints() + income.Delta, 0));
        Report(ECurrency::SurvivalPoints, income);
    }
};
REGISTER_GAME_SYSTEM(ChangeSurvivalPointsSystem)

struct ChangeFuelSystem final : AChangeSystem<FuelChange, int> {
    void UpdateParameter(AttributeEntity& entity, const int& delta) override {
        entity.ReplaceTrainFuel(entity.trainFuel() + delta);
    }
};
REGISTER_GAME_SYSTEM(ChangeFuelSystem)

struct ChangePerkPointsSystem final : AChangeSystem<PerkPointsChange, int> {
    void UpdateParameter(AttributeEntity& entity, const int& delta) override {
        entity.ReplacePerkPoints(std::max(entity.perkPoints() + delta, 0));
    }
};
REGISTER_GAME_SYSTEM(ChangePerkPointsSystem)

struct ChangeExperienceSystem final : AChangeSystem<ExperienceChange, int> {
    void UpdateParameter(AttributeEntity& entity, const int& delta) override {
        // The cast drops the fraction: with a coefficient of 1.5, a gain of 3 becomes 4. As the
        // frame's changes are summed first, two gains of 1 give 3 together, but 2 in separate
        // frames. Losses count in full, unscaled.
        int scaled = delta > 0 ? static_cast<int>(coefficient_ * static_cast<float>(delta)) : delta;
        entity.ReplaceExperience(entity.experience() + scaled);
    }

    // Must stay above `coefficient_`, which is initialised from it, as members are initialised in
    // the order of declaration.
    IProgressSettingsBase& settings_ = Need();
    const float coefficient_ = settings_.ExperienceCoefficient();
};
REGISTER_GAME_SYSTEM(ChangeExperienceSystem)

} // namespace
