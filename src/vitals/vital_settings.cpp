/*
 * Supplies the settings for the vitals as one table and finds the stamina cost of an action in it.
 * Its check converts the table to JSON and searches that for buff names, so the names are found
 * however deeply the settings are nested.
 */
#include "vitals/vital_settings.h"

#include "model/tables/tables.h"

namespace {

// Visits list items and object members recursively, and ends at values that have neither.
void BuffNames(const Json& json, const std::function<void(const std::string&)>& visit) {
    for (const Json& item : json.Items()) BuffNames(item, visit);
    for (auto& [name, member] : json.Entries()) {
        // Goes by the exact member name, so a setting that calls its buff name anything else
        // escapes the check for duplicates.
        if (name == "buffName") visit(member.AsText());
        BuffNames(member, visit);
    }
}

struct PlayerAttributesBase final : IPlayerAttributesBase {
    HealthSettingsVo healthSettings;
    StaminaSettingsVo staminaSettings;
    HungerSettingsVo hungerSettings;
    ThirstSettingsVo thirstSettings;
    ExhaustionSettingsVo exhaustionSettingsVo;
    OxygenSettingsVo oxygenSettingsVo;

    const HealthSettingsVo& HealthSettings() const override { return healthSettings; }
    const StaminaSettingsVo& StaminaSettings() const override { return staminaSettings; }
    const HungerSettingsVo& HungerSettings() const override { return hungerSettings; }
    const ThirstSettingsVo& ThirstSettings() const override { return thirstSettings; }
    const ExhaustionSettingsVo& ExhaustionSettings() const override { return exhaustionSettingsVo; }
    const OxygenSettingsVo& OxygenSettings() const override { return oxygenSettingsVo; }

    const StaminaSettingsVo::StaminaDecreaseByAction*
    GetStaminaDecreaseByAction(EPlayerAction playerAction) const override {
        return FindRow(staminaSettings.staminaDecreaseByActions,
                       &StaminaSettingsVo::StaminaDecreaseByAction::playerAction, playerAction);
    }

    void Check(TableCheck& check) const {
        std::set<std::string> names;
        BuffNames(ToJson(*this), [&](const std::string& name) {
            // `insert` reports false for a name that is already in the set, so of two equal names
            // the second one fails. Empty names fail before they are inserted.
            check.Expect(!name.empty() && names.insert(name).second, "a second buff named \"{0}\" would never start",
                         name);
        });
    }

    // A field must be listed here to be part of the table, and the settings structs need the same
    // for their own fields.
    FIELDS(PlayerAttributesBase, (healthSettings, Required()), (staminaSettings, Required()),
           (hungerSettings, Required()), (thirstSettings, Required()), (exhaustionSettingsVo, Required()),
           (oxygenSettingsVo, Required()))
};

} // namespace

REGISTER_TABLE(IPlayerAttributesBase, PlayerAttributesBase)
