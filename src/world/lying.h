// Who lies on a slope or on stairs lies along them.
#pragma once

#include "engine/math/math.h"

class Transform;

/// For one body. Its parent stands upright where it is.
class Lying {
public:
    /// In each frame: it lies down on the ground within a moment, and comes up from there.
    void Update(Transform& body, bool lies);

private:
    /// How the ground below it rises.
    void Feel(const Transform& place);

    std::optional<uint32_t> felt_; // the place of which it knows
    Quaternion turn_;
    float height_ = 0;
    float part_ = 0; // 1: lies
};
