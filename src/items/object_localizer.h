// What things are called in the player's language.
#pragma once

#include "engine/container/service.h"
#include "items/object_settings.h"
#include "world/locale.h"

class IObjectLocalizer {
public:
    virtual ~IObjectLocalizer() = default;
    /// "[no title]" and "[no description]" for what nobody named.
    virtual const ObjectLocalizationValue& GetLocalization(EObjectType type) const = 0;
};

class ObjectLocalizer final : public Implements<IObjectLocalizer> {
public:
    ObjectLocalizer(IObjectsLocalizationBase& texts, const IDevice& device);
    const ObjectLocalizationValue& GetLocalization(EObjectType type) const override;

private:
    Locale locale_;
    std::map<EObjectType, const ObjectLocalization*> texts_;
};
