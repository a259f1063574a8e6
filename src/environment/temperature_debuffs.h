// Heat and cold for which the player is not dressed.
#pragma once

#include "engine/container/service.h"
#include "model/records/temperature.h"
#include "vitals/buff_model.h"

class AttributeActionContext;
class AttributeContext;
class SchedulerContext;
struct DebuffParameter;

/// Reduces the player's thirst value again and again for as long as it is active.
class EnvironmentBuff final : public BuffModel {
public:
    using BuffModel::BuffModel;
    std::string Id; // the ID of the table's row
};

/// Protects the player from heat or cold for a while.
struct IWeatherResistance : Interface {
    /// Only called when the weather would do harm.
    virtual bool Protects(EWeatherStatusType from) = 0;
};

struct IWeatherDebuffFactory : Interface {
    virtual std::shared_ptr<BuffModel> Create(const DebuffParameter& parameter) = 0;
};

class WeatherDebuffFactory final : public Implements<IWeatherDebuffFactory> {
public:
    std::shared_ptr<BuffModel> Create(const DebuffParameter& parameter) override;

private:
    AttributeContext& attribute_ = Need();
    AttributeActionContext& attributeAction_ = Need();
    SchedulerContext& scheduler_ = Need();
    std::vector<IWeatherResistance*> resistances_ = Need();
};
