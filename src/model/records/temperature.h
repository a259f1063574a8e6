#pragma once

#include "engine/data/enums.h"

ENUM(ETimeOfDay, Night, Day)
ENUM(EWeatherStatusType, Heat, Cold)

/// Warmth or cold, of the weather or as the player feels it.
struct Temperature {
    int Multiplier = 0;
    EWeatherStatusType WeatherStatusType{};

    /// In tables, "2C" means two steps of cold and "1H" one step of heat. Clothes can have both, as in "12H3C": then
    /// the value for the present weather counts. Texts of another length, or with other letters, are logged and count
    /// as zero.
    static Temperature Parse(std::string_view text, std::optional<EWeatherStatusType> currentType = {});
    static Temperature ParseCloth(std::string_view text, EWeatherStatusType type);
    /// Replaces Cyrillic letters that look like "C" and "H".
    static std::string FixCyrillic(std::string_view text);

    bool operator==(const Temperature&) const = default;
};
