// What players read is written for them.
#pragma once

#include "engine/data/enums.h"
#include "model/records/keys.h"

#include <regex>

/// The first word that only source code writes so, such as "BottleOfWater"; empty if there is none.
inline std::string WordOfSource(std::string text) {
    // These are said in the words of the tables: what is offered for free, what a module changes.
    if (text.starts_with("Get FREE")) return {};
    static const std::regex camelCase("[A-Za-z0-9]*[a-z][A-Z][A-Za-z0-9]*|[A-Za-z]+_[A-Za-z0-9_]+");
    for (std::sregex_iterator word(text.begin(), text.end(), camelCase), end; word != end; ++word)
        if (!ParseEnum<EWeaponModuleEffect>(word->str()) && !ParseEnum<EImprovementBonus>(word->str()))
            return word->str();
    return {};
}
