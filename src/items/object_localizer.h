// The names of things in the player's language.
#pragma once

#include "items/object_settings.h"

class IObjectLocalizer {
public:
    virtual ~IObjectLocalizer() = default;
    /// Returns "[no title]" and "[no description]" if the table has no texts.
    virtual const ObjectLocalizationValue& GetLocalization(EObjectType type) const = 0;
};
