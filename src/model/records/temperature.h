#pragma once

#include "engine/data/enums.h"

ENUM(ETimeOfDay, Night, Day)
ENUM(EWeatherStatusType, Heat, Cold)

/// How warm or cold it is, outside or to the player.
struct Temperature {
    int Multiplier = 0;
    EWeatherStatusType WeatherStatusType{};

    /// Tables write "2C" for two steps of cold and "1H" for one of heat. Clothes may count on both sides: "12H3C" gives
    /// what it says of the present one. What cannot be read is logged and counts as nothing.
    static Temperature Parse(std::string_view text, std::optional<EWeatherStatusType> currentType = {});
    static Temperature ParseCloth(std::string_view text, EWeatherStatusType type);
    /// The same letters on another keyboard.
    static std::string FixCyrillic(std::string_view text);

    bool operator==(const Temperature&) const = default;
};
