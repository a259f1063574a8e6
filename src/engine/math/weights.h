// Random choice by weight.
#pragma once

#include "engine/math/random.h"

/// The higher the weight, the more often this is chosen.
template <class T>
concept IWeight = requires(const T& item) {
    { item.Weight() } -> std::convertible_to<float>;
};

namespace WeightUtils {

struct OwnWeight {
    float operator()(const IWeight auto& item) const { return item.Weight(); }
};

template <class Items, class WeightOf = OwnWeight>
float CalcWeightSum(const Items& items, WeightOf weightOf = {}) {
    float sum = 0;
    for (const auto& item : items) sum += weightOf(item);
    return sum;
}

/// Never chooses an item of weight 0. Throws if there is no other.
template <class Items, class WeightOf = OwnWeight>
const auto& GetByWeight(const Items& items, IRandomProvider& random, WeightOf weightOf = {}) {
    float drawn = random.Range(0.f, CalcWeightSum(items, weightOf)), sum = 0;
    auto chosen = std::end(items);
    for (auto item = std::begin(items); item != std::end(items) && !(drawn < sum); ++item) {
        float weight = weightOf(*item);
        if (weight > 0) chosen = item; // if the draw is the whole sum, the last one is chosen
        sum += weight;
    }
    if (chosen == std::end(items)) throw std::runtime_error("[ObjectService] Can't choose object");
    return *chosen;
}

} // namespace WeightUtils
