// Heat and cold that the player is not dressed for.
#pragma once

#include "engine/container/service.h"
#include "vitals/buff_model.h"

class AttributeActionContext;
class AttributeContext;
class SchedulerContext;
struct DebuffParameter;

/// Drains the player's thirst again and again for as long as it lives.
class EnvironmentBuff final : public BuffModel {
public:
    using BuffModel::BuffModel;
    std::string Id; // of its row
};

class IWeatherDebuffFactory {
public:
    virtual ~IWeatherDebuffFactory() = default;
    virtual std::shared_ptr<BuffModel> Create(const DebuffParameter& parameter) = 0;
};

class WeatherDebuffFactory final : public Implements<IWeatherDebuffFactory> {
public:
    std::shared_ptr<BuffModel> Create(const DebuffParameter& parameter) override;

private:
    AttributeContext& attribute_ = Need();
    AttributeActionContext& attributeAction_ = Need();
    SchedulerContext& scheduler_ = Need();
};
