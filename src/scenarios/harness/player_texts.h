// Finds names from source code in texts that players read.
#pragma once

#include "engine/data/enums.h"
#include "model/records/keys.h"

#include <regex>

/// Returns the first word that only source code writes in that way, such as "BottleOfWater", or an empty text.
inline std::string WordOfSource(std::string text) {
    // These texts are built from words in the tables: free offers, and what a module changes.
    if (text.starts_with("Get FREE")) return {};
    static const std::regex camelCase("[A-Za-z0-9]*[a-z][A-Z][A-Za-z0-9]*|[A-Za-z]+_[A-Za-z0-9_]+");
    for (std::sregex_iterator word(text.begin(), text.end(), camelCase), end; word != end; ++word)
        if (!ParseEnum<EWeaponModuleEffect>(word->str()) && !ParseEnum<EImprovementBonus>(word->str()))
            return word->str();
    return {};
}
