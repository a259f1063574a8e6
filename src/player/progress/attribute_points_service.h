#pragma once

#include "engine/container/service.h"
#include "model/records/keys.h"

class IAttributePointsService {
public:
    virtual ~IAttributePointsService() = default;
    /// What so many invested points add up to.
    virtual float GetDeltaByPoints(EPlayerAttribute attribute, int points) = 0;
};

class IAttributePointSettingsBase;

class AttributePointsService final : public Implements<IAttributePointsService> {
public:
    float GetDeltaByPoints(EPlayerAttribute attribute, int points) override;

private:
    IAttributePointSettingsBase& settings_ = Need();
};
