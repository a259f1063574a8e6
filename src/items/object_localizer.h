// What things are called in the player's language.
#pragma once

#include "items/object_settings.h"

class IObjectLocalizer {
public:
    virtual ~IObjectLocalizer() = default;
    /// "[no title]" and "[no description]" for what nobody named.
    virtual const ObjectLocalizationValue& GetLocalization(EObjectType type) const = 0;
};
