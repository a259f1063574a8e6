#pragma once

#include "engine/math/random.h"

/// For tests: always draws the same part of a range, such as 0 for the lowest number. Uses the parts in `next` first.
struct FakeRandom final : Implements<IRandomProvider> {
    explicit FakeRandom(float part) : part(part) {}
    float part;
    std::deque<float> next;

    float Value() override {
        if (next.empty()) return part;
        float first = next.front();
        next.pop_front();
        return first;
    }
    int Range(int min, int max) override { return min + static_cast<int>(static_cast<float>(max - min) * Value()); }
    float Range(float min, float max) override { return min + (max - min) * Value(); }
    Vector2 GetNormalizedVector2() override { return {1, 0}; }
};
