#pragma once

#include "items/object_localizer.h"

/// For tests: the title of each object is the name of its type.
struct FakeTitles final : IObjectLocalizer {
    mutable ObjectLocalizationValue value;
    const ObjectLocalizationValue& GetLocalization(EObjectType type) const override {
        value.title = NameOf(type);
        return value;
    }
};
