#pragma once

#include "engine/data/fields.h"

/// The reason why the player's coins or survival points changed, for analytics.
struct VirtualBalanceSource {
    std::string Name;
    std::string Argument;

    bool operator==(const VirtualBalanceSource&) const = default;
    FIELDS(VirtualBalanceSource, Name, Argument)
};
