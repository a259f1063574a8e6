/*
 * Reads temperatures from the text of table cells and answers the lookups for four tables. An hour
 * leads to degrees, and degrees to a step of heat or cold; clothes have a step of their own, and
 * the debuff rows say which steps do harm. The lookups treat a missing row differently: hours and
 * debuff IDs throw, degrees fall back to the closest row, and clothes give an empty result. Each
 * table also has a `Check` that tests its rows and, for the degrees, their fit with the table of
 * hours.
 */
#include "environment/temperature_settings.h"
#include "model/tables/tables.h"

std::string Temperature::FixCyrillic(std::string_view text) {
    std::string fixed(text);
    // The Cyrillic letters look just like the Latin ones but are different characters, so a search
    // for the Latin letter would miss them. They can take more than one byte, which is why the
    // length to replace comes from the string itself. Each pass removes one such letter, so the
    // loop ends.
    for (auto [cyrillic, latin] : {std::pair{"С", "C"}, {"Н", "H"}})
        for (size_t at; (at = fixed.find(cyrillic)) != std::string::npos;)
            fixed.replace(at, std::string_view(cyrillic).size(), latin);
    return fixed;
}

// Picks the part of the cell that suits the weather: "1H2C" gives 1 for heat and 2 for cold. The
// result has the type that was asked for, and a cell without that letter gives the default
// temperature.
Temperature Temperature::ParseCloth(std::string_view text, EWeatherStatusType type) {
    const std::string fixed = FixCyrillic(text);
    const size_t end = fixed.find(type == EWeatherStatusType::Heat ? 'H' : 'C');
    if (end == std::string::npos) return {};
    // Walks back from the letter over its digits. In "1H2C" the search for cold starts at index 3
    // and stops at index 2, because an H comes before the 2. The cast is needed because `isdigit`
    // must not be given a negative `char`.
    size_t begin = end;
    while (begin > 0 && std::isdigit(static_cast<unsigned char>(fixed[begin - 1]))) begin--;
    auto multiplier = ParseInt(std::string_view(fixed).substr(begin, end - begin));
    return multiplier ? Temperature{static_cast<int>(*multiplier), type} : Temperature{};
}

// A long text is read as clothing only if the current weather is given; otherwise it is logged as
// an error. A text of two characters keeps its own letter whatever the weather, so "2C" stays cold
// on a hot day. A wrong length or letter gives the default temperature, while a missing number
// throws.
Temperature Temperature::Parse(std::string_view text, std::optional<EWeatherStatusType> currentType) {
    if (text.size() > 3 && currentType) return ParseCloth(text, *currentType);
    if (text.size() != 2) {
        Log::Error("[Temperature] Temperature string value should contain only 2 chars");
        return {};
    }
    if (text[1] != 'C' && text[1] != 'H') {
        Log::Error("weatherStatusType should be C or H");
        return {};
    }
    auto multiplier = ParseInt(text.substr(0, 1));
    if (!multiplier) throw TableError(Format("\"{0}\" does not begin with a number", text));
    return {static_cast<int>(*multiplier), text[1] == 'C' ? EWeatherStatusType::Cold : EWeatherStatusType::Heat};
}

namespace {

/// Matches "2C" or "1H".
bool IsStep(std::string_view text) {
    return text.size() == 2 && text[0] >= '0' && text[0] <= '9' && (text[1] == 'C' || text[1] == 'H');
}

struct DayHourDegrees {
    int dayHour = 0, degrees = 0;
    FIELDS(DayHourDegrees, (dayHour, Key()), degrees)
};

struct DayHourDegreesBase final : IDayHourDegreesBase {
    std::vector<DayHourDegrees> dayHourDegrees;

    int GetDegreesByDayHour(int dayHour) const override {
        return OrThrow(FindRow(dayHourDegrees, &DayHourDegrees::dayHour, dayHour),
                       "[TemperatureBase] No degrees for dayHour: {0}", dayHour)
            .degrees;
    }

    // The lookup throws for an hour without a row, so calling it for the whole day is the test.
    void Check(TableCheck&) const {
        for (int hour = 0; hour < 24; hour++) GetDegreesByDayHour(hour);
    }

    FIELDS(DayHourDegreesBase, dayHourDegrees)
};

struct TemperatureValue {
    std::string val;
    int degreesMin = 0, degreesMax = 0; // both are included
    FIELDS(TemperatureValue, val, degreesMin, degreesMax)
};

class TemperatureBase final : public ITemperatureBase {
    std::vector<TemperatureValue> temperatureValues;

