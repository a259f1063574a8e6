// Tilts characters who lie on a slope or on stairs, and moves them so that their head and feet stay out of walls.
#pragma once

#include "engine/math/math.h"

class Transform;

/// Lays one body down. Its parent stays upright in the same place.
class Lying {
public:
    /// Call this in every frame. The body lies down or gets up within a moment.
    void Update(Transform& body, bool lies);

private:
    /// Measures the slope of the ground below the body.
    void Feel(const Transform& place);
    /// Returns how far the head would go into an obstacle, or the feet if `side` is -1.
    float Beyond(const Transform& place, float side) const;

    std::optional<uint32_t> felt_; // version of the transform that was measured
    Quaternion turn_;
    float height_ = 0, room_ = 0, along_ = 0; // metres: height; shift out of walls, wanted and present
    float part_ = 0;                          // from 0, upright, to 1, lying
};
