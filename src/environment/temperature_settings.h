// What the hours, clothes, heat and cold do.
#pragma once

#include "engine/canvas/graphics.h"
#include "engine/data/comparison.h"
#include "model/records/temperature.h"
#include "model/tables/rows.h"

class IDayHourDegreesBase {
public:
    virtual ~IDayHourDegreesBase() = default;
    /// An error for an hour without a row.
    virtual int GetDegreesByDayHour(int dayHour) const = 0;
};

class ITemperatureBase {
public:
    virtual ~ITemperatureBase() = default;
    /// Degrees that no row covers are logged and take the closest one.
    virtual Temperature GetTemperatureByDegrees(int degrees) const = 0;
};

/// Where the player is.
class IPlaceWarmth {
public:
    virtual ~IPlaceWarmth() = default;
    /// As the map says. In cool places no day is hot.
    virtual bool IsWarm() const = 0;
};

class IClothingTemperatureBase {
public:
    virtual ~IClothingTemperatureBase() = default;
    virtual std::optional<Temperature> GetClothingTemperature(EObjectType clothingObjectType,
                                                              EWeatherStatusType currentType) const = 0;
};

/// Drains thirst while the player's temperature stands in that relation to the row's.
struct DebuffParameter {
    EPlayerAttribute attribute{}; // all of them change thirst
    std::string id, name;
    int changeValue = 0;
    int repeatPeriodSec = 0;
    std::string baseTemperature;
    BooleanOperatorType operatorType{}; // the row's compared with the player's
    std::shared_ptr<const Sprite> icon; // on the HUD
    std::string reason;                 // below it

    Temperature BaseTemperatureValue() const { return Temperature::Parse(baseTemperature); }
    FIELDS(DebuffParameter, attribute, (id, Key()), name, changeValue, repeatPeriodSec, baseTemperature, operatorType,
           icon, reason)
};

class ITemperatureDebuffBase {
public:
    virtual ~ITemperatureDebuffBase() = default;
    virtual const std::vector<DebuffParameter>& Debuffs() const = 0;
    /// An error for an unknown one; also below.
    virtual int GetChangeValueById(std::string_view id) const = 0;
    virtual const DebuffParameter& GetDebuffById(std::string_view id) const = 0;
};
