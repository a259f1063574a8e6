// Who lies on a slope or on stairs lies along them, and before a wall he keeps his head on this side of it.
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
    /// How far its head, or with -1 its feet, would go into what stands there.
    float Beyond(const Transform& place, float side) const;

    std::optional<uint32_t> felt_; // the place of which it knows
    Quaternion turn_;
    float height_ = 0, room_ = 0, along_ = 0; // above its place, and before it: where there is room, and where it is
    float part_ = 0;                          // 1: lies
};
