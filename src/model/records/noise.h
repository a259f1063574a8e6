/*
 * Counts down one noise, taking its time and fixed radius from a settings row.
 */
#pragma once

#include "model/records/noise_vo.h"

/// A noise that is being made now.
class Noise {
public:
    Noise() = default;
    explicit Noise(const NoiseVo& settings) : RemainedTimeS(settings.TimerLengthS), radius_(settings.Radius) {}

    float Radius() const { return radius_; }
    // Nothing stops at zero here, so the remainder can become negative.
    void SubtractTime(float seconds) { RemainedTimeS -= seconds; }

    float RemainedTimeS = 0;

private:
    float radius_ = 0;
};
