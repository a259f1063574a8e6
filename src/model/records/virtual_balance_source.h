#pragma once

#include "engine/data/fields.h"

/// Why an amount of coins or survival points changed; analytics report it.
struct VirtualBalanceSource {
    std::string Name;
    std::string Argument;

    bool operator==(const VirtualBalanceSource&) const = default;
    FIELDS(VirtualBalanceSource, Name, Argument)
};
