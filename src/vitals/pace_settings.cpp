/*
 * Holds the table of factors that set the pace of experience, thirst and hunger, and hands them
 * out through a read-only interface.
 */
#include "vitals/pace_settings.h"
#include "model/tables/tables.h"

namespace {

struct ProgressSettingsBase final : IProgressSettingsBase {
    // A factor of 1 is neutral for whatever is multiplied by it.
    float experienceCoefficient = 1, thirstCoefficient = 1, hungerCoefficient = 1;

    float ExperienceCoefficient() const override { return experienceCoefficient; }
    float ThirstCoefficient() const override { return thirstCoefficient; }
    float HungerCoefficient() const override { return hungerCoefficient; }

    FIELDS(ProgressSettingsBase, experienceCoefficient, thirstCoefficient, hungerCoefficient)
};

} // namespace

REGISTER_TABLE(IProgressSettingsBase, ProgressSettingsBase)
