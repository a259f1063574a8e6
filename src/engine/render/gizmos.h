// Marks in the world for developers.
#pragma once

#include "engine/display/picture.h"
#include "engine/time/frame_loop.h"

/// Gizmos last one frame. They are made only while `shown` is set.
class Gizmos {
public:
    bool shown = false;

    explicit Gizmos(FrameLoop& loop) : clear_(loop.On(EPhase::Frame, [this] { points_.clear(); })) {}

    /// Draws three dotted circles.
    void WireSphere(const Vector3& center, float radius, const Color& color);
    const std::vector<Picture::Particle>& Points() const { return points_; }

private:
    std::vector<Picture::Particle> points_;
    Subscription clear_;
};
