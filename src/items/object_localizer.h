// The names of things in the player's language.
#pragma once

#include "engine/interface.h"
#include "items/object_settings.h"

struct IObjectLocalizer : Interface {
    /// Returns "[no title]" and "[no description]" if the table has no texts.
    virtual const ObjectLocalizationValue& GetLocalization(EObjectType type) const = 0;
};
