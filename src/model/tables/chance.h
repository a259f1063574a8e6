#pragma once

#include "engine/math/random.h"

/// For tables that leave a choice to chance.
class Chance {
public:
    /// An error for an empty list.
    template <class T>
    const T& OneOf(const std::vector<T>& all) const {
        return all.at(random_.Range(0, static_cast<int>(all.size())));
    }

private:
    mutable EngineRandomProvider random_;
};
