// Exact amounts of money. Binary fractions cannot hold 4.99.
#pragma once

#include <cmath>
#include <cstdint>
#include <string>

/// `units` is divided by ten `scale` times: 4.99 is 499 with a scale of 2.
struct Decimal {
    int64_t units = 0;
    int scale = 0;

    Decimal operator*(Decimal o) const { return {units * o.units, scale + o.scale}; }
    bool operator==(const Decimal&) const = default;
    double ToDouble() const { return static_cast<double>(units) / std::pow(10., scale); }
};

/// With all decimals and a point: "4.90".
inline std::string ToText(Decimal value) {
    std::string digits = std::to_string(std::abs(value.units));
    if (value.scale > 0) {
        auto places = static_cast<size_t>(value.scale);
        if (digits.size() <= places) digits.insert(0, places + 1 - digits.size(), '0');
        digits.insert(digits.size() - places, ".");
    }
    return value.units < 0 ? "-" + digits : digits;
}
