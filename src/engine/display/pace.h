// Without a graphics card, the world is drawn with as many pixels as the frame rate allows.
#pragma once

#include <algorithm>
#include <array>
#include <limits>

class Pace {
public:
    /// The time that a picture may take.
    static constexpr float Goal = 20; // milliseconds

    /// The width and height of the drawn world, divided by those of the canvas.
    float Scale() const { return Scales[step_]; }
    /// Call this with the time that a whole picture took. Only the fastest of several pictures is used, because the
    /// others had to wait for other programs.
    void Drawn(float milliseconds) {
        quickest_ = std::min(quickest_, milliseconds);
        if (++pictures_ < 8) return;
        if (quickest_ > Goal && step_ + 1 < Scales.size()) step_++;
        else if (step_ > 0 && quickest_ * Growth() < Goal * 0.9f) step_--;
        quickest_ = std::numeric_limits<float>::max();
        pictures_ = 0;
    }

private:
    static constexpr std::array<float, 5> Scales = {1, 0.85f, 0.7f, 0.6f, 0.5f};
    /// The next larger picture takes up to this many times as long.
    float Growth() const { return Scales[step_ - 1] * Scales[step_ - 1] / (Scales[step_] * Scales[step_]); }

    size_t step_ = 0;
    int pictures_ = 0;
    float quickest_ = std::numeric_limits<float>::max();
};
