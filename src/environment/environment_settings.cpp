/*
 * Keeps the tables for hunger and thirst, the time of day and the weather as plain structs behind
 * read-only interfaces. The structs are local to this place, so other code reaches them through
 * the interfaces registered at the end. FIELDS names the members that make up each table. One of
 * the tables takes patches, which change its rates alone, and the weather table checks the hours
 * of its sun.
 */
#include "environment/environment_settings.h"

#include "model/tables/patches.h"

namespace {

struct EnvironmentSettingsBase final
    : Patchable<EnvironmentSettingsBase, IEnvironmentSettings, RemoteConfigParameter::Environment> {
    float decreaseHungerPerSec = 0, decreaseThirstPerSec = 0, decreaseActiveMaxStaminaPerSec = 0;
    float decreaseHealthPerSecFromHunger = 0, decreaseHealthPerSecFromThirst = 0;
    Material previewLootCollectedMaterial;
    float previewLootDestroyDelaySec = 0;
    int realSecondToGameSeconds = 0;

    float DecreaseHungerPerSec() const override { return decreaseHungerPerSec; }
    float DecreaseThirstPerSec() const override { return decreaseThirstPerSec; }
    // The field speaks of the active maximum of stamina and the interface of energy, but both mean
    // this one rate.
    float DecreaseEnergyPerSec() const override { return decreaseActiveMaxStaminaPerSec; }
    float DecreaseHealthPerSecFromHunger() const override { return decreaseHealthPerSecFromHunger; }
    float DecreaseHealthPerSecFromThirst() const override { return decreaseHealthPerSecFromThirst; }
    const Material& GetPreviewLootCollectedMaterial() const override { return previewLootCollectedMaterial; }
    float PreviewLootDestroyDelaySec() const override { return previewLootDestroyDelaySec; }
    int RealSecondToGameSeconds() const override { return realSecondToGameSeconds; }

    // Copies the five rates without looking at them, so a rate left at its default of 0 in the
    // patch becomes 0 here too. The material, the delay for loot and the speed of the clock keep
    // the values of the table.
    void Patch(const EnvironmentSettingsBase& patch) {
        decreaseHungerPerSec = patch.decreaseHungerPerSec;
        decreaseThirstPerSec = patch.decreaseThirstPerSec;
        decreaseActiveMaxStaminaPerSec = patch.decreaseActiveMaxStaminaPerSec;
        decreaseHealthPerSecFromHunger = patch.decreaseHealthPerSecFromHunger;
        decreaseHealthPerSecFromThirst = patch.decreaseHealthPerSecFromThirst;
    }

    FIELDS(EnvironmentSettingsBase, decreaseHungerPerSec, decreaseThirstPerSec, decreaseActiveMaxStaminaPerSec,
           decreaseHealthPerSecFromHunger, decreaseHealthPerSecFromThirst, previewLootCollectedMaterial,
           previewLootDestroyDelaySec, realSecondToGameSeconds)
};

struct TimeOfDayBase final : ITimeOfDayBase {
    TimeSettings dayTimeSettings;

    const TimeSettings& DayTimeSettings() const override { return dayTimeSettings; }

    FIELDS(TimeOfDayBase, dayTimeSettings)
};

struct WeatherBase final : IWeatherBase {
    ::EnvironmentSettings environmentSettings;
    ::CloudsSettings cloudsSettings;
    ::RainyWeatherSettings rainyWeatherSettings;
    ::SunSettings sunSettings;

    // The leading :: is needed in this struct because each method has the same name as the type it
    // returns.
    const ::CloudsSettings& CloudsSettings() const override { return cloudsSettings; }
    const ::RainyWeatherSettings& RainyWeatherSettings() const override { return rainyWeatherSettings; }
    const ::SunSettings& SunSettings() const override { return sunSettings; }
    const ::EnvironmentSettings& EnvironmentSettings() const override { return environmentSettings; }

    void Check(TableCheck& check) const {
        auto& sun = sunSettings.timeSettings;
        // Hours from 6 to 20 pass. From 20 to 6 fails, and so do two equal hours or an end at 24,
        // so endTime - startTime is positive in a table that passes.
        check.Expect(0 <= sun.startTime && sun.startTime < sun.endTime && sun.endTime < 24,
                     "the sun has to rise and set within one day, in this order");
    }

    FIELDS(WeatherBase, environmentSettings, cloudsSettings, rainyWeatherSettings, sunSettings)
};

} // namespace

REGISTER_TABLE(IEnvironmentSettings, EnvironmentSettingsBase)
REGISTER_TABLE(ITimeOfDayBase, TimeOfDayBase)
REGISTER_TABLE(IWeatherBase, WeatherBase)
