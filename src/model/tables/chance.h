#pragma once

#include "engine/math/random.h"

/// Random choices for tables.
class Chance {
public:
    /// Throws if the list is empty.
    template <class T>
    const T& OneOf(const std::vector<T>& all) const {
        return all.at(random_.Range(0, static_cast<int>(all.size())));
    }

private:
    mutable EngineRandomProvider random_;
};
