// The effects of hours, clothes, heat and cold.
#pragma once

#include "engine/canvas/graphics.h"
#include "engine/data/comparison.h"
#include "engine/interface.h"
#include "model/records/temperature.h"
#include "model/tables/rows.h"

struct IDayHourDegreesBase : Interface {
    /// Throws if the hour has no row.
    virtual int GetDegreesByDayHour(int dayHour) const = 0;
};

struct ITemperatureBase : Interface {
    /// If no row covers the degrees, logs an error and returns the closest one.
    virtual Temperature GetTemperatureByDegrees(int degrees) const = 0;
};

/// The climate where the player is.
struct IPlaceWarmth : Interface {
    /// Whether the place is warm on the map. In cool places no day is hot.
    virtual bool IsWarm() const = 0;
};

struct IClothingTemperatureBase : Interface {
    virtual std::optional<Temperature> GetClothingTemperature(EObjectType clothingObjectType,
                                                              EWeatherStatusType currentType) const = 0;
};

/// Reduces thirst while a comparison of `baseTemperature` with the player's temperature is true.
struct DebuffParameter {
    EPlayerAttribute attribute{}; // all rows change thirst
    std::string id, name;
    int changeValue = 0;
    int repeatPeriodSec = 0;
    std::string baseTemperature;
    BooleanOperatorType operatorType{}; // such as `GreaterThen`: `baseTemperature` > the player's
    std::shared_ptr<const Sprite> icon; // on the HUD
    std::string reason;                 // below the icon

    Temperature BaseTemperatureValue() const { return Temperature::Parse(baseTemperature); }
    FIELDS(DebuffParameter, attribute, (id, Key()), name, changeValue, repeatPeriodSec, baseTemperature, operatorType,
           icon, reason)
};

struct ITemperatureDebuffBase : Interface {
    virtual const std::vector<DebuffParameter>& Debuffs() const = 0;
    /// Throws if the ID is unknown, like the next function.
    virtual int GetChangeValueById(std::string_view id) const = 0;
    virtual const DebuffParameter& GetDebuffById(std::string_view id) const = 0;
};
