// Versions of the game and of its files.
#pragma once

#include "engine/data/fields.h"

struct Version {
    int major = 0, minor = 0, patch = 0;

    /// "1.7" is 1.7.0; parts after the third are ignored. Throws if one of the first three is not a number.
    static Version FromString(std::string_view version);
    auto operator<=>(const Version&) const = default;
    FIELDS(Version, major, minor, patch)
};

/// "1.7.0"
std::string ToText(const Version& version);