    // Takes the first row that fits, so where two ranges share a degree, the earlier row wins.
    const TemperatureValue* Find(int degrees) const {
        auto row = std::ranges::find_if(temperatureValues,
                                        [&](auto& r) { return r.degreesMin <= degrees && degrees <= r.degreesMax; });
        return row == temperatureValues.end() ? nullptr : &*row;
    }

public:
    Temperature GetTemperatureByDegrees(int degrees) const override {
        auto* row = OrLog(Find(degrees), "[TemperatureBase] No exact temperature for degrees: {0}", degrees);
        // This must come before the search for the closest row, which would have no element to
        // point to in an empty table.
        if (!row && temperatureValues.empty()) throw TableError("[TemperatureBase] has no rows");
        // Closeness is measured to the middle of a range, not to its edge. Between rows for 0 to
        // 10 and 20 to 30, 14 degrees is 9 away from 5 and 11 away from 25, so the first row is
        // taken.
        if (!row)
            row = &*std::ranges::min_element(
                temperatureValues, {}, [&](auto& r) { return std::abs((r.degreesMin + r.degreesMax) / 2 - degrees); });
        return Temperature::Parse(row->val);
    }

    void Check(TableCheck& check) const {
        for (auto& row : temperatureValues)
            check.Expect(IsStep(row.val), "\"{0}\" is not a temperature such as 2C", row.val);
        auto& hours = check.Table<IDayHourDegreesBase>();
        for (int hour = 0; hour < 24; hour++) {
            int degrees = hours.GetDegreesByDayHour(hour);
            check.Expect(Find(degrees), "no row covers the {0} degrees at {1}:00", degrees, hour);
        }
    }

    FIELDS(TemperatureBase, temperatureValues)
};

struct ClothingTemperature {
    EObjectType clothingObjectType{};
    std::string temperature;
    FIELDS(ClothingTemperature, (clothingObjectType, Key()), temperature)
};

struct ClothingTemperatureBase final : IClothingTemperatureBase {
    std::vector<ClothingTemperature> clothingTemperatures;

    // An empty result means that the clothes are not in the table, and the caller then skips them.
    std::optional<Temperature> GetClothingTemperature(EObjectType clothingObjectType,
                                                      EWeatherStatusType currentType) const override {
        auto* row = FindRow(clothingTemperatures, &ClothingTemperature::clothingObjectType, clothingObjectType);
        return row ? std::optional(Temperature::Parse(row->temperature, currentType)) : std::nullopt;
    }

    void Check(TableCheck& check) const {
        // A cell is either one step, such as "2C", or a pair with a number above zero for both
        // heat and cold. "1H2C" passes, but "0H2C" does not.
        for (auto& row : clothingTemperatures)
            check.Expect(IsStep(row.temperature) ||
                             (row.temperature.size() > 3 &&
                              Temperature::ParseCloth(row.temperature, EWeatherStatusType::Heat).Multiplier &&
                              Temperature::ParseCloth(row.temperature, EWeatherStatusType::Cold).Multiplier),
                         "\"{0}\" is not a temperature for clothes", row.temperature);
    }

    FIELDS(ClothingTemperatureBase, clothingTemperatures)
};

struct TemperatureDebuffBase final : ITemperatureDebuffBase {
    std::vector<DebuffParameter> debuffParameters;

    const std::vector<DebuffParameter>& Debuffs() const override { return debuffParameters; }
    int GetChangeValueById(std::string_view id) const override { return GetDebuffById(id).changeValue; }
    const DebuffParameter& GetDebuffById(std::string_view id) const override {
        return OrThrow(FindRow(debuffParameters, &DebuffParameter::id, std::string(id)),
                       "[TemperatureDebuffBase] No debuff in base: {0}", id);
    }

    void Check(TableCheck& check) const {
        // The period becomes the interval of a repeating job, so it has to be above zero.
        for (const DebuffParameter& row : debuffParameters)
            check.Expect(IsStep(row.baseTemperature) && row.repeatPeriodSec > 0, "{0} has no temperature or no period",
                         row.id);
    }

    FIELDS(TemperatureDebuffBase, debuffParameters)
};

} // namespace

REGISTER_TABLE(IDayHourDegreesBase, DayHourDegreesBase)
REGISTER_TABLE(ITemperatureBase, TemperatureBase)
REGISTER_TABLE(IClothingTemperatureBase, ClothingTemperatureBase)
REGISTER_TABLE(ITemperatureDebuffBase, TemperatureDebuffBase)
